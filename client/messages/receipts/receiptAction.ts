/*
 * Adds an Info button to messages, which opens a modal with the `readReceipts` template for the id
 * of that message.
 */
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { modal } from '../../shell/overlays/modal'
import { MessageAction } from '../actions/MessageAction'

export const registerReceiptAction = () =>
  MessageAction.addButton({
    id: 'receipt-detail',
    icon: 'info-circled',
    label: 'Info',
    context: ['starred', 'message', 'message-mobile'],
    order: 10,
    condition: ({ u }) => u && settings.get('Message_Read_Receipt_Store_Users'),
    // Written as a method because `this` comes from the caller and holds the message as `msg`.
    action() {
      const data = { messageId: this.msg._id }
      modal.open({ title: t('Info'), content: 'readReceipts', data, confirmButtonText: t('Close') })
    },
  })

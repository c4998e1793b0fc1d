/*
 * Gathers the set-up of the message features in one call: it first registers the actions,
 * reactions, receipts and emoji picker, then starts the message actions, clicks, row keys and the
 * news log.
 */
import { registerMessageActions } from './actions/defaultActions'
import { startMessageActions } from './actions/MessageActions'
import { registerMarkUnread } from './actions/markUnread'
import { registerEmojiPicker } from './emoji/EmojiPicker'
import { startMessageClicks } from './messageClicks'
import { startNewsLog } from './newsLog'
import { registerReactions } from './reactions/setReaction'
import { registerReceiptAction } from './receipts/receiptAction'
import { startRowKeys } from './rowKeys'

export const registerMessagesAfterRoom = () => {
  registerMessageActions()
  registerReactions()
  registerMarkUnread()
  registerReceiptAction()
  registerEmojiPicker()
  startMessageActions()
  startMessageClicks()
  startRowKeys()
  startNewsLog()
}

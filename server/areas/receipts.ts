import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message > Read_Receipts', {
    Message_Read_Receipt_Enabled: false,
    Message_Read_Receipt_Store_Users: { value: false, enabledBy: 'Message_Read_Receipt_Enabled' },
  }),
]

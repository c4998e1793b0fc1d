import { roomTypes } from '../foundation/chat/roomTypes'
import { settings } from '../foundation/settings'
import { hasPermission } from '../foundation/users/permissions'
import { templatesFrom } from '../platform/templates'
import { AccountBox } from '../shell/drawer/accountBox'
import { registerMessageTypes } from './agent/messageTypes'
import { LivechatRoomType } from './agent/roomType'

export const registerCustomerService = () => {
  templatesFrom(() => import('./agent/SidebarSection'), ['livechat'])
  registerMessageTypes()
  roomTypes.add(LivechatRoomType)
  AccountBox.addItem({
    name: 'Livechat',
    icon: 'livechat',
    href: 'livechat-current-chats',
    sideNav: 'livechatFlex',
    condition: () => settings.get('Livechat_enabled') === true && hasPermission('view-livechat-manager'),
  })
}

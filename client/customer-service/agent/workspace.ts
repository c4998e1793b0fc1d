import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { templatesFrom } from '../../platform/templates'
import { AccountBox } from '../../shell/drawer/accountBox'
import { TabBar, type TabButton } from '../../shell/TabBar'
import { startContinuousSound } from './continuousSound'

const buttons: TabButton[] = [
  { id: 'visitor-info', i18nTitle: 'Visitor_Info', icon: 'info-circled', template: 'visitorInfo', order: 0 },
  { id: 'external-search', i18nTitle: 'Knowledge_Base', icon: 'book', template: 'externalSearch', order: 10 },
  { id: 'visitor-history', i18nTitle: 'Past_Chats', icon: 'chat', template: 'visitorHistory', order: 11 },
]

const borrowedButtons = ['parlonet-search', 'starred-messages', 'uploaded-files-list', 'push-notifications', 'video']

export const registerWorkspace = () => {
  templatesFrom(
    () => import('./screens'),
    ['livechatQueue', 'livechatReadOnly', 'livechatNotSubscribed', 'externalSearch', 'visitorHistory', 'visitorInfo'],
  )
  AccountBox.addRoute({
    name: 'livechat-queue',
    path: '/livechat-queue',
    pageTemplate: 'livechatQueue',
    customContainer: true,
  })
  AccountBox.addItem({
    name: 'Livechat',
    icon: 'livechat',
    href: 'livechat-current-chats',
    sideNav: 'livechatFlex',
    condition: () => settings.get('Livechat_enabled') === true && hasPermission('view-livechat-manager'),
  })
  for (const button of buttons) TabBar.addButton({ ...button, groups: ['live'] })
  for (const id of borrowedButtons) TabBar.addGroup(id, ['live'])
  startContinuousSound()
}

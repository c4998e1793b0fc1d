import { hasRole } from '../foundation/users/permissions'
import { MessageAction } from '../messages/actions/MessageAction'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { RoomHistoryManager } from '../rooms/history/RoomHistoryManager'
import { AdminBox } from '../shell/drawer/adminBox'
import { goToRoomById } from '../shell/goToRoom'
import { drawMain } from '../shell/page/page'
import { TabBar } from '../shell/TabBar'

export const registerSearch = () => {
  templatesFrom(() => import('./SearchPanel'), ['ParlonetSearch'])
  templatesFrom(() => import('./DefaultResults'), ['DefaultSearchResultTemplate', 'DefaultSuggestionItemTemplate'])
  templatesFrom(() => import('./chatpal/Results'), ['ChatpalSearchResultTemplate', 'ChatpalSuggestionItemTemplate'])

  TabBar.addButton({
    id: 'parlonet-search',
    groups: ['channel', 'group', 'direct'],
    i18nTitle: 'Search_Messages',
    icon: 'magnifier',
    template: 'ParlonetSearch',
    order: 2,
  })

  MessageAction.addButton({
    id: 'jump-to-search-message',
    icon: 'jump',
    label: 'Jump_to_message',
    context: ['search'],
    order: 100,
    action() {
      const { _id, rid } = this.msg
      if (rid === session.get('openedRoom')) RoomHistoryManager.getSurroundingMessages({ _id, rid }, 50)
      else goToRoomById(rid, { msg: _id })
    },
  })

  router.route('/admin/chatpal', {
    name: 'chatpal-admin',
    load: () => import('./chatpal/Admin'),
    action: () => drawMain('ChatpalAdmin'),
  })
  AdminBox.addOption({
    href: 'chatpal-admin',
    i18nLabel: 'Chatpal_AdminPage',
    icon: 'magnifier',
    permissionGranted: () => hasRole(accounts.userId() ?? '', 'admin'),
  })
}

/*
 * Connects search to the rest of the client: a tab button opens the panel, an action on found
 * messages jumps to them, and the admin pages are added. Templates and pages are given as import
 * functions, so their code can load apart from this module.
 */
import { MessageAction } from '../messages/actions/MessageAction'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { RoomHistoryManager } from '../rooms/history/RoomHistoryManager'
import { AdminBox } from '../shell/drawer/adminBox'
import { goToRoomById } from '../shell/goToRoom'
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
    action(_, view) {
      const { _id, rid } = this.msg
      // A message of another room is handed to the navigation. Within the shown room, a panel that
      // covers the messages is closed before the surrounding history is requested.
      if (rid !== session.get('shownRoom')) return goToRoomById(rid, { msg: _id })
      view?.members.tabBar.closeIfCovering()
      RoomHistoryManager.getSurroundingMessages({ _id, rid }, 50)
    },
  })

  AdminBox.pagesFrom(() => import('./adminPages'))
}

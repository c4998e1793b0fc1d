import { settings } from '../foundation/settings'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { TabBar } from '../shell/TabBar'
import { registerDiscussions } from './discussions/register'
import { registerThreadActions } from './threadActions'
import { unreadThreads } from './unreadThreads'

export const registerThreads = () => {
  templatesFrom(() => import('./ThreadsPanel'), ['threads'])
  TabBar.addButton({
    id: 'thread',
    groups: ['channel', 'group', 'direct'],
    i18nTitle: 'Threads',
    icon: 'thread',
    template: 'threads',
    order: 0,
    condition: () => settings.get('Threads_enabled') === true,
    badge() {
      const { length } = unreadThreads(session.get('openedRoom') ?? '')
      return length > 0 ? { body: length > 99 ? '99+' : length } : undefined
    },
  })
  registerThreadActions()
  registerDiscussions()
}

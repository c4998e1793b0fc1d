/*
 * Registers the threads tab with its badge, the sidebar's section for discussions and the message
 * type that announces a discussion. The threads panel is loaded by dynamic import, while the
 * section and the announcement are imported directly.
 */
import { MessageTypes } from '../foundation/chat/messageTypes'
import { roomTypes } from '../foundation/chat/roomTypes'
import { settings } from '../foundation/settings'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { TabBar } from '../shell/TabBar'
import { DiscussionCreated } from './discussions/DiscussionCreated'
import { DiscussionRoomType } from './discussions/DiscussionList'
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
      // No unread threads give no badge, 99 give the number 99, and 100 give "99+".
      return length > 0 ? { body: length > 99 ? '99+' : length } : undefined
    },
  })
  roomTypes.add(DiscussionRoomType)
  MessageTypes.registerType({
    id: 'discussion-created',
    template: DiscussionCreated.templateName,
    // For the places that show a message on one line.
    message: 'discussion-created',
    data: ({ msg }) => ({ message: msg }),
  })
}

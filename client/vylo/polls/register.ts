/*
 * Makes polls available in the client. The two templates load on demand, poll messages are tied to
 * the one that draws them, and the composer's menu gets an entry that opens the other as a form.
 */
import { MessageTypes } from '../../foundation/chat/messageTypes'
import { session } from '../../platform/reactivity'
import { templatesFrom } from '../../platform/templates'
import { messageBox } from '../../rooms/composer/composerActions'
import { isConfidential } from '../../rooms/confidential'
import { openForm } from '../../shell/drawer/sidebarMenus'
import { isVisitorChat } from '../visitorChat'

export const registerPolls = () => {
  templatesFrom(() => import('./PollMessage'), ['vyloPollMessage'])
  templatesFrom(() => import('./CreatePoll'), ['vyloCreateNewPoll'])
  MessageTypes.registerType({ id: 'vylo_poll', template: 'vyloPollMessage' })
  messageBox.actions.add('Create_new', 'POLL', {
    id: 'vylo-poll',
    icon: 'cvp-poll',
    order: 1,
    condition() {
      const rid = session.get('openedRoom') ?? ''
      // The server counts the votes, so it must be able to read the poll.
      return !isConfidential(rid) && !isVisitorChat(rid)
    },
    // The form keeps the room that the menu was used in, even if another room is opened later.
    action: ({ rid }) => openForm('CREATE_NEW_POLL', 'vyloCreateNewPoll', (onCreate) => ({ rid, onCreate })),
  })
}

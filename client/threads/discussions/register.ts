/*
 * Connects discussions to the app: a tab in the room, and entries in the sidebar's create menu,
 * the message box and the message menu. The three entries open the same dialog, with neither room
 * nor message, with a room, or with both. The panel and the dialog are loaded by dynamic import.
 */
import type { MessageRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { MessageAction } from '../../messages/actions/MessageAction'
import { templatesFrom } from '../../platform/templates'
import { messageBox } from '../../rooms/composer/composerActions'
import type { MessageData } from '../../rooms/list/Messages'
import { openForm, sidebarMenus } from '../../shell/drawer/sidebarMenus'
import { TabBar } from '../../shell/TabBar'

const isEnabled = () => settings.get('Discussion_enabled') === true

const openDialog = (rid?: string, message?: MessageRecord) =>
  openForm('Discussion_title', 'CreateDiscussion', (onCreate) => ({ rid, message, onCreate }))

/**
 * A missing dcount becomes NaN and passes, while 0 or 3 does not, so a message whose discussion is
 * still empty can't start another. The permission needed depends on whether the message is the
 * user's own.
 */
const mayStartFrom = ({ msg, subscription, u }: MessageData) =>
  !msg.drid &&
  Number.isNaN(Number(msg.dcount)) &&
  subscription &&
  hasPermission(msg.u._id === u?._id ? 'start-discussion' : 'start-discussion-other-user')

export const registerDiscussions = () => {
  templatesFrom(() => import('./DiscussionsPanel'), ['discussionsTabbar'])
  templatesFrom(() => import('./CreateDiscussion'), ['CreateDiscussion'])
  TabBar.addButton({
    id: 'discussions',
    groups: ['channel', 'group', 'direct'],
    i18nTitle: 'Discussions',
    icon: 'discussion',
    template: 'discussionsTabbar',
    order: 10,
    condition: isEnabled,
  })

  const start = { id: 'start-discussion', icon: 'discussion', condition: isEnabled } as const
  sidebarMenus.create.add({ ...start, name: 'Discussion', order: 30, action: () => openDialog() })
  messageBox.actions.add('Create_new', 'Discussion', { ...start, order: 1, action: ({ rid }) => openDialog(rid) })
  MessageAction.addButton({
    ...start,
    label: 'Discussion_start',
    context: ['message', 'message-mobile'],
    // Replaces the condition spread in from start, so isEnabled has to be asked again here.
    condition: (data) => isEnabled() && mayStartFrom(data),
    action() {
      openDialog(this.msg.rid, this.msg)
    },
  })
}

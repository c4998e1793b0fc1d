import { MessageTypes } from '../foundation/chat/messageTypes'
import { DateFormat } from '../foundation/language/dates'
import { ReactiveVar, session } from '../platform/reactivity'
import { isThreadReply } from '../rooms/list/grouping'
import type { MessageData } from '../rooms/list/Messages'
import { messageBody } from './messageBody'
import { roleTags } from './roleTags'
import { shareBudget } from './text/budget'

/** The helpers and handlers of one message. Each value is computed lazily and reactively. */
export const messageItem = (data: MessageData) => {
  shareBudget()
  const isUncovered = new ReactiveVar(false)
  const isOwn = () => data.u !== undefined && data.msg.u?._id === data.u._id
  const isSystem = () => MessageTypes.isSystemMessage(data.msg)

  const item = {
    isOwn,
    isSystem,
    isThreadReply: () => isThreadReply(data.msg, data),
    isIgnored: () => data.ignored ?? data.subscription?.ignored?.includes(data.msg.u?._id) ?? false,
    toggleHidden: () => isUncovered.set(!isUncovered.get()),

    classes() {
      const { msg, settings, newDay, firstUnread, sequential, highlighted, editing, shouldCollapseReplies } = data
      const isFromChatops = settings.Chatops_Username && msg.u?.username === settings.Chatops_Username
      const selected = session.get(`selectedMessages_${msg.rid}`)
      return [
        'message',
        newDay && 'new-day',
        firstUnread && 'first-unread',
        sequential && 'sequential',
        highlighted && 'highlight',
        editing && 'editing',
        selected && 'selectable',
        selected?.includes(msg._id) && 'selected',
        item.isIgnored() && !isUncovered.get() && 'message--ignored',
        isSystem() && 'system',
        // Known types only: an arbitrary string could collide with our CSS classes.
        MessageTypes.getType(msg)?.id,
        isOwn() && 'own',
        msg.temp && 'temp',
        isFromChatops && 'chatops-message',
        shouldCollapseReplies && item.isThreadReply() && 'collapsed',
        data.customClass,
      ]
        .filter(Boolean)
        .join(' ')
    },

    getName: () => data.msg.alias || (data.settings.UI_Use_Real_Name && data.msg.u?.name) || data.msg.u?.username || '',
    /** Whether to show the username beside an alias or real name. */
    showUsername: () => Boolean(data.msg.alias || (data.settings.UI_Use_Real_Name && data.msg.u?.name)),
    roleTags: () =>
      data.hideRoles || data.settings.hideRoles || !data.msg.u ? [] : roleTags(data.msg.rid, data.msg.u._id),
    time: () => (data.timeAgo ? DateFormat.timeAgo(data.msg.ts) : DateFormat.formatTime(data.msg.ts)),
    date: () => DateFormat.formatDate(data.msg.ts),
    /** The full date that goes with the short time. */
    fullTime: () => (data.timeAgo ? DateFormat.formatDateAndTime(data.msg.ts) : item.date()),
    /** Blocks take the place of the text. */
    body: () => (data.msg.blocks ? '' : messageBody(data.msg)),
    /** The template that the message's type renders instead of a text. */
    bodyTemplate() {
      const type = MessageTypes.getType(data.msg)
      return type?.render ? undefined : type?.template
    },
    fromSearch: () => data.customClass === 'search',
  }
  return item
}

export interface MessageProps {
  item: ReturnType<typeof messageItem>
  data: MessageData
}

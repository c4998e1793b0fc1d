import { hasOpenPopout, isClosed } from '../host/popout'
import { clockTime, monthAndDay } from '../languages/times'
import { t } from '../languages/translate'
import { dismissAlert, showAlert } from '../state/alerts'
import { setState, state } from '../state/store'
import { countedMessages } from './messages'

const alertId = 'UNREAD_MESSAGES'
const newMessages = { one: 'One new message since %{since}', other: '%{count} new messages since %{since}' }

export const clearUnread = () => {
  dismissAlert(alertId)
  setState({ unread: 0 })
}

export const markAllRead = () => {
  clearUnread()
  setState({ lastReadMessageId: countedMessages().at(-1)?._id })
}

/** The last message read, if others follow it. */
export const unreadAfter = () =>
  countedMessages().at(-1)?._id === state.lastReadMessageId ? undefined : state.lastReadMessageId

/** Counts the messages after the last one read, for the badge and the notice. */
export const countUnread = () => {
  const messages = countedMessages()
  const index = messages.findIndex(({ _id }) => _id === state.lastReadMessageId)
  const count = messages.length - index - 1
  if (count === 0) return clearUnread()
  setState({ unread: count })
  const lastRead = messages[index]
  if (!lastRead) return
  const since = `${clockTime(lastRead.ts)} ${monthAndDay(lastRead.ts)}`
  showAlert({ id: alertId, text: () => t(newMessages, { count, since }), tone: 'success', timeout: 0 })
}

/** New messages have come. They are read if the visitor is looking. */
export const processUnread = () => ((isClosed() && !hasOpenPopout()) || !state.visible ? countUnread() : markAllRead())

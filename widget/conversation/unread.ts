import { createEffect, createRoot, untrack } from 'solid-js'
import { hasOpenPopout, isClosed } from '../host/popout'
import { clockTime, monthAndDay } from '../languages/times'
import { t } from '../languages/translate'
import { dismissAlert, showAlert } from '../state/alerts'
import { modal } from '../state/dialogs'
import { path } from '../state/router'
import { setState, state } from '../state/store'
import { countedMessages, isOwn } from './messages'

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

/** The last one read may have lost its text since. Whoever writes has read what came before. */
const lastRead = () => {
  const { _id, ts = '' } = state.messages.find((one) => one._id === state.lastReadMessageId) ?? {}
  return countedMessages().findLast((one) => one._id === _id || one.ts < ts || isOwn(one))
}

/** The last message read, if others follow it. */
export const unreadAfter = () => {
  const last = lastRead()
  return last === countedMessages().at(-1) ? undefined : last?._id
}

/** Counts the messages after the last one read, for the badge and the notice. */
export const countUnread = () => {
  const last = lastRead()
  const messages = countedMessages()
  const count = messages.length - (last ? messages.indexOf(last) + 1 : 0)
  if (count === 0) return clearUnread()
  setState({ unread: count })
  if (!last) return
  const since = `${clockTime(last.ts)} ${monthAndDay(last.ts)}`
  showAlert({ id: alertId, text: () => t(newMessages, { count, since }), tone: 'success', timeout: 0 })
}

/** The messages are in view here. */
const isInView = () => state.visible && !isClosed() && !modal() && ['/', '/chat-finished'].includes(path())

export const isLooking = () => isInView() || (state.visible && hasOpenPopout())

/** New messages have come. They are read if the visitor is looking. */
export const processUnread = () => (isLooking() ? markAllRead() : countUnread())

/** What was in view has been read once it no longer is. Until then its notice and the line above it stay. */
export const markReadAfterLooking = () =>
  createRoot(() => {
    createEffect<boolean>((wasInView) => {
      const inView = isInView()
      if (wasInView && !inView) {
        untrack(() => {
          if (state.unread) markAllRead()
          // Whoever closes the widget over the end of a chat is done with it. Only this page still shows it again.
          if (state.minimized) setState({ endedRoom: undefined })
        })
      }
      return inView
    }, false)
  })

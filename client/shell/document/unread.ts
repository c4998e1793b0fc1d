import { CachedChatRoom, ChatRoom, ChatSubscription } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { autorun, Dependency, session } from '../../platform/reactivity'
import { fireGlobalEvent } from '../embedding/embedding'
import { showBadge } from './pageBadge'

const listed = { open: true, hideUnreadStatus: { $ne: true } }
// Of thousands of rooms, few have anything unread.
const withNews = { ...listed, $or: [{ alert: true }, { unread: { $gt: 0 } }] }
const fields = { unread: 1, alert: 1, rid: 1, t: 1, name: 1, ls: 1, unreadAlert: 1, fname: 1, prid: 1 } as const

/** Totals over all rooms. Default alerts are hidden from users who turned alerts off. */
const total = { messages: 0, alerts: 0, usualAlerts: 0 }
const totalChanged = new Dependency()

const add = (sum: typeof total, { alert, unread = 0, unreadAlert }: SubscriptionRecord, sign: 1 | -1) => {
  sum.messages += sign * unread
  if (alert && unreadAlert !== 'nothing') sum[unreadAlert === 'all' ? 'alerts' : 'usualAlerts'] += sign
  return sum
}

const count = (subscription: SubscriptionRecord, sign: 1 | -1) => {
  add(total, subscription, sign)
  totalChanged.changed()
}

/** Only for the room that has changed: with thousands of rooms, telling of all each time would keep the page busy. */
const announce = (subscription: SubscriptionRecord) => {
  const { usersCount } = ChatRoom.findOne(subscription.rid, { reactive: false }) ?? {}
  fireGlobalEvent('unread-changed-by-subscription', { ...subscription, usersCount })
}

/**
 * The unread badge for all rooms but one: a count up to `most`, a dot for alerts only, or an empty string. Reactive.
 */
export const unreadMark = (most: number, except = '') => {
  totalChanged.depend()
  const here = ChatSubscription.findOne({ ...withNews, rid: except }, { fields })
  const { messages, alerts, usualAlerts } = here ? add({ ...total }, here, -1) : total
  if (messages > 0) return messages > most ? `${most}+` : messages
  const wantsUsual = getUserPreference(accounts.userId(), 'unreadAlert') !== false
  return alerts > 0 || (wantsUsual && usualAlerts > 0) ? '•' : ''
}

/** Shows the unread count in the title and the favicon, and reports it to an embedding page. */
export const startUnread = () => {
  ChatSubscription.find(withNews, { fields }).observe({
    added: (subscription) => count(subscription, 1),
    changed(now, before) {
      count(before, -1)
      count(now, 1)
    },
    removed: (before) => count(before, -1),
  })
  autorun(() => {
    // The number of members comes from the rooms.
    if (CachedChatRoom.ready.get())
      ChatSubscription.find(listed, { fields }).observe({ added: announce, changed: announce })
  })
  autorun(() => session.set('unread', unreadMark(999)))
  autorun(() => {
    const unread = session.get('unread')!
    const site = settings.get('Site_Name')
    fireGlobalEvent('unread-changed', unread)
    showBadge(String(unread), typeof unread === 'number' ? '#ac1b1b' : '#3d8a3a').catch(console.warn)
    if (site !== undefined) document.title = unread ? `(${unread}) ${site}` : site
  })
}

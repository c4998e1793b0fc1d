/*
 * Keeps running totals of unread messages and alerts and publishes them. The observer in
 * `startUnread` books each subscription in and out through `count`, which signals `totalChanged`.
 * That reruns `summary` into the session's `unread`, from where a second autorun feeds the
 * embedding page, the badge and the title.
 */
import { ChatRoom, ChatSubscription } from '../foundation/collections'
import { getUserPreference } from '../foundation/preferences'
import type { SubscriptionRecord } from '../foundation/records'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { autorun, Dependency, session } from '../platform/reactivity'
import { fireGlobalEvent } from './embedding'
import { showBadge } from './pageBadge'

const listed = { open: true, hideUnreadStatus: { $ne: true } }
const fields = { unread: 1, alert: 1, rid: 1, t: 1, name: 1, ls: 1, unreadAlert: 1, fname: 1, prid: 1 } as const

/** Over all rooms; the usual alerts don't show to those who asked for none. */
const total = { messages: 0, alerts: 0, usualAlerts: 0 }
const totalChanged = new Dependency()

const count = ({ alert, unread = 0, unreadAlert }: SubscriptionRecord, sign: 1 | -1) => {
  total.messages += sign * unread
  // Any value other than "all" and "nothing", a missing one included, counts as a usual alert.
  if (alert && unreadAlert !== 'nothing') total[unreadAlert === 'all' ? 'alerts' : 'usualAlerts'] += sign
  totalChanged.changed()
}

const announce = (subscription: SubscriptionRecord) => {
  const { usersCount } = ChatRoom.findOne(subscription.rid, { reactive: false }) ?? {}
  fireGlobalEvent('unread-changed-by-subscription', { ...subscription, usersCount })
}

const summary = () => {
  totalChanged.depend()
  // Messages win over alerts: 999 stays a number, 1000 becomes the text "999+", and the dot can
  // only appear at zero messages.
  if (total.messages > 0) return total.messages > 999 ? '999+' : total.messages
  const wantsUsual = getUserPreference(accounts.userId(), 'unreadAlert') !== false
  return total.alerts > 0 || (wantsUsual && total.usualAlerts > 0) ? '•' : ''
}

/** Shows in the page's title and icon, and to an embedding page, how much there is to read. */
export const startUnread = () => {
  // Of thousands of rooms, few have news.
  ChatSubscription.find({ ...listed, $or: [{ alert: true }, { unread: { $gt: 0 } }] }, { fields }).observe({
    added(subscription) {
      count(subscription, 1)
      announce(subscription)
    },
    changed(now, before) {
      // Taking out the old record before adding the new one keeps the totals exact: going from 3
      // unread to 5 adds -3 + 5 = 2.
      count(before, -1)
      count(now, 1)
      announce(now)
    },
    removed(before) {
      count(before, -1)
      // A subscription leaves the query when it is read, but also when it is closed, hidden or
      // deleted. Looking it up without the unread condition finds it only in the first case, so
      // only then is its new state announced.
      const read = ChatSubscription.findOne({ ...listed, _id: before._id }, { fields, reactive: false })
      if (read) announce(read)
    },
  })
  autorun(() => session.set('unread', summary()))
  autorun(() => {
    const unread = session.get<number | string>('unread')!
    const site = settings.get<string>('Site_Name')
    fireGlobalEvent('unread-changed', unread)
    showBadge(String(unread), typeof unread === 'number' ? '#ac1b1b' : '#3d8a3a')
    if (site !== undefined) document.title = unread ? `(${unread}) ${site}` : site
  })
}

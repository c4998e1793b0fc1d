import { onCleanup } from 'solid-js'
import { accounts } from '../../platform/accounts'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { debounce } from '../../platform/timing'
import { Users } from '../data/collections'
import { APIClient } from '../network/rest'
import { saveUser } from './people'

/** How long ids are batched, in ms, and how many fit into the URL of one request. */
const pause = 1000
const most = 100

type GetUserId = () => string | undefined

/** Presence can only be requested with a login and a connection. */
const watcher = computed(() => (realtime.status().connected ? accounts.userId() : null))

/** The elements that show a presence, whether in view or not. */
const shown = new Map<Element, GetUserId>()
const asked = new Set<string>()
const waiting = new Set<string>()
/** Incremented when the login or the connection changes, to discard stale responses. */
let turn = 0
/** Whether the connection was lost, and no answer has come since. */
const isLost = new ReactiveVar(false)

const statusOf = (userId: string) => Users.findOne(userId, { reactive: false })?.status

const load = async (ids: string[]) => {
  const asking = turn
  const before = new Map(ids.map((id) => [id, statusOf(id)]))
  const users = await retry(
    // Something between may answer with a page of its own.
    async () => [...(await APIClient.v1.get('users.presence', { ids: ids.join(',') })).users],
    () => asking === turn,
  )
  if (asking !== turn) return
  for (const user of users!) {
    // A status that an event has set meanwhile is newer.
    if (user && statusOf(user._id) === before.get(user._id)) saveUser(user, true)
  }
  for (const id of ids) if (!statusOf(id)) Users.upsert(id, { $set: { status: 'offline' } })
  isLost.set(false)
}

const loadWaiting = debounce(() => {
  // Scrolling may have queued thousands of users. Skip those who are no longer shown.
  const shownIds = new Set(Array.from(shown.values(), (getUserId) => getUserId()))
  for (const id of waiting) if (!shownIds.has(id)) asked.delete(id)
  const ids = [...waiting].filter((id) => shownIds.has(id))
  waiting.clear()
  while (ids.length > 0) load(ids.splice(0, most))
}, pause)

const ask = (userId: string | undefined) => {
  if (!userId || !watcher() || userId === accounts.userId() || asked.has(userId)) return
  asked.add(userId)
  waiting.add(userId)
  loadWaiting()
}

const view = new IntersectionObserver(
  (entries) => {
    for (const { isIntersecting, target } of entries) if (isIntersecting) ask(shown.get(target)?.())
  },
  { threshold: 0.1 },
)

/**
 * Loads a user's presence into `Users` once the element that shows it comes into view, as in
 * `<span ref={userPresence(() => user._id)} />`. Requests within a second are batched, and each user is requested
 * once: later changes arrive as events.
 */
export const userPresence = (getUserId: GetUserId) => (element: Element) => {
  shown.set(element, getUserId)
  view.observe(element)
  onCleanup(() => {
    shown.delete(element)
    view.unobserve(element)
  })
}

/** Returns a user's status, or nothing until it has loaded. Without a connection, everybody is offline. Reactive. */
export const presenceOf = (userId = '') =>
  Users.findOne(userId, { fields: { status: 1 } })?.status ?? (isLost.get() ? 'offline' : undefined)

/** Resets presence on disconnection, and requests it again for all visible users on reconnection. */
export const startPresence = () =>
  autorun(() => {
    turn++
    // At the start there is nothing to lose yet, and a logout is no loss.
    if (asked.size > 0) isLost.set(accounts.userId() !== null)
    asked.clear()
    waiting.clear()
    if (!watcher()) {
      Users.update({}, { $unset: { status: '' } }, { multi: true })
      return
    }
    for (const element of shown.keys()) {
      view.unobserve(element)
      view.observe(element)
    }
  })

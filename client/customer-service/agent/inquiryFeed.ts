/*
 * Keeps `LivechatInquiry` filled with the waiting chats while a user is logged in. A setting picks
 * the way: a subscription that publishes straight into the collection, or a list fetched once and
 * then updated by stream events. In the stream way the listeners are attached before the list is
 * fetched, and the events of that interval are held back and applied afterwards. Changes of
 * department, of the manager role or of the connection end the current round and start a new one.
 */
import { onCleanup } from 'solid-js'
import { CachedCollectionManager } from '../../foundation/data/cachedCollections'
import { passing } from '../../foundation/data/checks'
import { APIClient } from '../../foundation/network/rest'
import { Notifications, Streamer } from '../../foundation/network/streams'
import { settings } from '../../foundation/settings'
import { hasRole } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { autorun, computed, Dependency, nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { checkInquiry } from '../checks'
import { fetchDepartmentIds } from '../departments'
import type { Inquiry } from '../records'
import { LivechatInquiry } from './inquiries'

const queueStream = new Streamer('livechat-queue-stream')
const generalEvent = 'livechat-inquiry-queue-observer'

export type QueueEvent = Inquiry & { type: 'added' | 'changed' | 'removed' }

/**
 * Applies one event to the collection. A changed inquiry is dropped once it is no longer queued or
 * belongs to a department outside the list: with departments a and b, a change to c removes it.
 * One without a department stays while it is queued.
 */
const apply = ({ type, ...sent }: QueueEvent, departments: string[]) => {
  const inquiry = checkInquiry(sent)
  if (!inquiry) return
  const { _id, rid, status, department } = inquiry
  const hasLeft = status !== 'queued' || (department && !departments.includes(department))
  if (type === 'removed' || (type === 'changed' && hasLeft)) return void LivechatInquiry.remove({ rid })
  // Keeps one inquiry per room: an earlier one with another id makes way.
  LivechatInquiry.remove({ rid, _id: { $ne: _id } })
  LivechatInquiry.upsert(_id, inquiry)
}

const fetchQueued = async () => {
  const { inquiries } = await APIClient.v1.get('livechat/inquiries.queued?sort={"ts": 1}')
  return passing(checkInquiry, inquiries)
}

/** Loads the queue and follows its events. Returns a function that ends it. */
const listenAndLoad = (userId: string, isManager: boolean) => {
  let isWanted = true
  let stopListening = () => {}

  const load = async () => {
    const queued = await fetchQueued()
    // An answer that comes after the end must not refill the collection, which `followInquiries`
    // has emptied.
    if (isWanted) LivechatInquiry.replaceAll(queued)
  }

  const attempt = async () => {
    // A repeated attempt first drops the listeners of the one before, or each event would be
    // applied twice.
    stopListening()
    const departments = await fetchDepartmentIds(userId, { enabledDepartmentsOnly: true }).catch(async (error) => {
      // Who is waiting is shown all the same, until the next attempt.
      await load()
      throw error
    })
    // The end may have come during the request. It has then called the old `stopListening`, and
    // listeners added from here on would stay.
    if (!isWanted) return
    const events = departments.map((id) => `${generalEvent}/${id}`)
    // With departments a and b, an agent follows two events, and a manager the general one as
    // well. An agent without departments follows the general one alone.
    if (departments.length === 0 || isManager) events.push(generalEvent)

    // What happens while the list is on its way is applied on top of it.
    let early: QueueEvent[] | undefined = []
    const listener = (event: QueueEvent) => (early ? early.push(event) : apply(event, departments))
    // Set before the wait below, so that an end during it finds these listeners.
    stopListening = () => {
      for (const event of events) queueStream.removeListener(event, listener)
    }
    await Promise.all(events.map((event) => queueStream.on(event, listener)))
    await load()
    if (!isWanted) return
    // No await stands between this loop and the reset of `early`, so no event can slip in and be
    // lost or overtake an older one.
    for (const event of early) apply(event, departments)
    early = undefined
  }

  retry(attempt, () => isWanted)
  return () => {
    isWanted = false
    stopListening()
  }
}

/**
 * Any change reruns the effect below, whose cleanup ends the running round before the next begins.
 */
const followByStream = (userId: string) => {
  const outdated = new Dependency()
  const rebuild = () => outdated.changed()
  Notifications.onUser('departmentAgentData', rebuild)
  onCleanup(() => Notifications.unUser('departmentAgentData', rebuild))
  onCleanup(CachedCollectionManager.onReconnect(rebuild))
  const isManager = computed(() => hasRole(userId, 'livechat-manager'))
  autorun(() => {
    outdated.depend()
    onCleanup(listenAndLoad(userId, isManager()))
  })
}

const followBySubscription = () => {
  realtime.publishInto('parlonet_livechat_inquiry', LivechatInquiry, checkInquiry)
  onCleanup(realtime.subscribe('livechat:inquiry', []).stop)
}

/** Fills `LivechatInquiry` in the way that the server has chosen, for as long as the calling screen lasts. */
export const followInquiries = () => {
  const byStream = computed(() => settings.get('Livechat_enable_inquiry_fetch_by_stream'))
  autorun(() => {
    const userId = accounts.userId()
    if (!userId) return
    const follow = byStream() ? followByStream : followBySubscription
    // What `follow` reads must not become a dependency here, or its changes would empty the list
    // and start everything over.
    nonreactive(() => follow(userId))
    onCleanup(() => LivechatInquiry.replaceAll([]))
  })
}

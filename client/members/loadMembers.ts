import { onCleanup } from 'solid-js'
import { CachedCollectionManager } from '../foundation/data/cachedCollections'
import { passing } from '../foundation/data/checks'
import { ChatRoom } from '../foundation/data/collections'
import type { UserRef } from '../foundation/data/records'
import { autorun, computed, nonreactive, ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'
import { checkUser } from './checkUser'

const pageSize = 100

/** The members of a room. Each longer list is fetched from its start, since who is online changes all the time. */
export const loadMembers = (rid: string, showAll: () => boolean) => {
  /** A page that isn't full is the last, whatever the total says. */
  const page = new ReactiveVar<{ records: UserRef[]; total: number; online: number; isFull: boolean } | undefined>(
    undefined,
  )
  const error = new ReactiveVar<unknown>(undefined)
  const ask = (all: boolean, limit: number) => realtime.call('getUsersOfRoom', rid, all, { limit, skip: 0 })
  const request = latest(async (limit: number) => {
    const [listed, online] = await Promise.all([ask(showAll(), limit), showAll() ? ask(false, 1) : undefined])
    return { ...listed, online: (online ?? listed).total }
  })
  let wanted = pageSize

  const load = (limit = wanted) =>
    nonreactive(async () => {
      wanted = limit
      error.set(undefined)
      try {
        const { records, ...totals } = await request.run(limit)
        page.set({ records: passing(checkUser, records ?? []), ...totals, isFull: records?.length >= limit })
      } catch (reason) {
        error.set(reason)
      }
    })

  const usersCount = computed(() => ChatRoom.findOne(rid, { fields: { usersCount: 1 } })?.usersCount)
  let loadedFor: boolean | undefined
  autorun(() => {
    // Somebody who joins or leaves changes the rows in place; the other kind of list starts afresh.
    usersCount()
    if (showAll() === loadedFor) return void load()
    loadedFor = showAll()
    page.set(undefined)
    load(pageSize)
  })

  // As many may have left as joined meanwhile.
  onCleanup(CachedCollectionManager.onReconnect(load))

  return {
    page: () => page.get(),
    error: () => error.get(),
    loading: request.running,
    more: () => load((page.get()?.records.length ?? 0) + pageSize),
    retry: () => load(),
  }
}

/** The filter is a regular expression; one that is not valid keeps everybody. */
export const filterMembers = (users: UserRef[], filter: string) => {
  try {
    const pattern = new RegExp(filter, 'i')
    return users.filter(({ username = '', name = '' }) => pattern.test(username) || pattern.test(name))
  } catch {
    return users
  }
}

/*
 * Turns the replies held by a search scope into a list of live message rows. An autorun watches
 * `scope.result`: a reply goes to `show`, which fills `rows` and then `order`, and an undefined
 * result goes to `clear`. Paging raises `scope.payload.limit` and searches again, so a longer
 * reply replaces the order as a whole. Meanwhile `followChanges` applies stream events to the
 * rows.
 */
import { mapArray, onCleanup } from 'solid-js'
import { isSubscribed } from '../foundation/chat/roomTypes'
import { CachedCollectionManager } from '../foundation/data/cachedCollections'
import { checkMessage, passing } from '../foundation/data/checks'
import type { MessageRecord } from '../foundation/data/records'
import { Notifications } from '../foundation/network/streams'
import { receiveChanged } from '../messages/panel/receiveChanged'
import { autorun, nonreactive, ReactiveVar } from '../platform/reactivity'
import { latest } from '../platform/requests'
import { Collection } from '../platform/store/collection'
import { storeMessages, upsertMessage } from '../rooms/history/upsertMessage'
import type { BulkDeletion } from '../rooms/names'
import { roomMessages, selectDeleted } from '../rooms/RoomManager'
import type { Scope } from './scope'

/** Keeps reactions, edits and deletions current. It listens to the streams, since a result's room need not be open. */
const followChanges = (rows: Collection<MessageRecord>, rids: () => string[]) => {
  const update = (sent: unknown) => {
    const msg = checkMessage(sent)
    // Only a message that was found is updated; a new one in the same room must not join the rows.
    if (msg && rows.findOne(msg._id, { reactive: false })) upsertMessage({ msg }, rows)
  }
  const remove = ({ _id }: { _id: string }) => rows.remove(_id)
  // A room that stays among the results keeps its listeners, and one that leaves them runs its
  // `onCleanup`.
  const followed = mapArray(rids, (rid) => {
    const removeMany = (deletion: BulkDeletion) => rows.remove(selectDeleted(rid, deletion))
    roomMessages.on(rid, update)
    Notifications.onRoom(rid, 'deleteMessage', remove)
    Notifications.onRoom(rid, 'deleteMessageBulk', removeMany)
    onCleanup(() => {
      roomMessages.removeListener(rid, update)
      Notifications.unRoom(rid, 'deleteMessage', remove)
      Notifications.unRoom(rid, 'deleteMessageBulk', removeMany)
    })
  })
  // `mapArray` does its work when its result is read, so without this read nothing would be
  // listened to.
  autorun(() => followed())
}

/** The built-in provider's results as a pager. It has no offset: each step asks for a longer list. */
export const foundMessages = (scope: Scope) => {
  const pageSize = scope.settings.PageSize || 10
  const rows = new Collection<MessageRecord>()
  const order = new ReactiveVar<string[]>([])
  const ended = new ReactiveVar(false)
  const receiving = latest(receiveChanged)
  const limit = () => scope.payload.limit ?? pageSize
  const loading = () => scope.searching() || receiving.running()
  // An id whose row was deleted yields an empty list and drops out.
  const messages = () => order.get().flatMap((id) => rows.findOne(id) ?? [])

  // Results often share a room, and a repeated id would get its listeners twice.
  followChanges(rows, () => [...new Set(messages().map(({ rid }) => rid))].filter((rid) => isSubscribed(rid)))
  onCleanup(CachedCollectionManager.onReconnect(scope.search))

  const clear = () => {
    receiving.drop()
    rows.remove({})
    order.set([])
    ended.set(false)
  }

  const show = async (docs: unknown[]) => {
    const found = passing(checkMessage, docs)
    storeMessages(await receiving.run(found, rows), rows)
    order.set(found.map(({ _id }) => _id))
    // With pages of 10, 35 matches end at the limit of 40. Counting `docs` keeps entries that fail
    // the check from ending the list early.
    ended.set(docs.length < limit())
  }

  autorun(() => {
    const result = scope.result.get()
    // Only a new result may run this again, not what `show` or `clear` reads.
    nonreactive(() => (result ? show(result.message?.docs ?? []) : clear()))
  })

  return {
    rows,
    /** In the order of the reply. */
    messages,
    async more() {
      // The limit was already raised before the failure, so a retry leaves it alone.
      if (scope.error.get()) return scope.search()
      if (loading() || ended.get() || !scope.result.get()) return
      scope.payload.limit = limit() + pageSize
      await scope.search()
    },
    reload() {
      scope.payload.limit = pageSize
      scope.result.set(undefined)
      return scope.search()
    },
    query: () => scope.text.get(),
    loading,
    error: () => scope.error.get(),
    ended: () => ended.get(),
    total: () => undefined,
  }
}

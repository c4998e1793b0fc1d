/*
 * Plays records into the cache hooks and reads what the subscription has copied from its room. The
 * hooks are registered once for the file, and the steps of the test build on each other's stored
 * records.
 */
import { expect, test } from 'vitest'
import { callbacks } from '../hooks'
import { ChatRoom, ChatSubscription } from './collections'
import type { RoomRecord, SubscriptionRecord } from './records'
import { registerRoomCopies } from './roomCopies'

registerRoomCopies()

const room = (time: number, msg: string) =>
  ({ _id: 'lunch', t: 'c', name: 'Lunch', _updatedAt: new Date(time), lastMessage: { msg } }) as RoomRecord
/**
 * Made anew for each arrival, because the hook writes the copied fields into the very object that
 * it gets.
 */
const subscription = () => ({ _id: 'own', rid: 'lunch', t: 'c', name: 'Lunch', ts: new Date(1) }) as SubscriptionRecord

/** Simulates a record arriving in a cache. */
const receive = (
  source: 'received' | 'sync' | 'loadFromServer',
  kind: 'rooms' | 'subscriptions',
  record: RoomRecord | SubscriptionRecord,
) => {
  // The hook has to run before the upsert, so that the stored subscription already has the copies.
  callbacks.run(`cachedCollection-${source}-${kind}`, record, 'changed')
  if (kind === 'subscriptions') ChatSubscription.upsert(record._id, record)
}
const copies = () => {
  const { lm, lastMessage } = ChatSubscription.findOne('own')!
  return [lm?.getTime(), lastMessage?.msg]
}

test('a subscription has the newest data of its room, in whatever order the two arrive', () => {
  receive('loadFromServer', 'subscriptions', subscription())
  expect(copies()).toEqual([1, undefined])
  // No room is stored yet, so its time counts as NaN, the comparison is false and the copy goes
  // ahead.
  receive('loadFromServer', 'rooms', room(5, 'Soup'))
  expect(copies()).toEqual([5, 'Soup'])

  ChatRoom.insert(room(7, 'Bread'))
  receive('sync', 'subscriptions', subscription())
  // The stored room is from 7 and this one from 6, so it is ignored and 'Bread' stays.
  receive('sync', 'rooms', room(6, 'Salad'))
  expect(copies()).toEqual([7, 'Bread'])
})

/*
 * Tests the pager against a server that answers only when told to: `openList` keeps each request,
 * and the test resolves or rejects it when it chooses. That lets changes from the room's history
 * arrive before the reply. The pager lives in a Solid root, which is disposed of after each test.
 */
import { createRoot } from 'solid-js'
import { expect, onTestFinished, test } from 'vitest'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { RoomHistoryManager } from '../../rooms/history/RoomHistoryManager'
import { messagePager } from './messagePager'

const rid = 'room'

/**
 * The first letter sets the time, 97 ms for "a" and 100 ms for "d", so a list sorted newest first
 * runs d, c, b, a.
 */
const message = (_id: string, fields: Partial<MessageRecord> = {}): MessageRecord => ({
  _id,
  rid,
  msg: _id,
  u: { _id: 'ann' },
  ts: new Date(_id.charCodeAt(0)),
  _updatedAt: new Date(1),
  pinned: true,
  ...fields,
})

const openList = (includeLoaded = false) => {
  const requests: { range: object; reply(messages: MessageRecord[]): void; fail(error: Error): void }[] = []
  const pager = createRoot((dispose) => {
    onTestFinished(() => {
      dispose()
      RoomHistoryManager.clear(rid)
    })
    return messagePager({
      rid,
      includeLoaded,
      pageSize: 3,
      selector: () => ({ pinned: true }),
      load: (range) =>
        new Promise((resolve, fail) => requests.push({ range, reply: (messages) => resolve({ messages }), fail })),
    })
  })
  const reply = async (...messages: MessageRecord[]) => {
    requests.at(-1)!.reply(messages)
    await expect.poll(pager.loading).toBe(false)
  }
  return { pager, requests, reply, ids: () => pager.messages().map(({ _id }) => _id) }
}

test('a slow reply brings back neither a deleted message nor one that has stopped matching', async () => {
  const { reply, ids } = openList()
  const history = RoomHistoryManager.getRoom(rid)
  history.remove('a')
  await history.receive(message('b', { pinned: false, _updatedAt: new Date(2) }))
  // The reply still has the old "b" and "a", so the pager must apply both events again after
  // storing it.
  await reply(message('c'), message('b'), message('a'))
  expect(ids()).toEqual(['c'])
})

test('rows stay when a jump empties the room', async () => {
  ChatMessage.insert(message('a'))
  const { ids } = openList(true)
  // Only a `temp` row would leave the list along with the store's.
  ChatMessage.remove({ rid })
  await RoomHistoryManager.getRoom(rid).receive(message('b'))
  expect(ids()).toEqual(['b', 'a'])
})

test('a failed page is asked for again, and a reload drops what the server no longer lists', async () => {
  const { pager, requests, reply, ids } = openList()
  await reply(message('d'), message('c'), message('b'))
  pager.more()
  requests[1].fail(new Error('refused'))
  await expect.poll(pager.error).toBeDefined()
  // The failed range is kept, so this asks for it again. One message out of the three still wanted
  // then marks the end.
  pager.more()
  expect(requests[2].range).toEqual({ skip: 3, limit: 6 })
  await reply(message('a'))
  expect([ids(), pager.ended()]).toEqual([['d', 'c', 'b', 'a'], true])

  pager.reload()
  await reply(message('d'), message('a'))
  expect(ids()).toEqual(['d', 'a'])
})

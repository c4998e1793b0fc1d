import { expect, test } from 'vitest'
import { autorun, flush } from '../reactivity'
import { Collection } from './collection'

interface Message {
  _id: string
  rid?: string
  msg?: string
  ts?: number
  // biome-ignore lint/suspicious/noExplicitAny: whatever a case needs
  [name: string]: any
}

const filled = (...records: Message[]) => {
  const messages = new Collection<Message>({ indexes: ['rid'] })
  for (const record of records) messages.insert(record)
  return messages
}

const ids = (records: Iterable<Message>) => Array.from(records, (record) => record._id).join(' ')

test('a reader runs again once after the work, and only when its own result changed', () => {
  const messages = filled({ _id: 'a', rid: 'general', ts: 1 }, { _id: 'b', rid: 'random', ts: 2 })
  const seen: string[] = []
  autorun(() => seen.push(ids(messages.find({ rid: 'general' }, { sort: { ts: -1 } }))))
  messages.update('b', { $set: { msg: 'elsewhere' } })
  messages.update('a', { $set: { ts: 1 } })
  flush()
  expect(seen).toEqual(['a'])
  messages.insert({ _id: 'c', rid: 'general', ts: 3 })
  messages.update('b', { $set: { rid: 'general' } })
  flush()
  expect(seen).toEqual(['a', 'c b a'])
})

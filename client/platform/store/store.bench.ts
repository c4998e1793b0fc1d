import { figure, sideBySide } from '../../../tools/figures'
import { autorun, flush } from '../reactivity'
import { Collection } from './collection'

interface Message {
  _id: string
  rid: string
  ts: Date
  msg: string
  u: { _id: string; username: string }
  t?: string
  _hidden?: boolean
}

const rooms = ['general', 'random', 'news', 'help']
// Not in order of time, as several rooms' histories arrive.
const message = (index: number): Message => ({
  _id: `message${index}`,
  rid: rooms[index % 4],
  ts: new Date(1_700_000_000_000 + ((index * 7919) % 10_007) * 60_000),
  msg: `Message number ${index}`,
  u: { _id: `user${index % 50}`, username: `user.${index % 50}` },
  ...(index % 10 === 0 && { t: 'uj' }),
  ...(index % 15 === 0 && { _hidden: true }),
})
const records = Array.from({ length: 10_000 }, (_, index) => message(index))
const since = new Date(1_700_000_000_000 + 1000 * 60_000)

const filled = () => {
  const messages = new Collection<Message>()
  messages.replaceAll(records)
  return messages
}

figure('10,000 records: sorted query with four conditions, to a hand-written loop and sort', 3, () => {
  const messages = filled()
  const selector = {
    rid: { $in: ['general', 'news'] },
    _hidden: { $ne: true },
    t: { $exists: false },
    ts: { $gt: since },
  }
  const query = () => messages.find(selector, { sort: { ts: 1 } }).fetch()
  const byHand = () => {
    const found: Message[] = []
    for (const record of records) {
      const isWanted = record.rid === 'general' || record.rid === 'news'
      if (isWanted && record._hidden !== true && record.t === undefined && record.ts > since) found.push(record)
    }
    return found.sort((a, b) => a.ts.getTime() - b.ts.getTime())
  }
  if (query().length !== byHand().length || query().length < 1000) throw new Error('The two find different records')
  return sideBySide(query, byHand)
})

figure('10,000 records: one change under 30 live queries, to running one such query anew', 0.2, () => {
  const messages = filled()
  const selector = (user: number) => ({ 'u._id': { $ne: `user${user}` }, _hidden: { $ne: true }, ts: { $gt: since } })
  const options = { sort: { ts: 1 } } as const
  let runs = 0
  const readers = Array.from({ length: 30 }, (_, user) =>
    autorun(() => {
      messages.find(selector(user), options).count()
      runs++
    }),
  )
  let round = 0
  const change = () => {
    round++
    messages.update(`message${(round * 31) % 10_000}`, { $set: { ts: new Date(since.getTime() + round * 1000) } })
    flush()
  }
  change()
  const ratio = sideBySide(change, () => messages.find(selector(1), options).fetch())
  for (const reader of readers) reader.stop()
  if (runs < 30) throw new Error('Nobody read')
  return ratio
})

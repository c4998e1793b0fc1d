/*
 * Compares the work of collections with a baseline in two figures: a sorted query with a
 * hand-written loop, and one update under thirty live queries with a single fetch. Each figure
 * fills its own collection from the shared `records` and checks that both sides do the intended
 * work before it compares them.
 */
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
/**
 * The factors 7919 and 10,007 have no common divisor, so the 10,000 times are all different and no
 * sort has ties. At most 1001 of them are not after this one.
 */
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
  // Even indexes are in the wanted rooms, and multiples of ten carry `t`, which leaves 4000. No
  // hidden record is among these, and `since` removes at most 1001, so at least 2999 must be
  // found.
  if (query().length !== byHand().length || query().length < 1000) throw new Error('The two find different records')
  return sideBySide(query, byHand)
})

figure('10,000 records: one change under 30 live queries, to running one such query anew', 0.2, () => {
  const messages = filled()
  const find = (user: number) =>
    messages.find({ 'u._id': { $ne: `user${user}` }, _hidden: { $ne: true }, ts: { $gt: since } }, { sort: { ts: 1 } })
  let runs = 0
  for (let user = 0; user < 30; user++) {
    autorun(() => {
      find(user).fetch()
      runs++
    })
  }
  let round = 0
  const change = () => {
    // The time grows by a second each round, so every update is a real change. The same message
    // returns only after 200 rounds.
    round++
    // Numbers 31 to 49 of each 50 belong to nobody whom a query leaves out; none of these is hidden.
    messages.update(`message${(round * 50 + 31) % 10_000}`, { $set: { ts: new Date(since.getTime() + round * 1000) } })
    flush()
  }
  runs = 0
  change()
  // A change that missed some of the queries would make the figure look better than it is.
  if (runs !== 30) throw new Error(`The change reached ${runs} queries`)
  return sideBySide(change, () => find(1).fetch())
})

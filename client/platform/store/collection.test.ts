/*
 * Exercises the in-memory collection from outside: finding, changing, live reading, observing and
 * undoing. The first test is a long run of random changes that compares live results with freshly
 * evaluated ones; the others pin down single rules with small, fixed contents. Readers are
 * computations that run again only when `flush` is called, so a test changes records, flushes and
 * then compares how often each reader ran. Observers are called during the change itself and need
 * no flush.
 */
import { expect, test, vi } from 'vitest'
import { dice } from '../../../testing/dice'
import { catchReportedErrors } from '../../../testing/reportedErrors'
import { autorun, flush, ReactiveVar } from '../reactivity'
import { Changes } from './changes'
import { Collection } from './collection'
import type { FindOptions } from './options'
import type { Selector } from './selector'
import type { Fields } from './values'

type Message = Fields & { _id: string }

/**
 * Inserts one by one, so the order of the arguments is the insertion order that unsorted reads
 * follow.
 */
const filled = (...records: Message[]) => {
  const messages = new Collection<Message>({ indexes: ['rid'] })
  for (const record of records) messages.insert(record)
  return messages
}

const ids = (records: Iterable<Message>) => Array.from(records, ({ _id }) => _id).join(' ')

test('whatever changes come, live queries and observers keep up, and readers run only when their result changed', () => {
  const { pick, some, upTo } = dice(2)
  // Ids come from a small range so that changes often hit records that exist. The values of `ts`
  // mix null, numbers and dates to try sorting across types.
  const message = () => ({
    _id: `m${upTo(30)}`,
    rid: pick('general', 'random'),
    ts: pick<unknown>(null, upTo(5), new Date(upTo(5))),
    msg: pick('one', 'two'),
    tags: some(() => pick('a', 'b')),
  })
  const messages = new Collection<Message>({ indexes: ['rid', 'tags'] })
  // These cover both ways in which a live query waits: those naming `_id`, `rid` or `tags` wait
  // under their indexed values, while `{}` and `{ msg: 'one' }` hear of every change.
  const queries: [Selector, FindOptions][] = [
    [{}, {}],
    [{ msg: 'one' }, {}],
    [{ rid: 'general' }, { sort: { ts: -1, msg: 1 } }],
    [
      { rid: { $in: ['general', 'random'] }, ts: { $ne: null } },
      { sort: [['ts', 'asc']], limit: 3 },
    ],
    [{ tags: 'a' }, { sort: { msg: 1 }, skip: 2 }],
    [{ tags: null }, {}],
    [{ _id: 'm1' }, { fields: { msg: 1 } }],
    [{ rid: 'random' }, { fields: { ts: 0 }, sort: { ts: 1 }, skip: 1, limit: 2 }],
  ]
  const followed = queries.map(([selector, options]) => {
    const state = { runs: 0, read: [] as Message[], count: 0, observed: new Map<string, Message>() }
    autorun(() => {
      state.runs++
      state.read = messages.find(selector, options).fetch()
    })
    // A separate computation, because counting depends on the size only and would blur the number
    // of runs that is checked for `fetch`.
    autorun(() => {
      state.count = messages.find(selector, options).count()
    })
    // The map replays what the observer is told. A record must not be added twice, must be known
    // when it is removed, and `before` must equal the version that was reported last.
    messages.find(selector, options).observe({
      added(record) {
        expect(state.observed.has(record._id)).toBe(false)
        state.observed.set(record._id, record)
      },
      changed(now, before) {
        expect(state.observed.get(before._id)).toEqual(before)
        state.observed.set(now._id, now)
      },
      removed(record) {
        expect(state.observed.delete(record._id)).toBe(true)
      },
    })
    return state
  })

  const change = () =>
    pick<() => unknown>(
      () => {
        // The id is taken out because it serves as the selector. Either form of change then keeps
        // it, whether the upsert finds a record or inserts one.
        const { _id, ...others } = message()
        messages.upsert(_id, pick<Fields>(others, { $set: { msg: others.msg } }))
      },
      () => messages.update({ rid: 'general' }, { $set: { ts: upTo(5) } }),
      () => messages.update({ msg: 'two' }, { $inc: { seen: 1 } }, { multi: true }),
      () => messages.update({ msg: 'one' }, { $addToSet: { tags: 'a' } }),
      () => messages.remove({ _id: message()._id }),
      () => upTo(9) === 0 && messages.replaceAll(some(message, 0, 40)),
    )()

  for (let round = 0; round < 2000; round++) {
    // The text is taken before the change, since the reader replaces `state.read` when it runs
    // again.
    const before = followed.map(({ runs, read }) => ({ runs, read: JSON.stringify(read) }))
    change()
    flush()
    for (const [index, [selector, options]] of queries.entries()) {
      const { runs, read, count, observed } = followed[index]
      const context = `round ${round}, ${JSON.stringify([selector, options])}`
      // No index serves this one.
      const expected = messages.find({ $or: [selector] }, options).fetch()
      expect(read, context).toEqual(expected)
      expect(count, context).toBe(expected.length)
      expect(observed, context).toEqual(new Map(expected.map((record) => [record._id, record])))
      // Exactly one run if the result differs, none if it doesn't: a needless wake fails here just
      // like a missed one.
      expect(runs - before[index].runs, context).toBe(JSON.stringify(read) === before[index].read ? 0 : 1)
    }
  }
})

test('a reader wakes for its own fields and once after the work; a non-reactive one never', () => {
  const messages = filled({ _id: 'a', rid: 'general', msg: 'Hello', ts: 1 })
  const runs = { fields: 0, count: 0, one: 0, never: 0 }
  autorun(() => {
    runs.fields++
    messages.find({ rid: 'general' }, { fields: { msg: 1 } }).fetch()
  })
  autorun(() => {
    runs.count++
    messages.find({ rid: 'general' }).count()
  })
  autorun(() => {
    runs.one++
    messages.findOne('a')
  })
  autorun(() => {
    runs.never++
    messages.find({}, { reactive: false }).fetch()
  })
  // Two changes before one flush wake the `findOne` reader once, from 1 run to 2. The others sleep
  // on: `ts` isn't among the fields read, and the new record in another room leaves the count
  // alone.
  messages.update('a', { $set: { ts: 2 } })
  messages.update('a', { $set: { ts: 3 } })
  messages.insert({ rid: 'random' })
  flush()
  expect(runs).toEqual({ fields: 1, count: 1, one: 2, never: 1 })
  // The replacement equals the stored record, so the write is skipped and nobody wakes.
  messages.upsert('a', { rid: 'general', msg: 'Hello', ts: 3 })
  flush()
  expect(runs).toEqual({ fields: 1, count: 1, one: 2, never: 1 })
  messages.update('a', { $set: { msg: 'Bye' } })
  flush()
  expect(runs).toEqual({ fields: 2, count: 1, one: 3, never: 1 })
})

test('indexed lookups look at their own records only, and queries without readers at none', () => {
  const messages = filled(
    ...Array.from({ length: 100 }, (_, index) => ({ _id: `m${index}`, rid: `r${index % 10}`, msg: '' })),
  )
  // Evaluating the selector on a record calls `test` once for its `msg` condition, so the number
  // of calls tells how many records were looked at.
  const looked = vi.spyOn(RegExp.prototype, 'test')
  const count = (work: () => void) => {
    looked.mockClear()
    work()
    return looked.mock.calls.length
  }
  const selector = { msg: /x/ }
  expect(count(() => messages.findOne({ _id: 'm1', ...selector }))).toBe(1)
  // The 100 records are spread evenly over ten rooms, so two rooms make 20 candidates.
  expect(count(() => messages.find({ rid: { $in: ['r1', 'r2'] }, ...selector }).fetch())).toBe(20)
  const round = new ReactiveVar(0)
  const reader = autorun(() => {
    round.get()
    messages.find({ rid: 'r1', ...selector }).fetch()
  })
  const runAgain = () => {
    round.set(1)
    flush()
  }
  // The reader asks for an equal query, whose live result is still kept, so nothing is evaluated.
  expect(count(runAgain)).toBe(0)
  expect(count(() => messages.update('m2', { $set: { ts: 1 } }))).toBe(0)
  // m1 is in the room that the query waits for, and both its old and its new version are tested.
  // m2 above belongs to r2, which has no query waiting.
  expect(count(() => messages.update('m1', { $set: { ts: 1 } }))).toBe(2)
  // Without its last reader the live query is dropped, so the same kind of update costs nothing
  // any more.
  reader.stop()
  flush()
  expect(count(() => messages.update('m1', { $set: { ts: 2 } }))).toBe(0)
  looked.mockRestore()
})

test('unsorted reads keep the order of first insertion, sorted ones put missing values first', () => {
  const messages = filled(
    { _id: 'a', rid: 'x', ts: 2 },
    { _id: 'b', rid: 'y', ts: 1 },
    { _id: 'c', rid: 'x' },
    { _id: 'd', rid: 'x', ts: 1 },
  )
  messages.upsert('a', { rid: 'x', ts: 2, msg: 'replaced' })
  // This puts b at the end of the index group for x, after a, c and d. The next lookup by `rid`
  // still returns it second, because candidates are sorted by age.
  messages.update('b', { $set: { rid: 'x' } })
  expect(ids(messages.find())).toBe('a b c d')
  expect(ids(messages.find({ rid: 'x' }))).toBe('a b c d')
  expect(ids(messages.find({}, { sort: { ts: 1 } }))).toBe('c b d a')
  // Descending order is a, b, d, c, as the tie between b and d is still settled by age. Skipping
  // one and taking two leaves b and d.
  expect(ids(messages.find({}, { sort: [['ts', 'desc']], skip: 1, limit: 2 }))).toBe('b d')
  // Records that survive keep their age, whatever their place in the new list: a and b stay in
  // front, and e, the only new one, comes last.
  messages.replaceAll([{ _id: 'e' }, { _id: 'b' }, { _id: 'a' }])
  expect(ids(messages.find())).toBe('a b e')
})

// Chosen fields bring `_id` along unless it is set to 0. Paths reach into each item of a list; a
// plain item such as 'two' is lost when fields are chosen, but stays when fields are left out.
test.each<[Record<string, 0 | 1>, Fields]>([
  [
    { msg: 1, 'u.name': 1 },
    { _id: 'a', msg: 'Hello', u: { name: 'Ann' } },
  ],
  [{ 'urls.url': 1, _id: 0 }, { urls: [{ url: 'one' }] }],
  [
    { msg: 0, 'u.name': 0, 'urls.seen': 0 },
    { _id: 'a', u: { _id: 'ann' }, urls: [{ url: 'one' }, 'two'] },
  ],
  [{ _id: 1 }, { _id: 'a' }],
])('fields %j', (fields, expected) => {
  const messages = filled({
    _id: 'a',
    msg: 'Hello',
    u: { _id: 'ann', name: 'Ann' },
    urls: [{ url: 'one', seen: true }, 'two'],
  })
  expect(messages.findOne('a', { fields })).toEqual(expected)
})

test('a missing id matches no record', () => {
  const messages = filled({ _id: 'a' }, { _id: 'b' })
  for (const missing of [undefined, null, '', { _id: undefined }]) {
    expect(messages.findOne(missing)).toBeUndefined()
    // With `multi`, taking a missing id for an empty selector would change every record. Only an
    // explicit `{}` means all, as the last line of this test shows.
    expect(messages.update(missing, { $set: { msg: 'x' } }, { multi: true })).toBe(0)
    expect(messages.remove(missing)).toBe(0)
  }
  expect(messages.remove({})).toBe(2)
})

test('upserts insert what their selector demands', () => {
  const roles = new Collection<Message>()
  // Only conditions that demand one value end up in the new record: `rid`, `u._id` and, from
  // inside `$and`, `scope`. The `$ne` gives none, so `roles` is started by `$addToSet`.
  const selector = { rid: 'general', 'u._id': 'ann', roles: { $ne: 'owner' }, $and: [{ scope: { $eq: 'Users' } }] }
  const change = { $addToSet: { roles: 'owner' }, $setOnInsert: { 'u.name': 'Ann' } }
  const { numberAffected, insertedId } = roles.upsert(selector, change)
  expect(numberAffected).toBe(1)
  const _id = insertedId!
  expect(roles.findOne(_id)).toEqual({
    _id,
    rid: 'general',
    u: { _id: 'ann', name: 'Ann' },
    scope: 'Users',
    roles: ['owner'],
  })
  // Now a record is found, so it is replaced as a whole, keeps its `_id`, and no `insertedId` is
  // returned.
  expect(roles.upsert({ 'u._id': 'ann' }, { rid: 'random' })).toEqual({ numberAffected: 1 })
  expect(roles.find().fetch()).toEqual([{ _id, rid: 'random' }])
  expect(() => roles.insert({ _id })).toThrow(_id)
})

test('observers are notified of changes at once and in order, whatever another one does', () => {
  const reported = catchReportedErrors()
  const messages = filled({ _id: 'a' })
  const broken = new Error('broken')
  messages.find().observe({
    changed({ msg }) {
      if (msg === 'first') throw broken
    },
  })
  // Writes from within a notification. The nested change must wait its turn, or the last observer
  // would hear of 'second' before 'first'.
  messages.find().observe({
    changed({ _id, msg }) {
      if (msg === 'first') messages.update(_id, { $set: { msg: 'second' } })
    },
  })
  const heard: string[] = []
  const last = messages.find().observe({
    added: ({ _id }) => heard.push(`+${_id}`),
    changed: (now, before) => heard.push(`${before.msg}>${now.msg}`),
    removed({ _id }) {
      heard.push(`-${_id}`)
      last.stop()
    },
  })
  messages.update('a', { $set: { msg: 'first' } })
  expect(heard).toEqual(['+a', 'undefined>first', 'first>second'])
  messages.remove('a')
  messages.insert({ _id: 'b' })
  // The observer stopped itself when a was removed, so it doesn't hear of b.
  expect(heard.slice(3)).toEqual(['-a'])
  expect(reported.mock.calls).toEqual([[broken]])
})

test('an observer ends with the computation that began it', () => {
  const messages = filled({ _id: 'a' })
  const added = vi.fn()
  const screen = autorun(() => {
    messages.find().observe({ added })
  })
  screen.stop()
  // The single call of `added` was for a, made at once when observing began.
  messages.insert({ _id: 'b' })
  expect(added).toHaveBeenCalledOnce()
})

test('changes are undone, except where a record was changed since', () => {
  const messages = filled({ _id: 'a', msg: 'one' }, { _id: 'b', msg: 'one' }, { _id: 'c' })
  const changes = new Changes()
  changes.run(() => {
    messages.update({}, { $set: { msg: 'two' } }, { multi: true })
    messages.update('a', { $set: { msg: 'three' } })
    messages.remove('c')
    messages.insert({ _id: 'd' })
  })
  // Made outside `run`, so it isn't recorded. It replaces the version of b that the undo expects
  // to find, which is why b keeps 'two' and its alert.
  messages.update('b', { $set: { alert: true } })
  changes.undo()
  expect(messages.find().fetch()).toEqual([
    { _id: 'a', msg: 'one' },
    { _id: 'b', msg: 'two', alert: true },
    { _id: 'c' },
  ])
  // The first call has emptied the list of undo steps, so a second one does nothing.
  changes.undo()
  expect(messages.find().count()).toBe(3)
})

// Undoing a change that isn't the latest hands its earlier version on to the step that followed.
// In the order 0, 1, 2 the record stays at 3 twice, while the last step inherits f: 0 and finally
// writes it.
test('of several changes to one record, none stays once all are undone, in whatever order', () => {
  for (const order of [
    [0, 1, 2],
    [2, 1, 0],
    [1, 0, 2],
  ]) {
    const rooms = filled({ _id: 'a', f: 0 })
    const steps = [1, 2, 3].map((f) => {
      const changes = new Changes()
      changes.run(() => rooms.update('a', { $set: { f } }))
      return changes
    })
    for (const index of order) steps[index].undo()
    expect(rooms.findOne('a')).toEqual({ _id: 'a', f: 0 })
  }
})

// Stored records are frozen in depth, and assigning to a frozen object throws in a module.
test('mutating a fetched record throws instead of going unnoticed', () => {
  const messages = filled({ _id: 'a', u: { name: 'Ann' } })
  expect(() => {
    messages.findOne('a')!.u.name = 'Ben'
  }).toThrow(TypeError)
})

// Each `upsert` here runs while observers are being notified. The copy's writes must not start
// another notification inside that one, or 5000 records would nest as many calls.
test('an observer can copy a large load into another collection, in its order', () => {
  const [source, copy] = [new Collection(), new Collection()]
  const records = Array.from({ length: 5000 }, (_, index) => ({ _id: `r${index}` }))
  source.find().observe({ added: (record) => copy.upsert(record._id, record) })
  source.replaceAll(records)
  expect(copy.find().fetch()).toEqual(records)
})

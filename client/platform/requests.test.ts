/*
 * Checks the three request wrappers by controlling when and how each answer arrives. A
 * hand-operated request records its calls, so a test can answer them out of order or reject them,
 * then let promise callbacks run before it looks at the result. The list tests go through a shared
 * helper that joins such a request to a pager and a reactive query, and they compare the offsets
 * asked for with the rows kept.
 */
import { createRoot } from 'solid-js'
import { afterEach, expect, test, vi } from 'vitest'
import { accounts } from './accounts'
import { flush, ReactiveVar } from './reactivity'
import { latest, oneAtATime, pager } from './requests'

/** A request that the test resolves by hand. */
const slowly = <A extends unknown[], R>() => {
  const calls: { args: A; answer: (value: R) => void; fail: (error: Error) => void }[] = []
  const call = (...args: A) => new Promise<R>((answer, fail) => calls.push({ args, answer, fail }))
  return { calls, call }
}

/** Lets all pending promise callbacks run. */
const settle = () => new Promise((resolve) => setTimeout(resolve))

// `settle` waits on a real `setTimeout`, so fake timers left on would hang later tests.
afterEach(() => vi.useRealTimers())

test('only the newest request resolves', async () => {
  const { calls, call } = slowly<[string], string>()
  const search = latest(call)
  const shown: string[] = []
  // The push comes after the `await`, so a superseded run adds nothing to `shown`.
  const show = async (text: string) => shown.push(await search.run(text))
  show('a')
  show('ab')
  calls[1]!.answer('ab found')
  await settle()
  expect(search.running()).toBe(false)
  calls[0]!.answer('a found')
  show('abc')
  search.drop()
  calls[2]!.answer('abc found')
  await settle()
  expect(shown).toEqual(['ab found'])
  expect(search.running()).toBe(false)
})

test('a text is sent when the typing pauses', async () => {
  vi.useFakeTimers()
  const call = vi.fn(async (text: string) => text)
  const search = latest(call, 500)
  search.run('a')
  await vi.advanceTimersByTimeAsync(499)
  // This starts at 499 ms, one short of the first pause. At 500 ms the first run finds itself
  // outdated and sends nothing; the second sends at 999 ms.
  const found = search.run('ab')
  await vi.advanceTimersByTimeAsync(500)
  expect(await found).toBe('ab')
  expect(call.mock.calls).toEqual([['ab']])
})

test('nothing resolves after its screen has closed or its login has ended', async () => {
  const { calls, call } = slowly<[], string>()
  const answered = vi.fn()
  // The root gives `latest` an owner, so disposing of it runs `drop`.
  const gone = createRoot((dispose) => {
    latest(call).run().then(answered, answered)
    return dispose
  })
  gone()
  calls[0]!.answer('')
  await settle()
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'x' }))
  accounts.start()
  const search = latest(call)
  search.run().then(answered, answered)
  search.run().then(answered, answered)
  accounts.logout()
  calls[1]!.fail(new Error())
  // This is the newest run, so its turn still matches and just the ended login holds its answer
  // back.
  calls[2]!.answer('')
  await settle()
  expect(answered).not.toHaveBeenCalled()
  expect(search.running()).toBe(false)
})

test('a second click does nothing while the first is under way, and a failed one may be repeated', async () => {
  const { calls, call } = slowly<[string], string>()
  const save = oneAtATime(call)
  const first = save.run('a')
  expect([save.running(), await save.run('b'), calls.length]).toEqual([true, undefined, 1])
  calls[0]!.fail(new Error('refused'))
  await expect(first).rejects.toThrow('refused')
  expect(save.running()).toBe(false)
  save.run('c')
  expect(calls[1]!.args).toEqual(['c'])
})

type Row = { _id: string; from?: string }
const page = (...ids: string[]) => ({ rows: ids.map((_id): Row => ({ _id })) })

const listOf = (text: ReactiveVar<string>) => {
  const server = slowly<[number, string], { rows: Row[]; total?: number }>()
  // Creating the pager already requests the first page, so `calls[0]` exists before any `more()`.
  const list = pager(server.call, () => text.get())
  const answer = async (value: { rows: Row[]; total?: number }) => {
    server.calls.at(-1)!.answer(value)
    await settle()
  }
  const ids = () =>
    list.rows
      .find()
      .map(({ _id }) => _id)
      .join('')
  return { ...server, list, answer, ids }
}

test('however fast one scrolls, no row is skipped or repeated, and a bad one costs only itself', async () => {
  const { calls, list, answer, ids } = listOf(new ReactiveVar(''))
  list.more()
  list.more()
  await answer(page('a', 'b', 'c'))
  // A new row arrives as an event, which shifts the server's offsets too.
  list.rows.insert({ _id: 'z' })
  list.more()
  list.more()
  await answer(page('c', 'd', 'e'))
  list.more()
  await answer({ rows: [null as never, ...page('f').rows] })
  list.more()
  await answer(page())
  expect(list.ended()).toBe(true)
  list.more()
  // The offsets count paged rows without `z`: a to c make 3, d and e make 5, f makes 6. The
  // repeated c and the null add nothing, and the empty page ends the list.
  expect(calls.map(({ args }) => args[0])).toEqual([0, 3, 5, 6])
  expect(ids()).toBe('abczdef')
})

test('a new search starts over: the old rows stay until its first page is there, late pages are dropped', async () => {
  const text = new ReactiveVar('old')
  const { calls, list, answer, ids } = listOf(text)
  await answer({ ...page('a', 'b'), total: 3 })
  expect([list.total(), list.ended()]).toEqual([3, false])
  list.more()
  text.set('new')
  // Runs the pager's autorun, which sends the new query as `calls[2]` and makes `calls[1]` stale.
  flush()
  calls[1]!.answer(page('c'))
  await settle()
  expect(ids()).toBe('ab')
  await answer({ ...page('b', 'x'), total: 2 })
  expect(calls.map(({ args }) => args)).toEqual([
    [0, 'old'],
    [2, 'old'],
    [0, 'new'],
  ])
  expect([ids(), list.ended()]).toEqual(['bx', true])
})

test('a page that failed is asked for again', async () => {
  const text = new ReactiveVar('old')
  const { calls, list, answer, ids } = listOf(text)
  await answer(page('a'))
  text.set('new')
  flush()
  calls[1]!.fail(new Error('refused'))
  await settle()
  expect([list.error(), list.loading()]).toEqual([new Error('refused'), false])
  // The failed reload left `first` set, so the retry asks for offset 0 although row a is still
  // held.
  list.more()
  expect(list.error()).toBeUndefined()
  await answer(page('b'))
  expect(calls.map(({ args }) => args[0])).toEqual([0, 0, 0])
  expect(ids()).toBe('b')
})

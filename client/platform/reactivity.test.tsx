/*
 * Runs real Solid computations against the reactive layer and records what they saw in an array or
 * a mock. A write only queues its readers, so each test lets them rerun before it compares: by
 * `flush()` where the timing doesn't matter, by microtasks, timers or events where it does. The
 * expected lists count reruns as well as values, so a needless run fails a test as surely as a
 * missing one.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { catchReportedErrors } from '../../testing/reportedErrors'
import { afterFlush, autorun, computed, flush, ReactiveDict, ReactiveVar, wakeWithFrame } from './reactivity'

test('a write reads back at once and wakes its readers once, after the work', async () => {
  const first = new ReactiveVar('Ann')
  const last = new ReactiveVar('Adams')
  const name = computed(() => `${first.get()} ${last.get()}`)
  const seen: string[] = []
  const watch = autorun(() => seen.push(name()))
  first.set('Ben')
  last.set('Brook')
  // The memo is still stale here, but `computed` runs its function afresh while changes are
  // pending.
  expect(name()).toBe('Ben Brook')
  expect(seen).toEqual(['Ann Adams'])
  await new Promise<void>(afterFlush)
  expect(seen).toEqual(['Ann Adams', 'Ben Brook'])
  watch.stop()
  first.set('Cy')
  flush()
  expect(seen).toHaveLength(2)
})

// The first of three changes starts the 16 ms timer and the other two find it running, so 0 is
// followed by 3, without 1 or 2.
test('changes from outside wake readers once a frame, but at once when the user acts or the page is hidden', async () => {
  const count = new ReactiveVar(0)
  const seen: number[] = []
  autorun(() => seen.push(count.get()))
  const change = async () => {
    wakeWithFrame()
    count.set(count.get() + 1)
    // Each is a task of its own.
    await new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = resolve
      port2.postMessage(undefined)
    })
  }
  // `MessageChannel` stays real, so `change` can end a true task while the frame's timer stands
  // still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let changes = 0; changes < 3; changes++) await change()
  expect(seen).toEqual([0])
  await vi.advanceTimersByTimeAsync(16)
  expect(seen).toEqual([0, 3])

  await change()
  dispatchEvent(new KeyboardEvent('keydown'))
  await Promise.resolve()
  expect(seen).toEqual([0, 3, 4])
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await change()
  expect(seen).toEqual([0, 3, 4, 5])
})

test('a computation that starts reading after a write does not run again for it', () => {
  const source = new ReactiveVar('old')
  autorun(() => source.get())
  // This write drops the old set of readers. The second autorun joins a new set, which the flush
  // doesn't wake.
  source.set('new')
  const run = vi.fn()
  autorun(() => run(source.get()))
  flush()
  source.set('newer')
  flush()
  expect(run.mock.calls).toEqual([['new'], ['newer']])
})

test('a computation stops itself from inside for good, whatever it reads afterwards', () => {
  const source = new ReactiveVar(0)
  const other = new ReactiveVar(0)
  const run = vi.fn()
  autorun((computation) => {
    run()
    if (source.get() === 1) computation.stop()
    // Read after the stop, this still subscribes the computation, so `other.set(1)` triggers it
    // once more and the `stopped` flag has to end that run.
    other.get()
  })
  source.set(1)
  flush()
  other.set(1)
  flush()
  source.set(2)
  flush()
  expect(run).toHaveBeenCalledTimes(2)
})

test('an inner computation ends when the outer one runs again', () => {
  const outer = new ReactiveVar(0)
  const inner = new ReactiveVar(0)
  const run = vi.fn()
  autorun(() => {
    const round = outer.get()
    // Were the first inner computation still alive, the last write would also record [0, 5].
    autorun(() => run(round, inner.get()))
  })
  outer.set(1)
  flush()
  run.mockClear()
  inner.set(5)
  flush()
  expect(run.mock.calls).toEqual([[1, 5]])
})

test('setting the same object reruns its readers; setting an equal primitive does not', () => {
  const state = new ReactiveDict<{ rooms: string[]; unread: number }>()
  const rooms = ['general']
  state.set('rooms', rooms)
  const count = computed(() => state.get('rooms'))
  const run = vi.fn()
  autorun(() => run(count()?.length))
  // The array is changed in place and stays identical, so its readers rerun only because `same`
  // never holds for objects.
  rooms.push('random')
  state.set('rooms', rooms)
  flush()
  expect(run.mock.calls).toEqual([[1], [2]])
  state.set('unread', 1)
  autorun(() => run(state.get('unread')))
  run.mockClear()
  state.set('unread', 1)
  flush()
  expect(run).not.toHaveBeenCalled()
})

test('a computation that fails leaves the others running', () => {
  const source = new ReactiveVar(0)
  const reported = catchReportedErrors()
  const run = vi.fn()
  autorun(() => {
    source.get()
    throw new Error('broken')
  })
  autorun(() => run(source.get()))
  source.set(1)
  flush()
  expect(run).toHaveBeenLastCalledWith(1)
  // One report comes from the first run, one from the rerun.
  expect(reported).toHaveBeenCalledTimes(2)
})

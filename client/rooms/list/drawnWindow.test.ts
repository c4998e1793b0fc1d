/*
 * Checks which messages a drawn window holds by the ids at its two ends, without rendering rows.
 * Ids count up from 0, so the expected numbers are also positions in the list. Each test moves the
 * window or replaces the list behind it, and `ends` flushes before it reads the result.
 */
import { createRoot } from 'solid-js'
import { expect, onTestFinished, test } from 'vitest'
import type { MessageRecord } from '../../foundation/data/records'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { createDrawnWindow } from './drawnWindow'

const make = (length: number, timeOf = (n: number) => n) =>
  Array.from({ length }, (_, n) => ({ _id: String(n), ts: new Date(timeOf(n)) }) as MessageRecord)

const start = (messages: MessageRecord[]) => {
  const all = new ReactiveVar(messages)
  const part = createRoot((dispose) => {
    onTestFinished(dispose)
    return createDrawnWindow(() => all.get())
  })
  const ends = () => {
    flush()
    return [part.drawn()[0], part.drawn().at(-1)!].map(({ _id }) => Number(_id))
  }
  return { all, part, ends }
}

test.each([
  ['each has its own time', undefined],
  ['hundreds share a moment', (n: number) => Math.floor(n / 300)],
])('the window passes over all messages and back in small overlapping steps: %s', (_case, timeOf) => {
  const { part, ends } = start(make(2000, timeOf))
  part.pin()
  for (const [canMove, move, side, goal] of [
    [part.hasEarlier, part.earlier, 0, 0],
    [part.hasLater, part.later, 1, 1999],
  ] as const) {
    // From 1950 it takes 39 steps of 50 to reach 0, so this limit only stops a window that no
    // longer gets anywhere.
    for (let steps = 0; steps < 50 && canMove(); steps++) {
      const before = ends()
      move()
      expect(Math.abs(ends()[side] - before[side])).toBeLessThanOrEqual(50)
      expect(part.drawn().length).toBeLessThanOrEqual(250)
    }
    expect(ends()[side]).toBe(goal)
  }
})

test('new messages move a following window, and leave the start of a pinned one where it is', () => {
  const { all, part, ends } = start(make(100))
  all.set(make(1000))
  expect(ends()).toEqual([950, 999])
  // Pinned at the list's end, the window gets its full capacity as size instead of the 50 rows it
  // shows, which leaves room below.
  part.pin()
  all.set(make(2000))
  expect(ends()[0]).toBe(950)
  expect(part.hasLater()).toBe(true)
  part.follow()
  expect(ends()).toEqual([1950, 1999])
})

test('of long messages only a few are drawn at once: at the end, around a jump, and from there on', () => {
  const messages = make(100).map((message) => ({ ...message, msg: 'a'.repeat(30_000) }))
  const { part, ends } = start(messages)
  // Three records of some 30,000 letters stay under the limit of 100,000 and a fourth would pass
  // it, so a step is 3 rows.
  expect(ends()).toEqual([97, 99])
  part.earlier()
  expect(ends()).toEqual([94, 99])
  part.pin()
  part.follow()
  // The window still reached the end, so it keeps its six rows.
  expect(ends()).toEqual([94, 99])
  part.narrowTo(messages[50])
  expect(ends()).toEqual([47, 52])
  part.later()
  expect(ends()).toEqual([47, 55])
  part.earlier()
  expect(ends()).toEqual([44, 55])
  part.follow()
  expect(ends()).toEqual([97, 99])
})

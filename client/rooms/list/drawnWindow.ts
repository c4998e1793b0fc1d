import { createMemo } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { ReactiveVar } from '../../platform/reactivity'
import { indexOf } from '../history/byTime'

/** How many rows the window gains at a time. */
const step = 50
/** Fewer, if their records are longer than this together. Such rows soon fill the view, and take long to draw. */
const maxLetters = 100_000

const minRowHeight = 20

/** Three screens of the shortest rows plus one step, so that a step never drops a row near the viewport. */
const capacity = () => Math.max(3 * step, Math.ceil((3 * innerHeight) / minRowHeight)) + step

const lengths = new WeakMap<MessageRecord, number>()
const lengthOf = (message: MessageRecord) => {
  const known = lengths.get(message)
  if (known !== undefined) return known
  const length = JSON.stringify(message).length
  lengths.set(message, length)
  return length
}

/** How many of the nearest rows the window gains. */
const stepInto = (nearest: MessageRecord[]) => {
  let letters = 0
  const fitting = nearest.findIndex((message) => (letters += lengthOf(message)) > maxLetters)
  return fitting < 0 ? step : Math.max(fitting, 1)
}

/** The rendered window of a long list. `all` is sorted by time. Without `first`, the window follows the list's end. */
export const createDrawnWindow = (all: () => MessageRecord[], first?: MessageRecord) => {
  /** Without a size, the window is one step long. */
  const place = new ReactiveVar<{ first?: MessageRecord; size?: number }>({ first })

  const stepBefore = (index: number) =>
    stepInto(
      all()
        .slice(Math.max(0, index - step), index)
        .toReversed(),
    )
  const stepAfter = (index: number) => stepInto(all().slice(index, index + step))

  /** How many rows the window has at least, unless it is in the middle of the list. */
  const lastStep = createMemo(() => stepBefore(all().length))

  const bounds = () => {
    const { first, size } = place.get()
    const { length } = all()
    // Deletions may leave too few messages after `first`.
    const wanted = first ? Math.min(indexOf(all(), first), length - lastStep()) : length - (size ?? lastStep())
    const start = Math.max(0, wanted)
    return { start, end: Math.min(length, start + (size ?? stepAfter(start))) }
  }

  const drawn = createMemo(() => {
    const { start, end } = bounds()
    return all().slice(start, end)
  })

  /** At the list's end there is room for new messages. */
  const pinTo = (from: number, end: number) => {
    const start = Math.max(0, from)
    place.set({ first: all()[start], size: end < all().length ? end - start : capacity() })
  }

  return {
    drawn,
    hasEarlier: () => bounds().start > 0,
    hasLater: () => bounds().end < all().length,

    earlier() {
      const { start, end } = bounds()
      const next = start - stepBefore(start)
      if (place.get().first) pinTo(next, Math.min(end, next + capacity()))
      else place.set({ size: Math.min(capacity(), end - next) })
    },

    later() {
      const { start, end } = bounds()
      const next = end + stepAfter(end)
      pinTo(Math.max(start, next - capacity()), next)
    },

    /** Keeps the first drawn message, while new ones are added below. */
    pin() {
      if (!place.get().first) pinTo(bounds().start, all().length)
    },

    /** Keeps the last message drawn, while old ones are dropped above. */
    follow() {
      if (!place.get().first) return
      const { start, end } = bounds()
      place.set(end < all().length ? {} : { size: Math.max(lastStep(), end - start) })
    },

    /** Draws only the surroundings of a message, or else the end. */
    narrowTo(message?: MessageRecord) {
      if (!message) return place.set({})
      const index = indexOf(all(), message)
      pinTo(index - Math.min(step / 2, stepBefore(index)), index + stepAfter(index))
    },
  }
}

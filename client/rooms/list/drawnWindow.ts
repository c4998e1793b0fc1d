import { createMemo } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { ReactiveVar } from '../../platform/reactivity'
import { indexOf } from '../history/byTime'

/** How many rows the window gains at a time. */
const step = 50
const minRowHeight = 20

/** Three screens of the shortest rows plus one step, so that a step never drops a row near the viewport. */
const capacity = () => Math.max(3 * step, Math.ceil((3 * innerHeight) / minRowHeight)) + step

/** The rendered window of a long list. `all` is sorted by time. Without `first`, the window follows the list's end. */
export const createDrawnWindow = (all: () => MessageRecord[], first?: MessageRecord) => {
  const place = new ReactiveVar<{ first?: MessageRecord; size: number }>({ first, size: step })

  const bounds = () => {
    const { first, size } = place.get()
    const { length } = all()
    // Deletions may leave too few messages after `first`.
    const start = Math.max(0, first ? Math.min(indexOf(all(), first), length - step) : length - size)
    return { start, end: Math.min(length, start + size) }
  }

  const drawn = createMemo(() => {
    const { start, end } = bounds()
    return all().slice(start, end)
  })

  const startAt = (index: number, size: number) => place.set({ first: all()[Math.max(0, index)], size })

  return {
    drawn,
    hasEarlier: () => bounds().start > 0,
    hasLater: () => bounds().end < all().length,

    earlier() {
      const { start, end } = bounds()
      const size = Math.min(capacity(), end - start + step)
      if (place.get().first) startAt(start - step, capacity())
      else place.set({ size })
    },

    later() {
      const { start, end } = bounds()
      startAt(Math.max(start, end + step - capacity()), capacity())
    },

    /** Keeps the first drawn message, while new ones are added below. */
    pin() {
      if (!place.get().first) startAt(bounds().start, capacity())
    },

    /** Keeps the last message drawn, while old ones are dropped above. */
    follow() {
      if (!place.get().first) return
      const { start, end } = bounds()
      place.set({ size: end < all().length ? step : Math.max(step, end - start) })
    },

    /** Draws only the surroundings of a message, or else the end. */
    narrowTo(message?: MessageRecord) {
      if (message) startAt(indexOf(all(), message) - step / 2, 2 * step)
      else place.set({ size: step })
    },
  }
}

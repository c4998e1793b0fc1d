import { createMemo, onCleanup } from 'solid-js'
import { autorun, ReactiveVar } from '../platform/reactivity'
import type { Collection } from '../platform/store/collection'
import { menu } from '../shell/drawer/menu'

/**
 * A click should open the room that it was aimed at, so the rows don't always move at once. They are
 *
 * - `free` to move while nobody seems to choose one,
 * - `changing` for a moment after the first has moved, or after a click, so that all that belongs to it comes along,
 * - `held` in their places after that: nothing tells of a finger before it comes down, so whoever has just seen them gets
 *   the time to choose one,
 * - `aimed` at while a mouse may be on its way to one, and held likewise.
 *
 * Each phase but the first one ends with its timer.
 */
let phase: 'free' | 'changing' | 'held' | 'aimed' = 'free'
let timer: ReturnType<typeof setTimeout> | undefined
const areHeld = new ReactiveVar(false)

const enter = (next: typeof phase, pause?: number, end?: () => void) => {
  clearTimeout(timer)
  timer = end && setTimeout(end, pause)
  phase = next
  areHeld.set(next === 'held' || next === 'aimed')
}
const free = () => enter('free')
const hold = () => enter('held', 5000, free)
const aim = () => enter('aimed', 5000, free)
const change = () => enter('changing', 300, hold)

/** To be called when a row that can be clicked has changed its place. */
export const noteMove = () => {
  if (phase === 'free') change()
}

export const watchAim = (list: HTMLElement) => {
  const watching = new AbortController()
  const { signal } = watching

  const onMove = ({ movementX, movementY }: MouseEvent) => {
    // Browsers also report a list that moves under the pointer.
    if (!movementX && !movementY) return
    // Whoever moves on and on aims at nothing, so this doesn't prolong the phase.
    if (phase === 'free' || phase === 'held') aim()
  }
  const onClick = ({ target }: MouseEvent) => {
    if (list.contains(target as Node)) change()
    // What is chosen elsewhere, such as another order, shows at once, and so does its refusal. Whoever only reads and
    // writes chooses nothing, and may be about to go on to the next room.
    else if (!(target as Element).closest('.messages-box, .pn-message-box')) enter('changing', 1000, free)
  }

  autorun(() => menu.isOver() && change())
  list.addEventListener('mousemove', onMove, { signal })
  list.addEventListener('mouseleave', free, { signal })
  list.addEventListener('touchmove', hold, { signal, passive: true })
  addEventListener('click', onClick, { signal, capture: true })
  onCleanup(() => {
    watching.abort()
    free()
  })
}

/** The rows as they are drawn: while they are held, in the order that they had before. */
export const steady = <T extends { _id: string }>(rows: () => T[], collection: Collection<T>) =>
  createMemo<T[]>((drawn) => {
    const now = rows()
    if (!drawn) return now
    if (areHeld.get()) {
      const known = new Map(now.map((row) => [row._id, row]))
      return drawn.map((row) => known.get(row._id) ?? collection.findOne(row._id) ?? row)
    }
    // This moves the sections below.
    if (drawn.length !== now.length) noteMove()
    return now
  })

import { createMemo, onCleanup } from 'solid-js'
import { autorun, ReactiveVar } from '../platform/reactivity'
import type { Collection } from '../platform/store/collection'
import { menu } from '../shell/drawer/menu'

/** Whether the rows keep their places, so that a click opens the room it was aimed at. */
const areHeld = new ReactiveVar(false)
let timer: ReturnType<typeof setTimeout> | undefined

const set = (held: boolean, next?: () => void, pause?: number) => {
  clearTimeout(timer)
  timer = next && setTimeout(next, pause)
  areHeld.set(held)
}
const free = () => set(false)
/** Nothing tells of a finger before it comes down, so whoever has seen the rows gets the time to choose one. */
const hold = () => set(true, free, 5000)
/** Shows what has waited, with what comes along with it. */
const renew = () => set(false, hold, 300)

export const watchAim = (list: HTMLElement) => {
  const watching = new AbortController()
  const { signal } = watching
  let aiming: typeof timer

  const onMove = ({ movementX, movementY }: MouseEvent) => {
    // Browsers also report a list that moves under the pointer.
    if (!movementX && !movementY) return
    // The pause after a click elsewhere, or a change, goes first. Whoever moves on and on aims at nothing.
    if (timer && (timer === aiming || !areHeld.get())) return
    hold()
    aiming = timer
  }
  const onClick = ({ target }: MouseEvent) => {
    if (list.contains(target as Node)) renew()
    // What is chosen elsewhere, such as another order, shows at once, and so does its refusal. Whoever only reads and
    // writes chooses nothing, and may be about to go on to the next room.
    else if (!(target as Element).closest('.messages-box, .pn-message-box')) set(false, free, 1000)
  }

  autorun(() => menu.isOver() && renew())
  list.addEventListener('mousemove', onMove, { signal })
  list.addEventListener('mouseleave', free, { signal })
  list.addEventListener('touchmove', hold, { signal, passive: true })
  addEventListener('click', onClick, { signal, capture: true })
  onCleanup(() => {
    watching.abort()
    free()
  })
}

/** The rows as they are drawn. Once any have changed places, all keep theirs for a while. */
export const steady = <T extends { _id: string }>(rows: () => T[], collection: Collection<T>) =>
  createMemo<T[]>((drawn) => {
    const now = rows()
    if (!drawn) return now
    if (areHeld.get()) {
      const known = new Map(now.map((row) => [row._id, row]))
      return drawn.map((row) => known.get(row._id) ?? collection.findOne(row._id) ?? row)
    }
    const haveMoved = drawn.length !== now.length || drawn.some(({ _id }, place) => _id !== now[place]._id)
    if (haveMoved && !timer) renew()
    return now
  })

import { createMemo, onCleanup } from 'solid-js'
import { autorun, ReactiveVar } from '../platform/reactivity'
import type { Collection } from '../platform/store/collection'
import { menu } from '../shell/drawer/menu'

/** How long after a movement of the pointer a click may follow, in ms. */
const aiming = 2000
/** Before a finger comes down nothing tells of it. So it is expected from when the drawer opens, or is scrolled, on. */
const searching = 5000
/** By touch, the click comes only after the release. */
const clicking = 300

/** Whether somebody may be about to click on a row. */
const isAimedAt = new ReactiveVar(false)

/** Follows the pointer over the list. It often rests there, so only a movement or a pressed button counts. */
export const watchAim = (list: HTMLElement) => {
  const watching = new AbortController()
  const { signal } = watching
  let timer: ReturnType<typeof setTimeout> | undefined
  let expectedUntil = 0

  const end = () => {
    clearTimeout(timer)
    isAimedAt.set(false)
  }
  const endAfter = (pause: number) => {
    clearTimeout(timer)
    timer = setTimeout(end, pause)
  }
  const expectClick = (time: number) => {
    expectedUntil = performance.now() + time
    isAimedAt.set(true)
    endAfter(time)
  }

  const onMove = ({ target, pointerType, buttons, movementX, movementY }: PointerEvent) => {
    if (pointerType === 'touch' || buttons > 0 || !(target as Element).closest('.sidebar-item')) return
    // Browsers also report a list that moves under the pointer.
    if (!movementX && !movementY) return
    expectClick(aiming)
  }
  const onPress = ({ target }: PointerEvent) => {
    clearTimeout(timer)
    // What is chosen elsewhere, such as another order, shows at once.
    isAimedAt.set(list.contains(target as Node))
  }
  const onRelease = () => isAimedAt.get() && endAfter(Math.max(clicking, expectedUntil - performance.now()))

  autorun(() => (menu.isOver() ? expectClick(searching) : end()))
  list.addEventListener('pointermove', onMove, { signal })
  list.addEventListener('touchmove', () => expectClick(searching), { signal, passive: true })
  for (const type of ['pointerup', 'pointercancel'] as const) addEventListener(type, onRelease, { signal })
  addEventListener('pointerdown', onPress, { signal, capture: true })
  onCleanup(() => {
    watching.abort()
    end()
  })
}

/**
 * The rows as they are drawn. While somebody aims at one, all keep their places, also those that now belong elsewhere:
 * otherwise the click would open another room.
 */
export const steady = <T extends { _id: string }>(rows: () => T[], collection: Collection<T>) =>
  createMemo<T[]>((drawn) => {
    const now = rows()
    if (!drawn || !isAimedAt.get()) return now
    const known = new Map(now.map((row) => [row._id, row]))
    return drawn.map((row) => known.get(row._id) ?? collection.findOne(row._id) ?? row)
  })

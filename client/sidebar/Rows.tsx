import { keyArray } from '@solid-primitives/keyed'
import { children, createEffect, createMemo, createRenderEffect, createSignal, type JSX } from 'solid-js'
import { inView, reportUnread } from './roomsInView'
import { noteMove } from './steadyRows'

interface Properties<Row> {
  each: Row[]
  /** The unread rows, in list order. They are reported when out of view. */
  unread: Row[]
  class: string
  label: string
  /** Draws one row, as a single element. */
  children: (row: () => Row) => JSX.Element
}

/** How many extra rows are rendered beyond each end of the viewport. */
const spare = 10

/** The indexes from `from` up to but excluding `to`, clamped to a list of `count` rows. */
const places = (from: number, to: number, count: number) => {
  const first = Math.max(from, 0)
  return Array.from({ length: Math.max(Math.min(to, count) - first, 0) }, (_, index) => first + index)
}

const sameItems = <Item,>(a: Item[], b: Item[]) => a.length === b.length && a.every((item, index) => item === b[index])

/**
 * A virtual list whose rows are all `--item-height` tall. It renders the rows near the viewport, plus the focused row
 * and its neighbours for keyboard navigation.
 */
export const Rows = <Row extends { _id: string }>(props: Properties<Row>) => {
  const [list, setList] = createSignal<HTMLElement>()
  const [focused, setFocused] = createSignal<HTMLElement>()

  const count = createMemo(() => props.each.length)
  const top = createMemo(() => {
    inView.get()
    return list()?.offsetTop ?? 0
  })
  const height = createMemo(() => {
    inView.get()
    return list() ? Number.parseFloat(getComputedStyle(list()!).getPropertyValue('--item-height')) : 0
  })

  const drawn = createMemo(
    () => {
      if (!height()) return []
      const { from, to } = inView.get()
      const at = (edge: number) => Math.floor((edge - top()) / height())
      const near = places(at(from) - spare, at(to) + 1 + spare, count())
      const id = focused()?.closest<HTMLElement>('[data-id]')?.dataset.id
      const held = id ? props.each.findIndex(({ _id }) => _id === id) : -1
      if (held < 0) return near
      return [...new Set([...places(held - 1, held + 2, count()), ...near])].sort((a, b) => a - b)
    },
    undefined,
    { equals: sameItems },
  )

  reportUnread(
    createMemo(() => {
      const [first] = props.unread
      return (
        first && {
          from: top() + (props.each.indexOf(first) + 1) * height(),
          to: top() + props.each.lastIndexOf(props.unread.at(-1)!) * height(),
        }
      )
    }),
  )

  // Moving a row in the DOM drops its focus.
  createEffect(() => {
    drawn()
    if (props.each && document.activeElement === document.body) focused()?.focus({ preventScroll: true })
  })

  const put = (row: () => JSX.Element, at: () => number) => {
    const element = children(row)
    createRenderEffect((before: number | undefined) => {
      const item = element() as HTMLElement
      const place = at()
      // Not a custom property: everything in the row would inherit that, and be styled anew with each move.
      item.style.insetBlockStart = `calc(${place} * var(--item-height))`
      item.ariaPosInSet = String(place + 1)
      item.ariaSetSize = String(count())
      if (before !== undefined && before !== place) noteMove()
      return place
    }, undefined)
    return element as unknown as JSX.Element
  }

  /** The list is left alone when only the contents of its rows change. */
  const rows = createMemo(
    keyArray(
      // The list may be shorter by now than when they were counted.
      () => drawn().flatMap((at) => props.each[at] ?? []),
      ({ _id }) => _id,
      (row, index) =>
        put(
          () => props.children(row),
          () => drawn()[index()],
        ),
    ),
    undefined,
    { equals: sameItems },
  )

  return (
    <ul
      ref={setList}
      class={`rooms-list__rows ${props.class}`}
      style={{ '--count': count() }}
      aria-label={props.label}
      onFocusIn={({ target }) => setFocused(target as HTMLElement)}
      onFocusOut={({ currentTarget }) =>
        // Deferred: a row that is being moved has regained the focus by then.
        setTimeout(() => currentTarget.contains(document.activeElement) || setFocused(undefined))
      }
    >
      {rows()}
    </ul>
  )
}

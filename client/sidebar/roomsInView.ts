import { onCleanup } from 'solid-js'
import { nonreactive, ReactiveVar } from '../platform/reactivity'

/** Places in the room list, in px from its top. */
interface Span {
  from: number
  to: number
}

const inView = new ReactiveVar<Span>({ from: 0, to: 0 })
const sections = new ReactiveVar<(() => Span | undefined)[]>([])

/**
 * A section of the list tells where its unread rows are: the lower edge of the first, the upper edge of the last. It
 * knows that from its data, however many rows there are and however few of them are drawn.
 */
export const tellUnread = (span: () => Span | undefined) => {
  sections.set([...nonreactive(() => sections.get()), span])
  onCleanup(() => sections.set(nonreactive(() => sections.get()).filter((other) => other !== span)))
}

const unread = () =>
  sections
    .get()
    .map((span) => span())
    .filter((span) => span !== undefined)

export const unreadAbove = () => unread().some(({ from }) => from < inView.get().from)
export const unreadBelow = () => unread().some(({ to }) => to > inView.get().to)

/** Follows what the list shows as it scrolls and as its room changes. */
export const watchView = (list: HTMLElement) => {
  const look = () => inView.set({ from: list.scrollTop, to: list.scrollTop + list.clientHeight })
  const observer = new ResizeObserver(look)
  observer.observe(list)
  list.addEventListener('scroll', look, { passive: true })
  onCleanup(() => observer.disconnect())
}

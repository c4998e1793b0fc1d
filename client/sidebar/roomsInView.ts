import { onCleanup } from 'solid-js'
import { nonreactive, ReactiveVar } from '../platform/reactivity'
import { whenDrawn } from '../platform/templates'
import { debounce } from '../platform/timing'

/** Places in the room list, in px from its top. */
interface Span {
  from: number
  to: number
}

let list: HTMLElement | undefined

/** What the list shows. It wakes its readers also when something in the list has moved. */
export const inView = new ReactiveVar<Span>({ from: 0, to: 0 })

export const look = () => {
  if (list) inView.set({ from: list.scrollTop, to: list.scrollTop + list.clientHeight })
}

const sizes = new ResizeObserver(look)

/** Whether nobody is scrolling. */
export const isStill = new ReactiveVar(true)
const rest = debounce(() => isStill.set(true), 100)

const scrolled = () => {
  isStill.set(false)
  rest()
  look()
}

/** Notices when a part of the list becomes larger or smaller, and so moves those below it. */
export const watchSize = (part: Element) => {
  sizes.observe(part)
  onCleanup(() => sizes.unobserve(part))
}

/** Follows what the list shows as it scrolls and as its room changes. */
export const watchView = (element: HTMLElement) => {
  list = element
  watchSize(element)
  element.addEventListener('scroll', scrolled, { passive: true })
  whenDrawn(look)
}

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

import { onCleanup } from 'solid-js'
import { nonreactive, ReactiveVar } from '../platform/reactivity'
import { whenDrawn } from '../platform/templates'
import { debounce } from '../platform/timing'

/** A range of the room list, in px from its top. */
interface Span {
  from: number
  to: number
}

let list: HTMLElement | undefined

/** The visible range. Also invalidated when something in the list moves. */
export const inView = new ReactiveVar<Span>({ from: 0, to: 0 })

export const look = () => {
  if (list) inView.set({ from: list.scrollTop, to: list.scrollTop + list.clientHeight })
}

const sizes = new ResizeObserver(look)

/** Whether the list is not being scrolled. */
export const isStill = new ReactiveVar(true)
const rest = debounce(() => isStill.set(true), 100)

const scrolled = () => {
  isStill.set(false)
  rest()
  look()
}

/** Watches a part of the list for size changes, which move the parts below it. */
export const watchSize = (part: Element) => {
  sizes.observe(part)
  onCleanup(() => sizes.unobserve(part))
}

/** Tracks the visible range as the list scrolls or resizes. */
export const watchView = (element: HTMLElement) => {
  list = element
  watchSize(element)
  element.addEventListener('scroll', scrolled, { passive: true })
  whenDrawn(look)
}

const sections = new ReactiveVar<(() => Span | undefined)[]>([])

/**
 * Lets a section report where its unread rows are: the bottom edge of the first and the top edge of the last. These
 * come from its data, since most rows are not rendered.
 */
export const reportUnread = (span: () => Span | undefined) => {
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

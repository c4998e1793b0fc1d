import { afterFlush } from '../platform/reactivity'
import { look } from './roomsInView'

const linksIn = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('.sidebar-item__link')]

/** Scrolls by `distance` px and moves the focus by the same distance. */
const jump = (list: HTMLElement, from: HTMLElement, distance: number) => {
  const placeOf = (link: HTMLElement) => link.getBoundingClientRect().top + list.scrollTop
  const wanted = placeOf(from) + distance
  const miss = (link: HTMLElement) => Math.abs(placeOf(link) - wanted)
  list.scrollTop += distance
  // The rows there are not drawn yet.
  look()
  afterFlush(() =>
    linksIn(list)
      .sort((a, b) => miss(a) - miss(b))[0]
      ?.focus(),
  )
}

/** The whole list is one tab stop: the open room, or else the first visible one. The arrow keys move between rooms. */
export const followKeys = (list: HTMLElement) => {
  list.tabIndex = 0
  list.addEventListener('focusin', ({ target }) => {
    list.tabIndex = -1
    if (target !== list) return
    const { top } = list.getBoundingClientRect()
    const open = list.querySelector<HTMLElement>('.sidebar-item--active .sidebar-item__link')
    const first = linksIn(list).find((link) => link.getBoundingClientRect().top >= top)
    ;(open ?? first)?.focus()
  })
  list.addEventListener('focusout', () => {
    list.tabIndex = 0
  })
  list.addEventListener('keydown', (event) => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    const { clientHeight: page, scrollHeight: all } = list
    const distance = { PageUp: -page, PageDown: page, Home: -all, End: all }[event.key]
    const links = linksIn(list)
    const at = links.indexOf(event.target as HTMLElement)
    if (!(step || distance) || at < 0) return
    event.preventDefault()
    if (step) links[at + step]?.focus()
    else jump(list, links[at], distance!)
  })
}

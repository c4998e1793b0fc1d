const linksIn = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('.sidebar-item__link')]

/**
 * Thousands of rooms are one stop for the Tab key, which leads to the room that is open or the first in view. From
 * there the arrows lead to the others.
 */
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
    const links = linksIn(list)
    const at = links.indexOf(event.target as HTMLElement)
    if (!step || at < 0) return
    event.preventDefault()
    links[at + step]?.focus()
  })
}

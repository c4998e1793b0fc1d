import { computed, nonreactive, ReactiveVar, session } from '../../platform/reactivity'

const narrowPage = matchMedia('(width <= 780px)')
const isNarrow = new ReactiveVar(narrowPage.matches)

narrowPage.addEventListener('change', ({ matches }) => {
  isNarrow.set(matches)
  menu.close()
})

const isOpen = () => session.get('isMenuOpen') === true

/** The sidebar: a column of the page, or a drawer over it on narrow screens. */
export const menu = {
  isOpen,
  open: () => session.set('isMenuOpen', true),
  close: () => session.set('isMenuOpen', false),
  toggle: () => session.set('isMenuOpen', !nonreactive(isOpen)),

  isDrawer: () => isNarrow.get(),
  /** Whether it is open as a drawer, blocking the page under it. */
  isOver: computed(() => isNarrow.get() && isOpen()),
}

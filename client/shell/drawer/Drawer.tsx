import { createEffect, createSignal, type JSX, onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
import './drawer.css'
import { borrowFocus } from '../overlays/focus'
import { menu } from './menu'

/** The visible fraction at which a drag opens the drawer, and the one above which it stays open. */
const opensAt = 0.24
const staysAt = 0.76
/** How far a finger goes, in px, before its direction counts. */
const slack = 5

/** Whether the browser handles a horizontal swipe on this element itself. */
const slides = (element: Element | null): boolean => {
  if (!element || element.matches('input[type=range]')) return element !== null
  const scrolls = element.scrollWidth > element.clientWidth && /auto|scroll/.test(getComputedStyle(element).overflowX)
  return scrolls || slides(element.parentElement)
}

/**
 * Calls `drag` with the fraction of the drawer that a swipe has pulled in, and with no argument when the touch ends.
 * Vertical swipes are left to scroll the page.
 */
const followFinger = (drawer: HTMLElement, drag: (share?: number) => void) => {
  let start: Touch | undefined
  let share: number | undefined

  const stop = () => {
    start = undefined
    share = undefined
    drag()
  }

  const touched = ({ touches, target }: TouchEvent) => {
    stop()
    const here = (target as Element).closest('.main-content, .sidebar-wrap')
    if (here && touches.length === 1) start = touches[0]
  }

  const moved = (event: TouchEvent) => {
    if (!start) return
    const [{ clientX, clientY }] = event.touches
    const across = (clientX - start.clientX) * (document.dir === 'rtl' ? -1 : 1)
    const along = Math.abs(clientY - start.clientY)
    if (share === undefined) {
      if (Math.max(Math.abs(across), along) <= slack) return
      if (along >= Math.abs(across) || slides(start.target as Element)) return stop()
    }
    // A touch during momentum scrolling can't be cancelled, and needn't be.
    if (event.cancelable) event.preventDefault()
    share = Math.min(Math.max(across / drawer.offsetWidth + (menu.isOpen() ? 1 : 0), 0), 1)
    drag(share)
  }

  const lifted = () => {
    if (share !== undefined) {
      if (share >= (menu.isOpen() ? staysAt : opensAt)) menu.open()
      else menu.close()
    }
    stop()
  }

  const following = new AbortController()
  const { signal } = following
  const { body } = document
  body.addEventListener('touchstart', touched, { signal, passive: true })
  body.addEventListener('touchmove', moved, { signal, passive: false })
  body.addEventListener('touchend', lifted, { signal })
  body.addEventListener('touchcancel', stop, { signal })
  onCleanup(() => {
    following.abort()
    stop()
  })
}

/** The sidebar's container: a column of the page, or a drawer over it on narrow screens. */
export const Drawer = (props: { class?: string; label: string; children: JSX.Element }) => {
  let drawer!: HTMLElement
  const [dragged, drag] = createSignal<number>()
  const shown = () => dragged() ?? (menu.isOver() ? 1 : 0)
  onCleanup(menu.close)
  // Else the page would change behind it, unseen.
  onCleanup(router.onBackOrForward(menu.close))

  createEffect(() => {
    if (menu.isDrawer()) followFinger(drawer, drag)
  })
  createEffect(() => {
    if (!menu.isOver()) return
    borrowFocus(
      () => drawer,
      () => drawer.focus(),
    )
  })

  return (
    <>
      <nav
        ref={drawer}
        class="sidebar"
        classList={{
          [props.class ?? '']: true,
          'sidebar--away': shown() === 0,
          'sidebar--dragged': dragged() !== undefined,
        }}
        style={{ '--shown': shown() }}
        aria-label={props.label}
        tabindex="-1"
        onKeyDown={(event) => {
          if (event.key !== 'Escape' || !menu.isOpen()) return
          event.preventDefault()
          menu.close()
        }}
      >
        {props.children}
      </nav>
      <button
        type="button"
        class="sidebar-wrap"
        style={{ '--shown': shown() }}
        tabindex="-1"
        aria-label={t('Close')}
        onClick={menu.close}
      />
    </>
  )
}

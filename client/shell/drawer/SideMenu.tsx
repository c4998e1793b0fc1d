import { type JSX, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { type Path, router } from '../../platform/router'
import { whenDrawn } from '../../platform/templates'
import { Layout } from '../layoutSwitch'
import { Icon } from '../look/Icon'
import { menu } from './menu'
import { SideNav } from './SideNav'
import './sideMenu.css'

/** The menu of an area, such as the administration, for the panel over the rooms. */
export const SideMenu = (props: { title: string; children: JSX.Element }) => (
  <nav class="side-menu" aria-label={props.title}>
    <header class="sidebar-flex__header">
      <h1 class="sidebar-flex__title">{props.title}</h1>
      <button
        type="button"
        class="side-menu__close"
        data-action="close"
        aria-label={t('Close')}
        // An embedded page has no rooms to go back to.
        onClick={() => (Layout.isEmbedded() ? menu.close() : SideNav.closeFlex())}
      >
        <Icon name="cross" />
      </button>
    </header>
    <div class="side-menu__body">{props.children}</div>
  </nav>
)

/** Scrolls the menu alone: `scrollIntoView` would also pull a phone's closed drawer into the page. */
const reveal = (link: HTMLElement) => {
  const list = link.closest('.side-menu__body')!
  const hidden = link.getBoundingClientRect().bottom - list.getBoundingClientRect().bottom
  // Entries come and go while the user types in the menu's search field, which must stay in view.
  if (hidden > 0 && !list.contains(document.activeElement)) list.scrollTop += hidden + list.clientHeight / 2
}

/** A link in a list of a `SideMenu`. It is marked on its own page and on those below it. */
export const SideMenuItem = (props: { label: string; path: Path; icon?: IconName }) => {
  const isCurrent = () => `${router.path(router.name() ?? '/', router.params())}/`.startsWith(`${props.path}/`)
  let link!: HTMLAnchorElement
  // On a page opened by its address, the entry may be far down a long menu.
  whenDrawn(() => isCurrent() && reveal(link))
  return (
    <li>
      <a
        ref={link}
        class="side-menu__item"
        href={router.path(props.path, {}, { layout: router.query('layout') })}
        aria-current={isCurrent() ? 'page' : undefined}
        onClick={menu.close}
      >
        <Show when={props.icon}>{(icon) => <Icon name={icon()} />}</Show>
        <span class="pn-line">{props.label}</span>
      </a>
    </li>
  )
}

import { type JSX, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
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

/** A link in a list of a `SideMenu`. It is marked on its own page and on those below it. */
export const SideMenuItem = (props: { label: string; path: string; icon?: IconName }) => {
  const isCurrent = () => `${router.path(router.name() ?? '', router.params())}/`.startsWith(`${props.path}/`)
  return (
    <li>
      <a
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

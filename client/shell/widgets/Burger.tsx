/*
 * Draws one button with two roles, chosen by the session's `customer` value: it toggles the menu,
 * or goes to the `customer` route. Both the setup's functions and the view ask `isCustomer`, so
 * icon, label, state and action switch together.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { unreadMark } from '../document/unread'
import { menu } from '../drawer/menu'
import { Layout } from '../layoutSwitch'
import { Icon } from '../look/Icon'

/** Opens the sidebar on narrow screens, or leads back to the customer application. */
export const Burger = template('burger', {
  setup: () => {
    /** The customer application has a page in place of the sidebar. */
    const isCustomer = () => session.equals('customer', 'customer')
    return {
      isCustomer,
      // When empty, the mark is not drawn, and `filter(Boolean)` keeps it out of the label.
      unread: () => (Layout.isEmbedded() ? '' : unreadMark(99, session.get('shownRoom'))),
      // For a customer this is true whatever the menu's state, so the button keeps its
      // `menu-opened` class; `aria-expanded` is left out then, as nothing expands.
      opened: () => menu.isOpen() || isCustomer(),
      toggle: () => (isCustomer() ? router.go('customer') : menu.toggle()),
    }
  },
  view: ({ isCustomer, unread, opened, toggle }) => (
    <button
      type="button"
      class="pn-old burger"
      classList={{ 'menu-opened': opened(), 'burger--always': isCustomer() }}
      aria-label={[t(isCustomer() ? 'Back' : 'Menu'), unread()].filter(Boolean).join(' ')}
      aria-expanded={isCustomer() ? undefined : opened()}
      onClick={toggle}
    >
      <Show when={!isCustomer()} fallback={<Icon name="back" />}>
        <span class="burger__line" />
        <span class="burger__line" />
        <span class="burger__line" />
      </Show>
      <Show when={unread()}>
        {(mark) => (
          <span class="unread-burger-alert" translate="no">
            {mark()}
          </span>
        )}
      </Show>
    </button>
  ),
})

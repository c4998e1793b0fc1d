import { Show } from 'solid-js'
import { ChatSubscription } from '../../foundation/collections'
import { getUserPreference } from '../../foundation/preferences'
import { t } from '../../foundation/texts'
import { accounts } from '../../platform/accounts'
import { computed, session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { Layout } from '../layoutSwitch'
import { menu } from '../menu'

/** What waits in other rooms than the open one: a number, a dot for what only wants to be noticed, or nothing. */
const unreadElsewhere = () => {
  const elsewhere = { open: true, hideUnreadStatus: { $ne: true }, rid: { $ne: session.get('openedRoom') } }
  const news = { $or: [{ alert: true }, { unread: { $gt: 0 } }] }
  const fields = { unread: 1, alert: 1, unreadAlert: 1 } as const
  const rooms = ChatSubscription.find({ ...elsewhere, ...news }, { fields }).fetch()
  const messages = rooms.reduce((sum, { unread = 0 }) => sum + unread, 0)
  if (messages > 0) return messages > 99 ? '99+' : String(messages)
  const wantsAlerts = getUserPreference(accounts.userId(), 'unreadAlert') !== false
  const alerts = rooms.some(
    ({ alert, unreadAlert }) => alert && unreadAlert !== 'nothing' && (unreadAlert === 'all' || wantsAlerts),
  )
  return alerts ? '•' : ''
}

/** Opens the sidebar where it has no place of its own. */
export const Burger = template('burger', {
  setup: () => {
    /** The customer application has a page in place of the sidebar. */
    const isCustomer = () => session.equals('customer', 'customer')
    return {
      isCustomer,
      unread: computed(() => (Layout.isEmbedded() ? '' : unreadElsewhere())),
      opened: () => menu.isOpen() || isCustomer(),
      toggle: () => (isCustomer() ? router.go('customer') : menu.toggle()),
    }
  },
  view: ({ isCustomer, unread, opened, toggle }) => (
    <button
      type="button"
      class="pn-old burger"
      classList={{ 'menu-opened': opened(), 'burger--always': isCustomer() }}
      aria-label={t('Menu')}
      aria-expanded={opened()}
      onClick={toggle}
    >
      <span class="burger__line" />
      <span class="burger__line" />
      <span class="burger__line" />
      <Show when={unread()}>
        <span class="unread-burger-alert">{unread()}</span>
      </Show>
    </button>
  ),
})

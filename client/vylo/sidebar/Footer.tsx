/*
 * Puts a button at the foot of the sidebar that names the current organisation and opens a menu to
 * change it. The label and the menu's entries share nameOf, for which no organisation means all
 * communities. A choice goes to chooseOrganization, and the button reads its name and picture back
 * from currentOrganization.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { fillSlot } from '../../platform/templates'
import type { Click } from '../../shell/drawer/sidebarMenus'
import { Icon } from '../../shell/look/Icon'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import { chooseOrganization, currentOrganization } from '../currentRole'
import { distinctRoles, organizationName, pictureOf, profileOf } from '../organizations'
import type { Organization } from '../records'
import './footer.css'

const nameOf = (organization?: Organization) => (organization ? organizationName(organization) : t('ALL_COMMUNITIES'))

/**
 * Without an organisation this makes the entry for all communities. Its undefined id equals that
 * of no current organisation, so it carries the check as long as nothing is chosen.
 */
const choice = (organization?: Organization): MenuItem => ({
  name: nameOf(organization),
  icon: organization?.id === currentOrganization()?.id ? 'check' : 'circle',
  action: () => chooseOrganization(organization?.id),
})

const openSwitcher = ({ currentTarget }: Click) => {
  const roles = profileOf()?.roles
  // As long as the profile has no roles to offer, a click opens nothing.
  if (!roles) return
  const items = distinctRoles(roles).map(({ organization }) => choice(organization))
  popover.open({
    currentTarget,
    popoverClass: 'sidebar-header',
    direction: 'top',
    offsetVertical: 10,
    columns: [{ groups: [{ items }, { items: [choice()] }] }],
  })
}

/** The current organisation, at the foot of the sidebar. */
fillSlot('sideNavFooter', {
  // Functions rather than values, so that the view reads the organisation when it draws and not
  // once at setup.
  setup: () => ({ name: () => nameOf(currentOrganization()), picture: () => pictureOf(currentOrganization()) }),
  view: (footer) => (
    <button
      type="button"
      class="vylo-footer js-button"
      title={t('CHANGE_ORGANIZATION')}
      aria-haspopup="menu"
      onClick={openSwitcher}
    >
      <Show when={footer.picture()}>{(picture) => <img src={picture()} alt="" />}</Show>
      <span class="pn-line" title={footer.name()}>
        {footer.name()}
      </span>
      <Icon name="menu" />
    </button>
  ),
})

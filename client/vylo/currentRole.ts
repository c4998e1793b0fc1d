import { accounts } from '../platform/accounts'
import { autorun, nonreactive, session } from '../platform/reactivity'
import { hasCustomerApp } from './device'
import { hasNoRoles, profileOf } from './organizations'
import type { Role } from './records'

/** The role in which the user works; none while all communities are shown. Reactive. */
export const currentRole = () => session.get('vylo.currentRole')

export const currentOrganization = () => currentRole()?.organization

const isCustomerRole = (role: Role | undefined) =>
  hasCustomerApp && role?.type === 'LEGAL_REPRESENTATIVE' && role.typeStatus === 'FOLDER'

/** Whether the user sees rooms without the sidebar. Reactive. */
export const isCustomerView = () => hasNoRoles() || isCustomerRole(currentRole())

/** Makes the user's first role in an organisation the current one. Without such a role, all communities are shown. */
export const chooseOrganization = (id: number | undefined) =>
  nonreactive(() => {
    const role = profileOf()?.roles?.find(({ organization }) => organization.id === id)
    // The sidebar would query all its rooms again for an equal record.
    if (JSON.stringify(role) !== JSON.stringify(currentRole())) {
      session.set('vylo.currentRole', role)
      session.set('vylo.currentOrganization', role?.organization)
    }
    session.set('customer', hasCustomerApp && isCustomerView() ? 'customer' : undefined)
  })

/** Keeps the current role one that the profile holds. A user with a single role starts in it, on whatever page. */
export const followProfile = () => {
  let hasStarted = false
  autorun(() => {
    const roles = profileOf()?.roles
    if (!roles) return
    const sole = !hasStarted && roles.length === 1 ? roles[0] : undefined
    hasStarted = true
    chooseOrganization((sole ?? nonreactive(currentRole))?.organization.id)
  })
  accounts.onLogout(() => {
    hasStarted = false
    for (const key of ['vylo.currentRole', 'vylo.currentOrganization', 'customer', 'currentTab'] as const)
      session.delete(key)
  })
}

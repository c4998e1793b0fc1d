import { accounts } from '../platform/accounts'
import { autorun, computed, nonreactive, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { sessionStore } from '../platform/storage'
import { hasCustomerApp } from './device'
import { redirect } from './navigation'
import { hasNoRoles, profileOf } from './organizations'
import type { Role } from './records'

/** The role in which the user works; none while all communities are shown. Reactive. */
export const currentRole = () => session.get('vylo.currentRole')

export const currentOrganization = () => currentRole()?.organization

const isCustomerRole = (role: Role | undefined) =>
  hasCustomerApp && role?.type === 'LEGAL_REPRESENTATIVE' && role.typeStatus === 'FOLDER'

/** Whether the user sees rooms without the sidebar. Reactive. */
export const isCustomerView = () => hasNoRoles() || isCustomerRole(currentRole())

/** Where the tab keeps the id of the current organisation over a reload. */
const keptFor = (userId = accounts.userId()) => `vylo-organization-${userId}`

/** Makes the user's first role in an organisation the current one. Without such a role, all communities are shown. */
export const chooseOrganization = (id: number | undefined) =>
  nonreactive(() => {
    const role = profileOf()?.roles?.find(({ organization }) => organization.id === id)
    // The sidebar would query all its rooms again for an equal record.
    if (JSON.stringify(role) !== JSON.stringify(currentRole())) {
      session.set('vylo.currentRole', role)
      session.set('vylo.currentOrganization', role?.organization)
    }
    if (role) sessionStore.set(keptFor(), String(id))
    else sessionStore.remove(keptFor())
    session.set('customer', hasCustomerApp && isCustomerView() ? 'customer' : undefined)
  })

/** At "/", whoever has several roles chooses anew. */
const startingOrganization = (roles: Role[]) => {
  if (roles.length === 1) return roles[0].organization.id
  return router.name() === 'index' ? undefined : Number(sessionStore.get(keptFor()))
}

/** Keeps the current role one that the profile holds. */
export const followProfile = () => {
  let hasStarted = false
  autorun(() => {
    const roles = profileOf()?.roles
    if (!roles) return
    const id = nonreactive(() => (hasStarted ? currentOrganization()?.id : startingOrganization(roles)))
    hasStarted = true
    chooseOrganization(id)
  })

  const inCustomerView = computed(isCustomerView)
  let wasCustomer = false
  autorun(() => {
    // Without the old organisation, what customers see gives no way to another.
    if (wasCustomer && !inCustomerView() && profileOf() && router.name() !== 'index') redirect('index')
    wasCustomer = inCustomerView()
  })

  accounts.onLogout((userId, isRefused) => {
    hasStarted = false
    if (!isRefused) sessionStore.remove(keptFor(userId))
    for (const key of ['vylo.currentRole', 'vylo.currentOrganization', 'customer', 'currentTab'] as const)
      session.delete(key)
  })
}

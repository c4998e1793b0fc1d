import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { passing, record } from '../data/checks'
import { AuthzCachedCollection, ChatPermissions, ChatSubscription, Roles, Users } from '../data/collections'
import { keptWithLogin } from '../data/keptWithLogin'
import { mirror } from '../data/mirror'
import type { RoleRecord } from '../data/records'
import { APIClient } from '../network/rest'
import { Streamer } from '../network/streams'
import { settings } from '../settings'

/** The permissions that the client asks for. Each folder adds its own. */
// biome-ignore lint/suspicious/noEmptyInterface: features extend it
export interface Permissions {}

export type Permission = keyof Permissions

/** Every check is reactive. A `scope` is a room, whose own roles then count too. */

export type OneOrMore<Name> = Name | Name[]

const listed = <Name extends string>(names: OneOrMore<Name>) => [names].flat()

const roleFields = { fields: { roles: 1 } } as const

/** The roles of one kind that a user holds. Of room roles only the logged-in user's are known here. */
const heldRoles = (kind: RoleRecord['scope'], user: string, scope?: string) => {
  if (kind === 'Users') return Users.findOne(user, roleFields)?.roles ?? []
  return (kind === 'Subscriptions' && scope && ChatSubscription.findOne({ rid: scope }, roleFields)?.roles) || []
}

const kindOf = (role: string) => Roles.findOne(role, { fields: { scope: 1 } })?.scope

/** A role that hasn't arrived yet grants nothing. */
const isGranted = (user: string, permission: Permission, scope?: string) =>
  (ChatPermissions.findOne(permission, roleFields)?.roles ?? []).some((role) =>
    heldRoles(kindOf(role), user, scope).includes(role),
  )

const canCheck = (user: string | null): user is string => Boolean(user) && AuthzCachedCollection.ready.get()

export const userHasAllPermission = (permissions: OneOrMore<Permission>, scope?: string, user = accounts.userId()) =>
  canCheck(user) && listed(permissions).every((permission) => isGranted(user, permission, scope))

export const hasAllPermission = (permissions: OneOrMore<Permission>, scope?: string) =>
  userHasAllPermission(permissions, scope)

export const hasPermission = hasAllPermission

export const hasAtLeastOnePermission = (permissions: OneOrMore<Permission>, scope?: string) => {
  const user = accounts.userId()
  return canCheck(user) && listed(permissions).some((permission) => isGranted(user, permission, scope))
}

/** Checks no permission, so it also works for a role that the server hasn't described. */
export const hasRole = (user: string, roles: OneOrMore<string>, scope?: string) =>
  listed(roles).some((role) => heldRoles(kindOf(role) || 'Users', user, scope).includes(role))

/**
 * Whether the user may edit a message. Editing is offered until the server's limit in whole minutes is reached, and
 * accepted (`sending`) for one more minute, because typing takes time.
 */
export const canEditMessage = (
  { rid, ts, uid }: { rid: string; ts?: Date; uid?: string },
  { sending = false } = {},
) => {
  const isOwn = settings.get('Message_AllowEditing') === true && uid === accounts.userId()
  if (!isOwn && !hasPermission('edit-message', rid)) return false
  const minutes = settings.get('Message_AllowEditing_BlockEditInMinutes')
  return !minutes || (ts !== undefined && realtime.serverTime() - ts.getTime() < (minutes + Number(sending)) * 60_000)
}

export const CONSTANTS = { SETTINGS_LEVEL: 'settings' } as const

export const rolesStreamer = new Streamer('roles')

const checkRole = record<RoleRecord>([], ['_id'])

const keptRoles = keptWithLogin<RoleRecord[]>('roles')

/** Keeps the roles in sync with the server. */
export const startRoles = () => {
  accounts.onLogin(async () => {
    rolesStreamer.on('roles', ({ type, ...role }) => {
      if (type === 'changed') Roles.upsert(role.name, { ...role, _id: role.name })
      else if (type === 'removed') Roles.remove(role.name)
    })
    const roles = await keptRoles.get()
    if (roles && Roles.find().count() === 0) Roles.replaceAll(roles)
  })
  mirror(
    () => APIClient.v1.get('roles.list'),
    (answer) => {
      const roles = passing(checkRole, answer.roles)
      Roles.replaceAll(roles)
      keptRoles.set(roles)
    },
  )
}

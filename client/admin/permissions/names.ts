/*
 * Merges the calls that change roles and permissions into the Methods interface, so that a call's
 * name and arguments are checked by the compiler. It holds types alone and emits no code.
 */
import type { RoleRecord } from '../../foundation/data/records'

declare module '../../platform/methods' {
  interface Methods {
    'authorization:addPermissionToRole'(permission: string, role: string): void
    'authorization:removeRoleFromPermission'(permission: string, role: string): void
    'authorization:saveRole'(role: Pick<RoleRecord, 'name' | 'description' | 'scope' | 'mandatory2fa'>): void
    'authorization:deleteRole'(role: string): void
    /** A role of the scope "Subscriptions" is held within one room. */
    'authorization:addUserToRole'(role: string, username: string, rid?: string): void
    'authorization:removeUserFromRole'(role: string, username: string, rid?: string): void
  }
}

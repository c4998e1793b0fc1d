import type { RoomRecord, UserRecord } from '../../client/foundation/data/records'
import { check } from './check'
import type { Data } from './data'
import { invalid, notAllowed } from './errors'
import type { Hooks } from './hooks'
import type { Areas } from './settings'

declare module './hooks' {
  interface ServerHooks {
    /** Return true to open a room to somebody who is not a member. */
    mayReadRoom(caller: Caller, room: RoomRecord): boolean
  }
}

type PermissionsIn<Area> = Area extends { permissions: infer Granted } ? keyof Granted : never

/** The name of a permission that some area grants. */
export type GrantedPermission = PermissionsIn<Areas[keyof Areas]> | `change-setting-${string}`

export interface Context {
  data: Data
  hooks: Hooks
}

/** The user behind a connection or an HTTP request, logged in or not. */
export class Caller {
  protected readonly data: Data
  protected readonly hooks: Hooks
  userId?: string

  constructor({ data, hooks }: Context) {
    this.data = data
    this.hooks = hooks
  }

  get user(): UserRecord | undefined {
    return this.userId ? this.data.users.findOne(this.userId) : undefined
  }

  requireUser(): UserRecord {
    const user = this.user
    if (!user) throw invalid('user')
    return user
  }

  /** Counts the user's global roles and, given a room, their roles in it. */
  hasPermission(permission: GrantedPermission, rid?: string) {
    const roles = this.data.permissions.findOne(permission)?.roles ?? []
    const held = [...(this.user?.roles ?? []), ...((rid && this.subscription(rid)?.roles) || [])]
    return roles.some((role) => held.includes(role))
  }

  requirePermission(permission: GrantedPermission, rid?: string) {
    const user = this.requireUser()
    if (!this.hasPermission(permission, rid)) throw notAllowed()
    return user
  }

  requireAdmin() {
    if (!this.requireUser().roles?.includes('admin')) throw notAllowed()
  }

  subscription(rid: string) {
    return this.userId ? this.data.subscriptions.findOne({ rid, 'u._id': this.userId }) : undefined
  }

  /** Returns the user's subscription to the room. */
  requireMember(rid: unknown) {
    check(rid, 'string')
    this.requireUser()
    const subscription = this.subscription(rid)
    if (!subscription) throw invalid('room')
    return subscription
  }

  mayRead(room: RoomRecord) {
    if (this.subscription(room._id)) return true
    if (this.hooks.run('mayReadRoom', this, room).includes(true)) return true
    if (room.t !== 'c') return false
    return this.user ? this.hasPermission('preview-c-room') : this.data.setting('Accounts_AllowAnonymousRead') === true
  }

  /** Returns the room if the caller may read it. */
  requireRoom(rid: unknown) {
    check(rid, 'string')
    const room = this.data.rooms.findOne(rid)
    if (!room || !this.mayRead(room)) throw invalid('room')
    return room
  }
}

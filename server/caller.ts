import type { RoomRecord, UserRecord } from '../client/foundation/data/records'
import type { Data } from './data'

/** A refusal that whoever asked may read. Whatever else is thrown is a fault of ours and stays here. */
export class ServerError extends Error {
  readonly error: string | number
  readonly reason: string
  readonly details?: Record<string, unknown>

  constructor(error: string | number, reason = String(error), details?: Record<string, unknown>) {
    super(`${reason} [${error}]`)
    this.error = error
    this.reason = reason
    this.details = details
  }
}

/** What may be told about an error, whatever it is. */
export const refusal = (error: unknown) => {
  if (error instanceof ServerError) return error
  console.error(error)
  return new ServerError(500, 'Internal server error')
}

interface Kinds {
  text: string
  number: number
  flag: boolean
  date: Date
  list: unknown[]
  record: Record<string, unknown>
}

const kindOf = (value: unknown): keyof Kinds | undefined => {
  if (typeof value === 'string') return 'text'
  if (typeof value === 'number') return 'number'
  if (typeof value === 'boolean') return 'flag'
  if (value instanceof Date) return 'date'
  if (Array.isArray(value)) return 'list'
  return typeof value === 'object' && value !== null ? 'record' : undefined
}

/** Arguments come from anybody: a text that turns out to be a selector would find other people's records. */
export function check<K extends keyof Kinds>(value: unknown, kind: K): asserts value is Kinds[K] {
  if (kindOf(value) !== kind) throw new ServerError(400, `Match failed: expected a ${kind}`)
}

/** Whoever asks for something: a person behind a connection or a request, signed in or not. */
export class Caller {
  readonly data: Data
  userId?: string

  constructor(data: Data) {
    this.data = data
  }

  get user(): UserRecord | undefined {
    return this.userId ? this.data.users.findOne(this.userId) : undefined
  }

  requireUser(): UserRecord {
    const user = this.user
    if (!user) throw new ServerError('error-invalid-user', 'Invalid user')
    return user
  }

  /** Held through a role of the person, or, with a room, through one that they have there. */
  hasPermission(permission: string, rid?: string) {
    const roles = this.data.permissions.findOne(permission)?.roles ?? []
    const held = [...(this.user?.roles ?? []), ...((rid && this.subscription(rid)?.roles) || [])]
    return roles.some((role) => held.includes(role))
  }

  requirePermission(permission: string, rid?: string) {
    const user = this.requireUser()
    if (!this.hasPermission(permission, rid)) throw new ServerError('error-not-allowed', 'Not allowed')
    return user
  }

  subscription(rid: string) {
    return this.userId ? this.data.subscriptions.findOne({ rid, 'u._id': this.userId }) : undefined
  }

  /** The membership without which a room is nobody's business. */
  requireMember(rid: unknown) {
    check(rid, 'text')
    this.requireUser()
    const subscription = this.subscription(rid)
    if (!subscription) throw new ServerError('error-invalid-room', 'Invalid room')
    return subscription
  }

  /** Members read, and so does everybody who may look into public channels. */
  mayRead(room: RoomRecord) {
    if (this.subscription(room._id)) return true
    if (room.t !== 'c') return false
    return this.user ? this.hasPermission('preview-c-room') : this.data.setting('Accounts_AllowAnonymousRead') === true
  }

  requireRoom(rid: unknown) {
    check(rid, 'text')
    const room = this.data.rooms.findOne(rid)
    if (!room || !this.mayRead(room)) throw new ServerError('error-invalid-room', 'Invalid room')
    return room
  }
}

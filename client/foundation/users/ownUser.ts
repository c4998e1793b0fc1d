import { accounts } from '../../platform/accounts'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { type Check, listOf, record, title, whole } from '../data/checks'
import { Users } from '../data/collections'
import { keptWithLogin } from '../data/keptWithLogin'
import type { UserRecord } from '../data/records'
import { APIClient } from '../network/rest'
import { Notifications } from '../network/streams'
import { profileShape } from './organizations'

/** Whether the logged-in user's record has loaded. */
export const isSyncReady = new ReactiveVar(false)

type Fields = Partial<UserRecord>

export interface UserChange extends Fields {
  type: string
  id: string
  /** What an update has changed. */
  diff?: Fields
}

/** For the whole record, or for the fields that an event has changed. Those may lie within the profile. */
export const checkOwnUser = record<UserRecord & Record<string, unknown>>(
  [
    [title, 'username', 'name', 'status', 'statusText', 'statusDefault', 'language'],
    [listOf(title), 'roles'],
    [listOf(record([], ['address'])), 'emails'],
    [record(profileShape), 'cvpData'],
    ...profileShape.map(([check, name]): [Check, string] => [check, `cvpData.${name}`]),
  ],
  [],
  whole,
)

const kept = keptWithLogin<UserRecord | undefined>('user')

let listening: Promise<void> | undefined
/** Changes received as events since the record was last requested. They are newer than the response. */
let eventChanges: Fields = {}

const take = (user: UserRecord) => {
  if (user._id) Users.upsert(user._id, user)
  Users.update(user._id, { $set: eventChanges })
  isSyncReady.set(true)
}

/** The fields that the first screens need before the server responds. The rest, secrets included, is never stored. */
const keptFields = {
  username: 1,
  name: 1,
  emails: 1,
  roles: 1,
  settings: 1,
  language: 1,
  customFields: 1,
  statusText: 1,
  statusDefault: 1,
  defaultRoom: 1,
  cvpData: 1,
  requirePasswordChange: 1,
  requirePasswordChangeReason: 1,
  'services.totp.enabled': 1,
} as const

const keep = () => kept.set(Users.findOne(accounts.userId() ?? '', { fields: keptFields, reactive: false }))

const listen = (userId: string) => {
  listening = Notifications.onUser('userData', ({ type, id, diff, ...fields }) => {
    if (type === 'removed') return Users.remove(userId)
    const changed = checkOwnUser(type === 'inserted' ? fields : type === 'updated' && diff)
    if (!changed) return
    Object.assign(eventChanges, changed)
    Users.upsert(userId, { $set: changed })
    keep()
  })
}

/** Refreshes the logged-in user's record. Returns undefined if a newer request has started meanwhile. */
export const syncUserdata = async (userId: string | null) => {
  if (!userId) return undefined
  // What changes during the request arrives as an event. Without a connection there are none to wait for.
  if (nonreactive(() => realtime.status().connected)) await listening
  const sinceRequest: Fields = {}
  eventChanges = sinceRequest
  const { _updatedAt, ...fields } = checkOwnUser(await APIClient.v1.get('me'))!
  if (eventChanges !== sinceRequest) return undefined
  // Over REST, a date arrives as a text.
  const user: UserRecord = { ...fields, _updatedAt: new Date(_updatedAt!) }
  take(user)
  keep()
  return user
}

export const registerOwnUser = () => {
  accounts.onLogin(async (userId) => {
    listen(userId)
    const user = await kept.get()
    if (user && !isSyncReady.get()) take(user)
  })
  accounts.onLogout(() => {
    eventChanges = {}
    isSyncReady.set(false)
  })
}

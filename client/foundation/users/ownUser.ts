import { accounts } from '../../platform/accounts'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { Users } from '../data/collections'
import { keptWithLogin } from '../data/keptWithLogin'
import type { UserRecord } from '../data/records'
import { APIClient } from '../network/rest'
import { Notifications } from '../network/streams'

/** Whether the record of whoever is logged in is here. */
export const isSyncReady = new ReactiveVar(false)

type Fields = Partial<UserRecord>

interface Change extends Fields {
  type: string
  id: string
  /** What an update has changed. */
  diff?: Fields
}

const kept = keptWithLogin<UserRecord | undefined>('user')

let listening: Promise<void> | undefined
/** What events have told since the record was last asked for: it is newer than the answer. */
let told: Fields = {}

const take = (user: UserRecord) => {
  if (user._id) Users.upsert(user._id, user)
  Users.update(user._id, { $set: told })
  isSyncReady.set(true)
}

/** What the first screens need before the server has answered. The rest, secrets included, stays out of the browser. */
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
  listening = Notifications.onUser('userData', ({ type, id, diff, ...fields }: Change) => {
    if (type === 'removed') return Users.remove(userId)
    const changed = type === 'inserted' ? fields : type === 'updated' && diff
    if (!changed) return
    Object.assign(told, changed)
    Users.upsert(userId, { $set: changed })
    keep()
  })
}

/** Brings the own record up to date. Gives nothing when it was asked for anew meanwhile. */
export const syncUserdata = async (userId: string | null) => {
  if (!userId) return undefined
  // What changes during the request arrives as an event. Without a connection there are none to wait for.
  if (nonreactive(() => realtime.status().connected)) await listening
  const asked: Fields = {}
  told = asked
  const { _updatedAt, ...fields } = await APIClient.v1.get('me')
  if (told !== asked) return undefined
  const user: UserRecord = { ...fields, _updatedAt: new Date(_updatedAt) }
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
    told = {}
    isSyncReady.set(false)
  })
}

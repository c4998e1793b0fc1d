import { accounts } from '../platform/accounts'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { Users } from './collections'
import type { UserRecord } from './records'
import { APIClient } from './rest'
import { Notifications } from './streams'

/** Whether the record of whoever is logged in has arrived. */
export const isSyncReady = new ReactiveVar(false)

type Change =
  | ({ type: 'inserted'; id: string } & Partial<UserRecord>)
  | { type: 'updated'; id: string; diff: Partial<UserRecord> }
  | { type: 'removed'; id: string }

let listening: Promise<void> | undefined

const listen = (userId: string) => {
  listening = Notifications.onUser('userData', ({ type, id, ...content }: Change) => {
    if (type === 'inserted') Users.upsert(userId, { ...content, _id: userId })
    else if (type === 'updated') Users.upsert(userId, { $set: (content as { diff: Partial<UserRecord> }).diff })
    else if (type === 'removed') Users.remove(userId)
  })
}

/** An older answer only fills in what the record lacks. */
const merge = (fetched: UserRecord) => {
  const held = Users.findOne(fetched._id, { reactive: false })
  if (!held?._updatedAt || fetched._updatedAt! > held._updatedAt) Users.upsert(fetched._id, fetched)
  else Users.upsert(fetched._id, { $set: { ...fetched, ...held } })
}

/** Brings the own record up to date. */
export const syncUserdata = async (userId: string | null) => {
  if (!userId) return undefined
  // What changes during the request arrives as an event. Without a connection there are none to wait for.
  if (realtime.status().connected) await listening
  const { _updatedAt, ...fields } = await APIClient.v1.get('me')
  if (accounts.userId() !== userId) return undefined
  const user: UserRecord = { ...fields, _updatedAt: new Date(_updatedAt) }
  if (user._id) merge(user)
  isSyncReady.set(true)
  return user
}

export const registerOwnUser = () => {
  accounts.onLogin(listen)
  accounts.onLogout(() => isSyncReady.set(false))
}

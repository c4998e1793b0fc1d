import type { UserRecord, UserRef } from '../../client/foundation/data/records'
import { check } from '../core/check'
import { actionNotAllowed, invalid, unavailable } from '../core/errors'
import type { Server } from '../core/server'

/** The fields by which other records refer to a user. */
export const userRef = ({ _id, username, name }: UserRef) => ({ _id, username, name })

export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

export const findUserByEmail = ({ data }: Server, address: unknown) => {
  check(address, 'string')
  return data.users.findOne({ 'emails.address': address.trim().toLowerCase() })
}

/** A user's own name is not taken for them. */
export const isUsernameTaken = ({ data }: Server, username: string, asker?: UserRecord) =>
  data.users.find().some((user) => user._id !== asker?._id && user.username?.toLowerCase() === username.toLowerCase())

/** Whether it may be the name of a user or a room. */
export const isValidName = ({ data }: Server, name: string) =>
  new RegExp(`^${data.setting('UTF8_Names_Validation')}$`).test(name)

export const createUser = ({ data }: Server, fields: Partial<UserRecord>) =>
  data.users.insert({
    roles: ['user'],
    status: 'offline',
    statusDefault: 'online',
    active: true,
    type: 'user',
    createdAt: new Date(),
    ...fields,
  })

/** Throws unless the user, or else a new one, may take this name. */
export const checkUsername = (server: Server, username: string, user?: UserRecord) => {
  if (!isValidName(server, username)) throw invalid('username')
  if (isUsernameTaken(server, username, user)) throw unavailable(username)
}

export const checkEmail = (server: Server, email: string, user?: UserRecord) => {
  if (!emailPattern.test(email)) throw invalid('email', { email })
  const holder = findUserByEmail(server, email)
  if (holder && holder._id !== user?._id) throw unavailable(email)
}

/** Throws if no active administrator would be left without this user. */
export const keepLastAdmin = ({ data }: Server, { _id, roles }: UserRecord) => {
  if (roles?.includes('admin') && !data.users.findOne({ roles: 'admin', active: true, _id: { $ne: _id } })) {
    throw actionNotAllowed('Remove_last_admin')
  }
}

import type { UserRecord, UserRef } from '../../client/foundation/data/records'
import { check } from '../core/check'
import type { Server } from '../core/server'

/** The fields by which other records refer to a user. */
export const userRef = ({ _id, username, name }: UserRef) => ({ _id, username, name })

export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

export const findUserByEmail = ({ data }: Server, address: unknown) => {
  check(address, 'string')
  return data.users.findOne({ 'emails.address': address.trim().toLowerCase() })
}

export const isUsernameTaken = ({ data }: Server, username: string) =>
  data.users.find().some((user) => user.username?.toLowerCase() === username.toLowerCase())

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

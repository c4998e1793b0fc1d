import type { UserRecord } from '../../client/foundation/data/records'
import { digest } from '../core/credentials'
import type { Server } from '../core/server'
import { ago, day } from './time'

export const samplePassword = process.env.SAMPLE_PASSWORD || 'parlonet'

/** Sample ids are easy to guess, yet differ from names, so that code which mixes the two up fails. */
export const sampleId = (name: string) => `id-${name}`

export const sampleUser = (username: string, name: string, more: Partial<UserRecord> = {}): UserRecord => ({
  _id: sampleId(username),
  username,
  name,
  emails: [{ address: `${username}@parlonet.example`, verified: true }],
  roles: ['user'],
  status: 'offline',
  statusDefault: 'online',
  active: true,
  type: 'user',
  createdAt: ago(400 * day),
  lastLogin: ago(day),
  _updatedAt: ago(0),
  ...more,
})

export const users = [
  sampleUser('admin', 'Ada Admin', { roles: ['user', 'admin'], status: 'online' }),
  sampleUser('ann', 'Ann Adams'),
  sampleUser('ben', 'Ben Brook', { status: 'online', phone: [{ phoneNumber: '+1 555 0100' }] }),
  sampleUser('cy', 'Cy Cole', { status: 'away', statusText: 'back at five', utcOffset: 5.5 }),
  sampleUser('dee', 'Dee Diaz', { status: 'busy', statusDefault: 'busy', statusText: 'in a meeting', utcOffset: -3 }),
  sampleUser('eve', 'Eve Evans'),
]

/** They must choose a username or a password first, and join the default rooms after that. */
export const newcomers = [
  sampleUser('new', 'Nora New', { username: undefined, lastLogin: undefined }),
  sampleUser('reset', 'Rob Reset', { requirePasswordChange: true, lastLogin: undefined }),
]

/** For an area's own sample accounts, which log in with the sample password. */
export const addSampleUser = (server: Server, username: string, name: string, more?: Partial<UserRecord>) => {
  const user = server.data.users.insert(sampleUser(username, name, more))
  server.credentials.setPassword(user._id, digest(samplePassword))
  return user
}

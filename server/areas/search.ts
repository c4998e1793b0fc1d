import type { UserRecord } from '../../client/foundation/data/records'
import { escapeRegExp } from '../../client/platform/escapeRegExp'
import { type Caller, check } from '../caller'
import type { Server } from '../server'

const most = 20

/** Finds people and rooms by a part of their names. */
export const search = (server: Server) => {
  const { data } = server

  const mayMeet = (caller: Caller, { _id }: UserRecord) =>
    caller.hasPermission('view-outside-room') ||
    data.subscriptions.find({ 'u._id': _id }).some(({ rid }) => caller.subscription(rid))

  server.method('spotlight', function (text, exceptions, wanted) {
    check(text, 'text')
    check(wanted, 'record')
    const contains = { $regex: escapeRegExp(text), $options: 'i' }
    const username = { $exists: true, $nin: Array.isArray(exceptions) ? exceptions : [] }
    const named = { active: true, username, $or: [{ username: contains }, { name: contains }] }
    const users = wanted.users && this.userId ? data.users.find(named, { sort: { username: 1 } }) : []
    const open = { t: 'c', $or: [{ name: contains }, { fname: contains }] }
    const rooms = wanted.rooms ? data.rooms.find(open, { sort: { name: 1 } }) : []
    return {
      users: users
        .filter((user) => mayMeet(this, user))
        .slice(0, most)
        .map(({ _id, username, name, status }) => ({ _id, username, name, status })),
      rooms: rooms.filter((room) => this.mayRead(room)).slice(0, most),
    }
  })
}

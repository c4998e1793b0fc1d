/*
 * Offers two lookups, one for rooms to complete a name and one for users and rooms together. Both
 * escape the text, so its characters match literally, and ignore case. Results are sorted, then
 * filtered by what the caller may see, and cut to length last. In another order, hidden entries
 * would use up places and shorten the list.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { escapeRegExp } from '../../client/platform/escapeRegExp'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { jsonParameter } from '../core/paging'
import type { Server } from '../core/server'

export const permissions = {
  'view-outside-room': ['admin', 'user'],
}

const limit = 20

/** Finds users and rooms by part of their name. */
export const register = (server: Server) => {
  const { data } = server

  // Without the permission, a caller sees the users who share at least one room with them.
  const maySee = (caller: Caller, { _id }: UserRecord) =>
    caller.hasPermission('view-outside-room') ||
    data.subscriptions.find({ 'u._id': _id }).some(({ rid }) => caller.subscription(rid))

  server.rest('GET', 'rooms.autocomplete.channelAndPrivate', (request) => {
    request.requireUser()
    // A missing selector becomes an empty object, so the check below refuses the name and
    // destructuring does not fail.
    const { name } = jsonParameter(request, 'selector') ?? {}
    check(name, 'string')
    const found = data.rooms
      .find({ t: { $in: ['c', 'p'] }, name: { $regex: escapeRegExp(name), $options: 'i' } }, { sort: { name: 1 } })
      .filter((room) => request.mayRead(room))
    return { items: found.slice(0, 10).map(({ _id, name, t }) => ({ _id, name, t })) }
  })

  server.method('spotlight', function (text, exceptions, wanted) {
    check(text, 'string')
    check(wanted, 'object')
    if (Array.isArray(exceptions)) for (const name of exceptions) check(name, 'string')
    const contains = { $regex: escapeRegExp(text), $options: 'i' }
    // Leaves out users who have no username yet and those the client names as exceptions. If
    // exceptions is not a list, nobody is excepted.
    const username = { $exists: true, $nin: Array.isArray(exceptions) ? exceptions : [] }
    const named = { active: true, username, $or: [{ username: contains }, { name: contains }] }
    // Callers who are not logged in get no users, but can still look for rooms.
    const users = wanted.users && this.userId ? data.users.find(named, { sort: { username: 1 } }) : []
    // Looks at channels only. Private groups are found by the autocomplete route above.
    const open = { t: 'c', $or: [{ name: contains }, { fname: contains }] }
    const rooms = wanted.rooms ? data.rooms.find(open, { sort: { name: 1 } }) : []
    return {
      users: users
        .filter((user) => maySee(this, user))
        .slice(0, limit)
        .map(({ _id, username, name, status }) => ({ _id, username, name, status })),
      rooms: rooms.filter((room) => this.mayRead(room)).slice(0, limit),
    }
  })
}

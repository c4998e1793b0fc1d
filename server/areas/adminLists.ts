/*
 * Serves two paged lists, each behind its own permission, and mails an invitation to every address
 * it is given.
 */
import { checkArrayOf } from '../core/check'
import { paged, pagedRows } from '../core/paging'
import type { Server } from '../core/server'

/** The administration's lists of all users and all rooms. */
export const register = (server: Server) => {
  const { data } = server

  server.rest('GET', 'users.list', (request) => {
    request.requirePermission('view-user-administration')
    const users = data.users.find({}, { fields: { name: 1, username: 1, emails: 1, roles: 1, active: 1, status: 1 } })
    return pagedRows(request, 'users', users, { username: 1, _id: 1 })
  })

  server.method('sendInvitationEmail', function (addresses) {
    this.requirePermission('bulk-register-user')
    checkArrayOf(addresses, 'string')
    for (const address of addresses) server.mail(address, `You are invited to ${server.url}`)
    return addresses
  })

  server.rest('GET', 'rooms.adminRooms', (request) => {
    request.requirePermission('view-room-administration')
    // With no `types[]` in the query this is empty, and no room passes the first filter.
    const types = request.query.getAll('types[]')
    // An absent filter becomes the empty string, which every joined name includes.
    const filter = request.query.get('filter')?.toLowerCase() ?? ''
    // A room with a `prid` counts as `discussions` whatever its `t`, so asking for `p` alone
    // leaves it out.
    const rooms = data.rooms
      .find({}, { fields: { lastMessage: 0 } })
      .filter(({ t, prid }) => types.includes(prid ? 'discussions' : t))
      .filter(({ name, fname, usernames }) => [name, fname, usernames].join(' ').toLowerCase().includes(filter))
    return paged(request, 'rooms', rooms, { default: -1, name: 1, _id: 1 })
  })
}

/*
 * Answers the directory's searches for channels and for users, one page at a time. Both kinds
 * share the checks, the sort options and the search pattern, then part ways: each has its own
 * permission, its own selector and its own cut of the fields. Since sortFields knows just these
 * two types, whatever passes the first check and is not channels is a search for users.
 */
import { escapeRegExp } from '../../client/platform/escapeRegExp'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_Directory_DefaultView: {
      value: 'channels',
      values: [
        ['channels', 'Channels'],
        ['users', 'Users'],
      ],
    },
  }),
]

/** The field behind each sort key. */
const sortFields: Record<string, Record<string, string> | undefined> = {
  channels: { name: 'name', usersCount: 'usersCount', createdAt: 'ts' },
  users: {
    name: 'name',
    username: 'username',
    email: 'emails.0.address',
    origin: 'federation.origin',
    createdAt: 'createdAt',
  },
}

export const register = (server: Server) => {
  const { data } = server

  server.method('browseChannels', function (request) {
    check(request, 'object')
    const { text, type, workspace, sortBy, sortDirection, limit, page } = request
    check(text, 'string')
    check(limit, 'number')
    check(page, 'number')
    // The sort key from the request is looked up, not used directly, so callers can sort by the
    // listed fields alone. An unknown type or key gives undefined and is refused below.
    const field = sortFields[String(type)]?.[String(sortBy)]
    if (!field || limit < 1 || page < 0) throw new ServerError(400, 'Invalid request')
    // Pages count from zero: page 2 with a limit of 25 skips 50. The _id settles ties, since
    // records with equal values could otherwise change places and show up on two pages or none.
    const options = { sort: { [field]: sortDirection === 'desc' ? -1 : 1, _id: 1 }, skip: page * limit, limit } as const
    // Escaping makes characters such as "." or "(" match themselves. An empty text gives a pattern
    // that matches every name.
    const pattern = new RegExp(escapeRegExp(text.trim()), 'i')

    if (type === 'channels') {
      // Somebody without a login may pass without the permission if anonymous reading is allowed.
      // A user with a login always needs it.
      if (this.userId || !data.setting('Accounts_AllowAnonymousRead')) this.requirePermission('view-c-room')
      const rooms = data.rooms.find({ t: 'c', prid: { $exists: false }, name: pattern }, options)
      // The last message of a channel with a join code is withheld, as the list would otherwise
      // show content to people who have not entered the code.
      return {
        results: rooms.map(({ _id, t, name, usersCount, ts, topic, lastMessage, joinCodeRequired }) => ({
          ...{ _id, t, name, usersCount, ts, topic },
          lastMessage: joinCodeRequired ? undefined : lastMessage,
        })),
      }
    }

    this.requirePermission('view-d-room')
    // Any workspace but 'external' means local users, those without a federation field.
    const selector = {
      username: { $exists: true },
      active: { $ne: false },
      federation: { $exists: workspace === 'external' },
      $or: [{ name: pattern }, { username: pattern }],
    }
    // Without the permission this is false, and spreading false adds nothing, so emails stay out
    // of the requested fields.
    const emails = this.hasPermission('view-full-other-user-info') && { emails: 1 as const }
    const fields = { name: 1, username: 1, createdAt: 1, federation: 1, ...emails } as const
    return { results: data.users.find(selector, { ...options, fields }) }
  })
}

/*
 * Manages invite links: it creates them, checks their tokens, lets users join a room by them, and
 * lists and removes them. The token is the invite's id in the table. Checking and joining both go
 * through findUsableInvite, so they agree on which invites still count. Used-up and expired
 * invites stay stored until somebody removes them.
 */
import { randomId } from '../../client/platform/random'
import { postSystemMessage } from '../chat/messages'
import { addMember } from '../chat/rooms'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { notAllowed, ServerError } from '../core/errors'
import { json } from '../core/replies'
import type { Server } from '../core/server'
import { type Stored, Table } from '../core/table'
import { ago, day } from '../sample/time'
import { sampleId } from '../sample/users'

export const permissions = {
  'create-invite-links': ['admin', 'owner', 'moderator'],
}

interface Invite extends Stored {
  rid: string
  userId: string
  /** Zero stands for no limit, here and in `maxUses`. */
  days: number
  maxUses: number
  uses: number
  createdAt: Date
  expires?: Date
}

export const invites = perServer(() => new Table<Invite>())

/**
 * Both limits must hold. An invite without an expiry date never gets too old, and with `maxUses` 5
 * the fifth use is the last, as 5 < 5 is false.
 */
const isUsable = ({ expires, maxUses, uses }: Invite) =>
  (!expires || expires > new Date()) && (maxUses === 0 || uses < maxUses)

/**
 * Takes the token as it came in the request. Anything but a string finds nothing, so callers need
 * no check of their own.
 */
export const findUsableInvite = (server: Server, token: unknown) =>
  typeof token === 'string' ? invites(server).find({ _id: token }).find(isUsable) : undefined

export const register = (server: Server) => {
  server.rest('POST', 'validateInviteToken', ({ body }) => ({ valid: Boolean(findUsableInvite(server, body.token)) }))

  server.rest('POST', 'useInviteToken', (request) => {
    const user = request.requireUser()
    const invite = findUsableInvite(server, request.body.token)
    const room = invite && server.data.rooms.findOne(invite.rid)
    // An invite whose room is gone is answered like an unknown token, and so is a user who has no
    // username yet.
    if (!room || !user.username) throw new ServerError('error-invalid-token', 'The invite token is invalid')
    // Members who follow the link again get the room's name as usual, but use up nothing and are
    // not announced a second time.
    if (!request.subscription(room._id)) {
      invites(server).update(invite._id, { $inc: { uses: 1 } })
      addMember(server, user, room)
      postSystemMessage(server, room._id, 'uj', user.username, user)
    }
    return { room: { t: room.t, name: room.name } }
  })

  server.rest('POST', 'findOrCreateInvite', (request) => {
    const { rid, t } = request.requireMember(request.body.rid)
    const user = request.requirePermission('create-invite-links', rid)
    // A direct conversation has no invites, whatever the caller's permissions.
    if (t === 'd') throw notAllowed()
    const { days = 1, maxUses = 0 } = request.body
    check(days, 'number')
    check(maxUses, 'number')
    if (days < 0 || maxUses < 0) throw new ServerError(400, 'Invalid limits')
    // The same user asking for the same room and limits gets the existing invite while it is
    // usable. Its time does not start afresh: a one-day invite made 20 hours ago is returned with
    // 4 hours left.
    const fits = { rid, userId: user._id, days, maxUses }
    const expires = days > 0 ? new Date(Date.now() + days * day) : undefined
    const invite =
      invites(server).find(fits).find(isUsable) ??
      invites(server).insert({ _id: randomId(6), ...fits, uses: 0, createdAt: new Date(), expires })
    // A slash at the end of the site's address is dropped, so that the link does not get two.
    return { ...invite, url: `${String(server.data.setting('Site_Url')).replace(/\/$/, '')}/invite/${invite._id}` }
  })

  server.route('GET', '/api/v1/listInvites', (request) => {
    request.requirePermission('create-invite-links')
    return json(invites(server).find())
  })

  server.rest('DELETE', 'removeInvite/:id', (request) => {
    request.requirePermission('create-invite-links')
    if (!invites(server).findOne(request.params.id))
      throw new ServerError('error-invalid-token', 'The invite token is invalid')
    invites(server).remove(request.params.id)
  })
}

export const sample = (server: Server) => {
  const link = { rid: server.data.rooms.findOne({ name: 'general' })!._id, userId: sampleId('admin') }
  // The first has no limits, the second ran out 13 days ago with all 5 uses spent, and the third
  // has 3 days and 6 uses left.
  for (const [age, days, maxUses, uses] of [
    [60, 0, 0, 23],
    [20, 7, 5, 5],
    [12, 15, 10, 4],
  ]) {
    // A negative span lies in the future: 12 - 15 gives -3 days, so that invite has yet to expire.
    const expires = days > 0 ? ago((age - days) * day) : undefined
    invites(server).insert({ _id: randomId(6), ...link, days, maxUses, uses, createdAt: ago(age * day), expires })
  }
}

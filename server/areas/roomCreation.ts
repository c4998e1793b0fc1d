/*
 * Creates channels and private groups and answers whether a room name is free. The name as typed
 * is kept as fname, while name holds the form used for addresses and for comparing. Both creating
 * methods come from one function, which validates the request, creates the room and then adds the
 * invited members one by one.
 */
import type { RoomRecord } from '../../client/foundation/data/records'
import { postSystemMessage } from '../chat/messages'
import { addMember, createRoom, slugOf } from '../chat/rooms'
import { isValidName } from '../chat/users'
import type { Caller } from '../core/caller'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { invalid, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { fetchPicture } from './avatars'
import { toRequirement } from './tokenpass'

export const register = (server: Server) => {
  const { data } = server

  // With special characters allowed, the typed name is reduced to a slug, or to an empty text when
  // no slug results. Otherwise it must itself be a valid name.
  const addressOf = (name: string) =>
    data.setting('UI_Allow_room_names_with_special_chars') ? (slugOf(name) ?? '') : name

  // Direct conversations are left out, so they never block a name.
  const isTaken = (name: string) => Boolean(data.rooms.findOne({ name: addressOf(name), t: { $ne: 'd' } }))

  server.method('roomNameExists', function (name) {
    this.requireUser()
    check(name, 'string')
    return isTaken(name)
  })

  // The unused fourth argument keeps the positions of those after it.
  const create = (t: 'c' | 'p') =>
    async function (this: Caller, ...[fname, usernames, ro, _customFields, extras, avatar]: unknown[]) {
      const owner = this.requirePermission(`create-${t}`)
      check(fname, 'string')
      checkArrayOf(usernames, 'string')
      check(ro, 'boolean')
      check(extras, 'object')
      checkOptional(avatar, 'object')
      // The only wait in this method, and it comes before the checks of the name. Nothing else can
      // run between isTaken and createRoom, so two simultaneous requests cannot both find the same
      // name free. An await placed between them would break that.
      const picture = avatar && (await fetchPicture(String(avatar.blob)))
      const name = addressOf(fname)
      if (!fname.trim()) throw invalid('name')
      if (!isValidName(server, name)) {
        throw invalid('room-name', { room_name: fname })
      }
      // Takes the typed name, because isTaken derives the address itself.
      if (isTaken(fname)) {
        throw new ServerError('error-duplicate-channel-name', 'The name is taken', { channel_name: name })
      }
      const { broadcast, encrypted, tokenpass, cvpOrganization, cvpAllowedOrganizations } = extras
      // A broadcast room is read-only whatever ro says, and only a private group can start out
      // encrypted. The conditional spreads leave a key out altogether when the client did not send
      // it.
      const fields = {
        t,
        name,
        fname,
        ro: ro || broadcast === true,
        broadcast: broadcast === true,
        encrypted: t === 'p' && encrypted === true,
        ...(tokenpass !== undefined && { tokenpass: toRequirement(tokenpass) }),
        ...(cvpOrganization !== undefined && ({ cvpOrganization, cvpAllowedOrganizations } as Partial<RoomRecord>)),
      }
      const room = createRoom(server, fields, owner)
      if (picture) server.files.set(`/avatar/room/${room._id}`, picture)
      // Usernames that match nobody are skipped silently. The owner is excluded because createRoom
      // already receives him.
      for (const member of data.users.find({ username: { $in: usernames }, _id: { $ne: owner._id } })) {
        addMember(server, member, room)
        // They have not seen the room yet.
        data.subscriptions.update({ rid: room._id, 'u._id': member._id }, { $set: { alert: true } })
        postSystemMessage(server, room._id, 'au', member.username!, owner)
      }
      return { rid: room._id, name }
    }

  server.method('createChannel', create('c'))
  server.method('createPrivateGroup', create('p'))
}

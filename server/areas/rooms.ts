/*
 * Serves rooms and subscriptions to clients and lets users join, leave, delete and mark them. A
 * subscription is one user's membership in one room and holds his personal state, such as unread
 * counts and favourites. The methods mostly just change the tables; the two change listeners set
 * up first in register turn those changes into notifications. Rooms are reduced to what clients
 * may see before they go out.
 */
import type { RoomRecord, SubscriptionRecord } from '../../client/foundation/data/records'
import { equal } from '../../client/platform/store/values'
import { postSystemMessage } from '../chat/messages'
import { addMember, deleteRoom, directRoom, isLastOwner, removeMember } from '../chat/rooms'
import { perServer } from '../core/area'
import type { Caller, GrantedPermission } from '../core/caller'
import { check } from '../core/check'
import { actionNotAllowed, invalid, notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { toldAs } from '../core/table'
import type { LivechatRoom } from './customerService/tables'

export const settings = [
  publicSettings('General', {
    Favorite_Rooms: true,
    First_Channel_After_Login: '',
  }),
  publicSettings('Accounts', {
    Accounts_AllowAnonymousRead: false,
    Accounts_AllowAnonymousWrite: { value: false, enabledBy: 'Accounts_AllowAnonymousRead' },
  }),
]

export const permissions = {
  'archive-room': ['admin', 'owner'],
  'create-c': ['admin', 'user'],
  'create-d': ['admin', 'user'],
  'create-p': ['admin', 'user'],
  'delete-c': ['admin', 'owner'],
  'delete-d': ['admin', 'user'],
  'delete-p': ['admin', 'owner'],
  'edit-room': ['admin', 'owner'],
  'leave-c': ['admin', 'user'],
  'leave-p': ['admin', 'user'],
  'preview-c-room': ['admin', 'user'],
  'set-react-when-readonly': ['admin', 'owner'],
  'set-readonly': ['admin', 'owner'],
  'unarchive-room': ['admin', 'owner'],
  'view-c-room': ['admin', 'user'],
  'view-d-room': ['admin', 'user'],
  'view-joined-room': ['admin', 'user', 'bot'],
  'view-p-room': ['admin', 'user'],
  'view-room-administration': ['admin'],
}

/** By room id. Kept apart from the rooms, whose records go to clients. */
export const joinCodes = perServer(() => new Map<string, string>())

/** What clients get of a room: of one with a customer not all. */
const shown = (room: RoomRecord): RoomRecord => {
  // Only rooms with a customer are cut down: the counts are dropped, and of the customer only his
  // id and status remain.
  if (room.t !== 'l') return room
  const { usersCount: _users, msgs: _messages, v, ...rest } = room as LivechatRoom
  return { ...rest, v: { _id: v._id, status: v.status } } as RoomRecord
}

/** A direct conversation is named after the other user. */
const seenBy = ({ t, name, fname }: SubscriptionRecord, room: RoomRecord) =>
  t === 'd' ? { ...room, name, fname } : shown(room)

/** Joining does not need the permission to preview. */
const mayJoin = (caller: Caller, { t }: RoomRecord) => t === 'c' && caller.hasPermission('view-c-room')

/** All of a room whose change its members hear of. Nobody promises to tell them that there are more of them. */
const told = ({ usersCount: _users, _updatedAt: _time, ...room }: RoomRecord) => room

export const register = (server: Server) => {
  const { data } = server

  // A subscription is personal, so only its own user hears of a change.
  data.subscriptions.onChange((action, subscription) => {
    server.notifyUser(subscription.u._id, 'subscriptions-changed', toldAs(action), subscription)
  })

  data.rooms.onChange((action, room, before) => {
    // Observers of the room get each change, including those filtered out for members below.
    server.emit('room-data-observer', room._id, shown(room))
    // If only the member count or the update time differs, members are not told. Otherwise a
    // single join in a large channel would send a message to everyone in it. Inserted and removed
    // rooms are always announced.
    if (action === 'updated' && before && equal(told(room), told(before))) return
    // Sent per subscription because a direct conversation bears a different name for each side.
    for (const subscription of data.subscriptions.find({ rid: room._id })) {
      server.notifyUser(subscription.u._id, 'rooms-changed', toldAs(action), seenBy(subscription, room))
    }
  })

  // Without a date the reply is the complete list; with one it is what the table reports as
  // changed since then. Callers who are not logged in get an empty list.
  server.method('subscriptions/get', function (since) {
    const own = { 'u._id': this.userId }
    if (!this.userId) return []
    if (since === undefined) return data.subscriptions.find(own)
    check(since, 'date')
    return data.subscriptions.since(since, own)
  })

  server.method('rooms/get', function (since) {
    // Visitors see the default channels if anonymous reading is on, and otherwise nothing. This
    // reply is a plain list even when a date was given.
    if (!this.userId)
      return data.setting('Accounts_AllowAnonymousRead') ? data.rooms.find({ t: 'c', default: true }) : []
    const own = { 'u._id': this.userId }
    // Relies on every subscription having its room; one without would make the whole call fail.
    const all = data.subscriptions
      .find(own)
      .map((subscription) => seenBy(subscription, data.rooms.findOne(subscription.rid)!))
    if (since === undefined) return all
    check(since, 'date')
    // Of a room that he has only left his subscription tells. One that was deleted may be there again.
    const left = data.subscriptions.removedSince(since, own).map(({ rid }) => rid)
    // Looks only among rooms whose subscription this user has lost since the date, so he does not
    // learn of deletions elsewhere.
    const deleted = data.rooms.removedSince(since, { _id: { $in: left } })
    // The comparison is strict: a room updated exactly at the given time is not sent again.
    return {
      update: all.filter(({ _updatedAt }) => _updatedAt! > since),
      remove: deleted.map(({ _id, _deletedAt }) => ({ _id, _deletedAt })),
    }
  })

  server.method('getRoomByTypeAndName', function (type, name) {
    check(type, 'string')
    check(name, 'string')
    // Customer-service rooms have no name, and go by their id.
    const room = data.rooms.findOne(type === 'l' ? { t: type, _id: name } : { t: type, name })
    // A missing room and a forbidden one give the same error, so the reply does not tell which it
    // was. Someone who may join a channel can see it here before he is a member.
    if (!room || !(this.mayRead(room) || mayJoin(this, room)))
      throw new ServerError('error-no-permission', 'No permission')
    return shown(room)
  })

  server.method('getRoomById', function (rid) {
    return shown(this.requireRoom(rid))
  })

  server.rest('GET', 'rooms.info', (request) => {
    request.requireUser()
    return { room: shown(request.requireRoom(request.query.get('roomId'))) }
  })

  server.method('createDirectMessage', function (username) {
    const user = this.requirePermission('create-d')
    const other = data.users.require('user', username, 'username')
    return { rid: directRoom(server, user, other)._id }
  })

  server.method('getRoomRoles', function (rid) {
    check(rid, 'string')
    // Holders of the administration right see the roles of rooms they cannot read. For them an
    // unknown id falls through to requireRoom, like everyone else's.
    const room = (this.hasPermission('view-room-administration') && data.rooms.findOne(rid)) || this.requireRoom(rid)
    // Taking away a member's last role can leave an empty list behind, so those subscriptions are
    // filtered out as well.
    return data.subscriptions
      .find({ rid: room._id, roles: { $exists: true } })
      .flatMap(({ u, roles = [] }) => (roles.length > 0 ? [{ rid: room._id, u, roles }] : []))
  })

  server.method('joinRoom', function (rid, code) {
    const user = this.requireUser()
    check(rid, 'string')
    const room = data.rooms.findOne(rid)
    // Private and direct rooms answer as if they did not exist.
    if (!room || !mayJoin(this, room)) throw invalid('room')
    // The code matters only while the room's flag is set, whatever the map still holds.
    if (room.joinCodeRequired && code !== joinCodes(server).get(rid)) {
      throw new ServerError('error-code-invalid', 'Invalid Room Password')
    }
    if (this.subscription(room._id)) throw new ServerError('error-user-already-in-room', 'You are already in this room')
    addMember(server, user, room)
    // Posted once the membership exists, whereas leaveRoom posts before ending it. The user is
    // thus a member at the time of both messages.
    postSystemMessage(server, room._id, 'uj', user.username ?? '', user)
    return true
  })

  server.method('leaveRoom', function (rid) {
    const user = this.requireUser()
    const subscription = this.requireMember(rid)
    const room = this.requireRoom(rid)
    if (room.t === 'd') throw notAllowed()
    // Only channels and private groups have a right for leaving; rooms of other types need none.
    if (room.t === 'c' || room.t === 'p') this.requirePermission(`leave-${room.t}`)
    // Checked before anything changes, so that a refused departure leaves no message in the room.
    if (isLastOwner(server, subscription)) {
      throw new ServerError(
        'error-you-are-last-owner',
        'You are the last owner. Please set new owner before leaving the room.',
      )
    }
    postSystemMessage(server, room._id, 'ul', user.username ?? '', user)
    removeMember(server, user._id, room._id)
  })

  server.method('eraseRoom', function (rid) {
    // Taken from the table rather than through requireRoom, so administrators can delete rooms
    // they do not read.
    const { _id, t } = data.rooms.require('room', rid)
    this.requirePermission(`delete-${t}` as GrantedPermission, _id)
    // Ordinary users hold the right to delete direct conversations, so membership is what limits
    // it to their own.
    if (t === 'd') this.requireMember(_id)
    deleteRoom(server, _id)
  })

  server.method('openRoom', function (rid) {
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { open: true } })
  })

  server.method('hideRoom', function (rid) {
    // Hiding also clears the alert. The unread counts stay as they are.
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { open: false, alert: false } })
  })

  server.method('toggleFavorite', function (rid, favourite) {
    check(favourite, 'boolean')
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { f: favourite } })
  })

  server.method('readMessages', function (rid) {
    // Resets every unread marker together and moves the time of last reading to now.
    const read = { alert: false, unread: 0, userMentions: 0, groupMentions: 0, ls: new Date() }
    data.subscriptions.update(this.requireMember(rid)._id, { $set: read })
  })

  /** Marks as unread from the given message or, given only a room, from the last message of another user. */
  server.method('unreadMessages', function (first, rid) {
    const user = this.requireUser()
    // The first argument may be absent. Its id then becomes the text "undefined", which matches no
    // message, and the search by room takes over.
    let message = data.messages.findOne(String((first as { _id?: unknown } | undefined)?._id))
    if (!message) {
      const { rid: room } = this.requireMember(rid)
      message = data.messages.find({ rid: room, 'u._id': { $ne: user._id } }, { sort: { ts: -1 }, limit: 1 })[0]
    }
    if (!message) throw new ServerError('error-no-message-for-unread', 'There are no messages to mark unread')
    // Reached only when a message was named, since the search by room already skips the user's
    // own.
    if (message.u._id === user._id) throw actionNotAllowed()
    // Puts the last reading one millisecond before the message: for one sent at 12:00:00.500 it
    // becomes 12:00:00.499, so the message itself counts as newer.
    const unread = { open: true, alert: true, ls: new Date(message.ts.getTime() - 1) }
    // Membership is required in the room of the message found, which need not be the room id
    // passed in.
    data.subscriptions.update(this.requireMember(message.rid)._id, { $set: unread })
  })
}

import type { RoomRecord, SubscriptionRecord, UserRecord } from '../../client/foundation/data/records'
import { type Caller, check, ServerError } from '../caller'
import type { Data } from '../data'
import type { Server } from '../server'
import { post } from './messages'

export const join = (data: Data, { _id, username, name }: UserRecord, room: RoomRecord, roles?: string[]) => {
  const now = new Date()
  data.subscriptions.insert({
    rid: room._id,
    t: room.t,
    name: room.name ?? '',
    fname: room.fname,
    prid: room.prid,
    u: { _id, username, name },
    ts: now,
    ls: now,
    open: true,
    alert: false,
    unread: 0,
    userMentions: 0,
    groupMentions: 0,
    roles,
  })
  data.rooms.update(room._id, { $inc: { usersCount: 1 } })
}

export const joinDefaultRooms = (data: Data, user: UserRecord) => {
  for (const room of data.rooms.find({ default: true })) {
    if (!data.subscriptions.findOne({ rid: room._id, 'u._id': user._id })) join(data, user, room)
  }
}

/** Clients read from it whose conversation it is. */
export const directRoomId = (userIds: string[]) => [...userIds].sort().join('')

/** A direct conversation goes by the name of the other one in it. */
const seenBy = ({ t, name, fname }: SubscriptionRecord, room: RoomRecord) =>
  t === 'd' ? { ...room, name, fname } : room

/** Also those may join who can't look into a room before. */
const mayJoin = (caller: Caller, { t }: RoomRecord) => t === 'c' && caller.hasPermission('view-c-room')

export const rooms = (server: Server) => {
  const { data } = server

  data.subscriptions.onChange((action, subscription) => {
    server.notifyUser(subscription.u._id, 'subscriptions-changed', action, subscription)
  })

  // Whoever joins gets the room by this too, since it counts its members.
  data.rooms.onChange((action, room) => {
    server.emit('room-data-observer', room._id, room)
    for (const subscription of data.subscriptions.find({ rid: room._id })) {
      server.notifyUser(subscription.u._id, 'rooms-changed', action, seenBy(subscription, room))
    }
  })

  server.method('subscriptions/get', function (since) {
    const own = { 'u._id': this.userId }
    if (!this.userId) return []
    if (since === undefined) return data.subscriptions.find(own)
    check(since, 'date')
    return data.subscriptions.since(since, own)
  })

  server.method('rooms/get', function (since) {
    if (!this.userId)
      return data.setting('Accounts_AllowAnonymousRead') ? data.rooms.find({ t: 'c', default: true }) : []
    const own = { 'u._id': this.userId }
    const all = data.subscriptions
      .find(own)
      .map((subscription) => seenBy(subscription, data.rooms.findOne(subscription.rid)!))
    if (since === undefined) return all
    check(since, 'date')
    const left = data.subscriptions.since(since, own).remove.filter(({ rid }) => !this.subscription(rid))
    return {
      update: all.filter(({ _updatedAt }) => _updatedAt! > since),
      remove: left.map(({ rid, _deletedAt }) => ({ _id: rid, _deletedAt })),
    }
  })

  server.method('getRoomByTypeAndName', function (type, name) {
    check(type, 'text')
    check(name, 'text')
    const room = data.rooms.findOne({ t: type, name })
    if (!room || !(this.mayRead(room) || mayJoin(this, room)))
      throw new ServerError('error-no-permission', 'No permission')
    return room
  })

  server.method('getRoomById', function (rid) {
    return this.requireRoom(rid)
  })

  server.method('createDirectMessage', function (username) {
    const user = this.requirePermission('create-d')
    check(username, 'text')
    const other = data.users.findOne({ username })
    if (!other) throw new ServerError('error-invalid-user', 'Invalid user')
    const usernames = [user.username!, username].sort()
    const known = data.rooms.findOne({ t: 'd', usernames })
    if (known) return { rid: known._id }
    const _id = directRoomId([user._id, other._id])
    const room = data.rooms.insert({ _id, t: 'd', usernames, usersCount: 0, msgs: 0, ts: new Date() })
    join(data, user, { ...room, name: username, fname: other.name })
    if (other !== user) {
      // The other one sees the conversation once something is said in it.
      join(data, other, { ...room, name: user.username, fname: user.name })
      data.subscriptions.update({ rid: room._id, 'u._id': other._id }, { $set: { open: false } })
    }
    return { rid: room._id }
  })

  server.method('getRoomRoles', function (rid) {
    const room = this.requireRoom(rid)
    return data.subscriptions
      .find({ rid: room._id, roles: { $exists: true } })
      .flatMap(({ u, roles = [] }) => (roles.length > 0 ? [{ rid: room._id, u, roles }] : []))
  })

  server.method('joinRoom', function (rid, code) {
    const user = this.requireUser()
    check(rid, 'text')
    const room = data.rooms.findOne(rid)
    if (!room || !mayJoin(this, room)) throw new ServerError('error-invalid-room', 'Invalid room')
    if (room.joinCodeRequired && code !== data.joinCodes.get(rid)) {
      throw new ServerError('error-code-invalid', 'Invalid Room Password')
    }
    if (this.subscription(room._id)) throw new ServerError('error-user-already-in-room', 'You are already in this room')
    join(data, user, room)
    post(data, { rid: room._id, t: 'uj', msg: user.username ?? '', u: user })
    return true
  })

  server.method('leaveRoom', function (rid) {
    const user = this.requireUser()
    const { _id, t, roles } = this.requireMember(rid)
    const room = this.requireRoom(rid)
    if (t === 'd') throw new ServerError('error-not-allowed', 'Not allowed')
    if (roles?.includes('owner') && data.subscriptions.find({ rid: room._id, roles: 'owner' }).length === 1) {
      throw new ServerError(
        'error-you-are-last-owner',
        'You are the last owner. Please set new owner before leaving the room.',
      )
    }
    post(data, { rid: room._id, t: 'ul', msg: user.username ?? '', u: user })
    data.subscriptions.remove(_id)
    data.rooms.update(room._id, { $inc: { usersCount: -1 } })
  })

  server.method('openRoom', function (rid) {
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { open: true } })
  })

  server.method('hideRoom', function (rid) {
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { open: false, alert: false } })
  })

  server.method('toggleFavorite', function (rid, favourite) {
    check(favourite, 'flag')
    data.subscriptions.update(this.requireMember(rid)._id, { $set: { f: favourite } })
  })

  server.method('readMessages', function (rid) {
    const read = { alert: false, unread: 0, userMentions: 0, groupMentions: 0, ls: new Date() }
    data.subscriptions.update(this.requireMember(rid)._id, { $set: read })
  })

  /** From a message on, or, with a room alone, from the last message that somebody else wrote there. */
  server.method('unreadMessages', function (first, rid) {
    const user = this.requireUser()
    let message = data.messages.findOne(String((first as { _id?: unknown } | undefined)?._id))
    if (!message) {
      const { rid: room } = this.requireMember(rid)
      message = data.messages.find({ rid: room, 'u._id': { $ne: user._id } }, { sort: { ts: -1 }, limit: 1 })[0]
    }
    if (!message) throw new ServerError('error-no-message-for-unread', 'There are no messages to mark unread')
    if (message.u._id === user._id) throw new ServerError('error-action-not-allowed', 'Not allowed')
    const unread = { open: true, alert: true, ls: new Date(message.ts.getTime() - 1) }
    data.subscriptions.update(this.requireMember(message.rid)._id, { $set: unread })
  })
}

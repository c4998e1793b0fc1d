import type { RoomRecord, SubscriptionRecord, UserRecord } from '../../client/foundation/data/records'
import type { Server } from '../core/server'
import { userRef } from './users'

declare module '../core/hooks' {
  interface ServerHooks {
    memberAdded(user: UserRecord, room: RoomRecord): void
  }
}

/** Clients read the other user's id from it. */
export const directRoomId = (userIds: string[]) => [...userIds].sort().join('')

/** Posts no system message: which one fits is for the caller to say. */
export const addMember = ({ data, hooks }: Server, user: UserRecord, room: RoomRecord, roles?: string[]) => {
  data.subscriptions.insert({
    rid: room._id,
    t: room.t,
    name: room.name ?? '',
    fname: room.fname,
    prid: room.prid,
    u: userRef(user),
    ts: new Date(),
    open: true,
    alert: false,
    unread: 0,
    userMentions: 0,
    groupMentions: 0,
    roles,
  })
  data.rooms.update(room._id, { $inc: { usersCount: 1 } })
  hooks.run('memberAdded', user, room)
}

export const removeMember = ({ data }: Server, userId: string, rid: string) => {
  const subscription = data.subscriptions.findOne({ rid, 'u._id': userId })
  if (!subscription) return
  data.subscriptions.remove(subscription._id)
  data.rooms.update(rid, { $inc: { usersCount: -1 } })
}

export const joinDefaultRooms = (server: Server, user: UserRecord) => {
  const { data } = server
  for (const room of data.rooms.find({ default: true })) {
    if (!data.subscriptions.findOne({ rid: room._id, 'u._id': user._id })) addMember(server, user, room)
  }
}

/** The owner, if there is one, becomes the first member. */
export const createRoom = (server: Server, fields: Partial<RoomRecord> & { t: string }, owner?: UserRecord) => {
  const creator = owner && { u: { _id: owner._id, username: owner.username } }
  const room = server.data.rooms.insert({ usersCount: 0, msgs: 0, ts: new Date(), ...creator, ...fields })
  if (owner) addMember(server, owner, room, ['owner'])
  return server.data.rooms.findOne(room._id)!
}

/** The conversation of two users, which is created if they have none yet. */
export const directRoom = (server: Server, user: UserRecord, other: UserRecord) => {
  const { data } = server
  const _id = directRoomId([user._id, other._id])
  const known = data.rooms.findOne(_id)
  if (known) return known
  const room = createRoom(server, { _id, t: 'd', usernames: [user.username!, other.username!].sort() })
  addMember(server, user, { ...room, name: other.username, fname: other.name })
  if (other._id !== user._id) {
    // The other user sees the conversation only after its first message.
    addMember(server, other, { ...room, name: user.username, fname: user.name })
    data.subscriptions.update({ rid: room._id, 'u._id': other._id }, { $set: { open: false } })
  }
  return room
}

/** A conversation goes by the username of the other one. */
export const renameInDirectRooms = ({ data }: Server, before: string, now: string) => {
  for (const { _id, usernames } of data.rooms.find({ t: 'd', usernames: before })) {
    data.rooms.update(_id, { $set: { usernames: usernames!.map((name) => (name === before ? now : name)) } })
    for (const own of data.subscriptions.find({ rid: _id, name: before })) {
      data.subscriptions.update(own._id, { $set: { name: now } })
    }
  }
}

export const deleteRoom = ({ data }: Server, rid: string) => {
  // While it has members: they are the ones to be told.
  data.rooms.remove(rid)
  data.subscriptions.remove({ rid })
  data.messages.remove({ rid })
}

export const isLastOwner = ({ data }: Server, { rid, roles }: SubscriptionRecord) =>
  roles?.includes('owner') && data.subscriptions.find({ rid, roles: 'owner' }).length === 1

/** The name in the address of a room whose shown name may hold any characters. */
export const slugOf = (name: string) =>
  name
    .toLowerCase()
    .match(/[a-z\d_.]+/g)
    ?.join('-')

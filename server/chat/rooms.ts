import type { RoomRecord, UserRecord } from '../../client/foundation/data/records'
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
  const now = new Date()
  data.subscriptions.insert({
    rid: room._id,
    t: room.t,
    name: room.name ?? '',
    fname: room.fname,
    prid: room.prid,
    u: userRef(user),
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

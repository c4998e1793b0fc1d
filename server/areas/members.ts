/*
 * Lists the members of a room and changes who belongs to it and what they may do: adding,
 * removing, muting, roles, ignoring and blocking. Most changes first settle the caller's right,
 * through `moderate` or the caller's own membership, and then find the other person with
 * requireMembership. Only after that are records updated, and moderation is announced in the room
 * by a system message. Similar methods are registered in loops over their names.
 */
import type { RoomRecord, SubscriptionRecord } from '../../client/foundation/data/records'
import { postSystemMessage } from '../chat/messages'
import { addMember, isLastOwner, removeMember } from '../chat/rooms'
import { userRef } from '../chat/users'
import type { Caller, GrantedPermission } from '../core/caller'
import { check, checkArrayOf } from '../core/check'
import { invalid, notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'

export const permissions = {
  'add-user-to-any-c-room': ['admin'],
  'add-user-to-any-p-room': ['admin'],
  'add-user-to-joined-room': ['admin', 'owner', 'moderator'],
  'mute-user': ['admin', 'owner', 'moderator'],
  'remove-user': ['admin', 'owner', 'moderator'],
  'set-leader': ['admin', 'owner'],
  'set-moderator': ['admin', 'owner'],
  'set-owner': ['admin', 'owner'],
  'view-broadcast-member-list': ['admin', 'owner', 'moderator'],
}

/**
 * Nobody is added to a direct conversation. Elsewhere the permission for any room of that type is
 * enough, while the one for joined rooms also needs a subscription to this room.
 */
const mayAddTo = (caller: Caller, { _id, t }: RoomRecord) =>
  t !== 'd' &&
  (caller.hasPermission(`add-user-to-any-${t}-room` as GrantedPermission) ||
    (caller.subscription(_id) !== undefined && caller.hasPermission('add-user-to-joined-room', _id)))

export const register = (server: Server) => {
  const { data } = server

  /** Returns the subscription of the member whom `field` names. */
  const requireMembership = (rid: string, field: '_id' | 'username', value: unknown) => {
    // The value goes into a selector, where an object could be read as an operator instead of a
    // name or id.
    check(value, 'string')
    const user = data.users.findOne({ [field]: value })
    const subscription = user && data.subscriptions.findOne({ rid, 'u._id': user._id })
    if (!subscription) throw new ServerError('error-user-not-in-room', 'User is not in this room')
    // The user part is built from the current user record, not taken from the subscription.
    return { ...subscription, u: userRef(user) }
  }

  /** Checks that the caller has the permission in a room that is no direct conversation. */
  const moderate = (caller: Caller, permission: GrantedPermission, rid: unknown) => {
    const room = caller.requireRoom(rid)
    if (room.t === 'd') throw notAllowed()
    // The permission is checked for this room, so a role held only there counts. The user it
    // returns is named as the author of the system message.
    return { room, user: caller.requirePermission(permission, room._id) }
  }

  // Call this before a change that takes an owner away, as the room would otherwise be left
  // without one.
  const keepLastOwner = (subscription: SubscriptionRecord) => {
    if (isLastOwner(server, subscription)) {
      throw new ServerError('error-remove-last-owner', 'This is the last owner')
    }
  }

  server.method('getUsersOfRoom', function (rid, showAll, page) {
    this.requireUser()
    const room = this.requireRoom(rid)
    // In a broadcast room, being able to see the room is not enough to see who is in it.
    if (room.broadcast) this.requirePermission('view-broadcast-member-list', room._id)
    check(showAll, 'boolean')
    check(page, 'object')
    const { limit, skip } = page
    check(limit, 'number')
    check(skip, 'number')
    // A set keeps the lookup quick while the filter below goes through all users.
    const members = new Set(data.subscriptions.find({ rid: room._id }).map(({ u }) => u._id))
    // The order follows the name that the client shows, depending on the setting.
    const found = data.users
      .find({}, { sort: { [data.setting('UI_Use_Real_Name') ? 'name' : 'username']: 1 } })
      .filter(({ _id, status }) => members.has(_id) && (showAll || status !== 'offline'))
    // The total is counted before the page is cut out: with 120 members, a skip of 100 and a limit
    // of 50, the page has 20 records and the total is 120.
    return { records: found.slice(skip, skip + limit).map(userRef), total: found.length }
  })

  server.method('addUsersToRoom', function (request) {
    const user = this.requireUser()
    check(request, 'object')
    const { rid, users } = request
    check(rid, 'string')
    checkArrayOf(users, 'string')
    const room = data.rooms.findOne(rid)
    // A room that does not exist is refused like one the caller may not add to.
    if (!room || !mayAddTo(this, room)) throw notAllowed()
    const added = users.map((username) => data.users.findOne({ username }))
    // All names are looked up before anybody is added, so one unknown name leaves the room
    // unchanged.
    if (added.includes(undefined)) throw invalid('username')
    for (const member of added) {
      // People who are members already are passed over without an error or an announcement.
      if (!member || data.subscriptions.findOne({ rid, 'u._id': member._id })) continue
      addMember(server, member, room)
      postSystemMessage(server, rid, 'au', member.username!, user)
    }
    return true
  })

  server.method('removeUserFromRoom', function (request) {
    check(request, 'object')
    const { room, user } = moderate(this, 'remove-user', request.rid)
    const member = requireMembership(room._id, 'username', request.username)
    const { u } = member
    // Must come before the removal, while the subscription and its roles still exist.
    keepLastOwner(member)
    removeMember(server, u._id, room._id)
    postSystemMessage(server, room._id, 'ru', u.username!, user)
    return true
  })

  // Muting and unmuting are mirror images: each names the list to add to and the one to take from.
  for (const [method, type, add, pull] of [
    ['muteUserInRoom', 'user-muted', 'muted', 'unmuted'],
    ['unmuteUserInRoom', 'user-unmuted', 'unmuted', 'muted'],
  ] as const) {
    server.method(method, function (request) {
      check(request, 'object')
      const { room, user } = moderate(this, 'mute-user', request.rid)
      const { username = '' } = requireMembership(room._id, 'username', request.username).u
      // Both lists change in one update, so a name moved by these methods stands in one of them
      // only.
      data.rooms.update(room._id, { $addToSet: { [add]: username }, $pull: { [pull]: username } })
      postSystemMessage(server, room._id, type, username, user)
      return true
    })
  }

  // Registers six methods, from addRoomOwner to removeRoomModerator. The lower-case title serves
  // both as the role and as the end of the permission, such as "set-owner".
  for (const title of ['Owner', 'Leader', 'Moderator'] as const) {
    const role = title.toLowerCase() as Lowercase<typeof title>
    for (const change of ['add', 'remove'] as const) {
      server.method(`${change}Room${title}`, function (rid, userId) {
        const { room, user } = moderate(this, `set-${role}`, rid)
        const member = requireMembership(room._id, '_id', userId)
        const { _id, u, roles } = member
        const adds = change === 'add'
        // Refuses a change without effect: giving a role the member has, or taking one the member
        // lacks.
        if (adds === Boolean(roles?.includes(role))) throw notAllowed()
        // Only taking the owner role can leave a room ownerless; the other roles may disappear
        // entirely.
        if (!adds && role === 'owner') keepLastOwner(member)
        data.subscriptions.update(_id, { [adds ? '$addToSet' : '$pull']: { roles: role } })
        const type = adds ? 'subscription-role-added' : 'subscription-role-removed'
        postSystemMessage(server, room._id, type, u.username!, user, { role })
        return true
      })
    }
  }

  server.method('ignoreUser', function (request) {
    check(request, 'object')
    check(request.ignore, 'boolean')
    // Ignoring is a private matter: it needs membership but no permission, changes only the
    // caller's own subscription and is not announced.
    const own = this.requireMember(request.rid)
    const { u } = requireMembership(own.rid, '_id', request.userId)
    data.subscriptions.update(own._id, { [request.ignore ? '$addToSet' : '$pull']: { ignored: u._id } })
    return true
  })

  for (const [method, change] of [
    ['blockUser', '$set'],
    ['unblockUser', '$unset'],
  ] as const) {
    server.method(method, function (request) {
      check(request, 'object')
      const own = this.requireMember(request.rid)
      const other = requireMembership(own.rid, '_id', request.blocked)
      // Blocking exists only between the two sides of a direct conversation, and not against
      // oneself.
      if (own.t !== 'd' || other._id === own._id) throw notAllowed()
      // Each side gets its own mark: `blocker` on the caller's subscription and `blocked` on the
      // other's. Unblocking removes both fields instead of setting them to false.
      data.subscriptions.update(own._id, { [change]: { blocker: true } })
      data.subscriptions.update(other._id, { [change]: { blocked: true } })
      return true
    })
  }
}

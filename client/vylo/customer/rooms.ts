import { type RoomData, roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'
import { partnerIdIn } from '../../foundation/users/people'

export const linkTo = (room: RoomData) => roomTypes.getRouteLink(room.t ?? '', room)

/**
 * Goes to a room once the server has answered, unless the user has gone on: what a hidden tab holds is inert, and so is
 * what an article covers.
 */
export const enterFrom = (element: Element, room: RoomData) => {
  if (element.isConnected && !element.closest('[inert]')) roomTypes.openRouteLink(room.t ?? '', room)
}

export const avatarOf = (room: RoomData) => roomTypes.getConfig(room.t ?? '')?.getAvatarPath(room)

export const topicOf = ({ rid, _id = '' }: RoomData) => ChatRoom.findOne(rid ?? _id, { fields: { topic: 1 } })?.topic

/** The id of a direct room joins those of its two people. A user found by the server has no room yet. */
export const partnerIdOf = ({ rid, _id }: RoomData) => (rid ? partnerIdIn(rid) : _id)

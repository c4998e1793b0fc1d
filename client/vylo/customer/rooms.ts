import { type RoomData, roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'

export const linkTo = (room: RoomData) => roomTypes.getRouteLink(room.t ?? '', room)

export const avatarOf = (room: RoomData) => roomTypes.getConfig(room.t ?? '')?.getAvatarPath(room)

export const topicOf = ({ rid, _id = '' }: RoomData) => ChatRoom.findOne(rid ?? _id, { fields: { topic: 1 } })?.topic

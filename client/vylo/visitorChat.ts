import { ChatRoom } from '../foundation/data/collections'

/** The visitor's widget can neither join a call nor show a poll. Reactive. */
export const isVisitorChat = (rid: string) => ChatRoom.findOne(rid, { fields: { t: 1 } })?.t === 'l'

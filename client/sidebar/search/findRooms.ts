import type { RoomData } from '../../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription, ownUser } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { RoomManager } from '../../rooms/RoomManager'

export type Found = RoomData & { _id: string }

/** So many are found at once; the server is asked only where there are fewer. */
export const most = 20

interface Wish {
  words: string
  /** Whether people, and whether rooms, may be meant. */
  users: boolean
  rooms: boolean
}

/** What somebody looks for: a "#" before it asks for public rooms alone, an "@" for people. */
export const readWish = (text: string): Wish => {
  const [, sign, words] = /^\s*([#@]?)\s*(.*?)\s*$/.exec(text)!
  return { words, users: sign !== '#', rooms: sign !== '@' }
}

const shownRoom = () => nonreactive(RoomManager.shownRoom)

/** The person's own rooms, unread and lately visited ones first; without a login, the public ones that are here. */
export const ownRooms = (): Found[] => {
  const sort = { unread: -1, ls: -1 } as const
  return accounts.userId() ? ChatSubscription.find({}, { sort }).fetch() : ChatRoom.find({}, { sort }).fetch()
}

/** Looks through rooms in their order, but for the one on the screen, until it has found enough. */
export const findOwn = ({ words, users, rooms }: Wish, own: Found[]) => {
  const contains = new RegExp(escapeRegExp(words), 'i')
  const shown = shownRoom()
  const found: Found[] = []
  for (const room of own) {
    if (found.length === most) break
    const { rid, _id, t, name = '', fname = '' } = room
    const isMeant = (users || t === 'c') && (rooms || t === 'd') && (rid ?? _id) !== shown
    if (isMeant && (contains.test(name) || contains.test(fname))) found.push(room)
  }
  return found
}

/** What the server knows beside the own rooms. */
export const findOthers = async ({ words, users, rooms }: Wish, own: Found[]): Promise<Found[]> => {
  const shown = ChatSubscription.find({ rid: shownRoom() }, { reactive: false }).fetch()
  const known = [...own, ...shown]
  const usernames = known.filter(({ t }) => t === 'd').map(({ name }) => name)
  const exceptions = [nonreactive(ownUser)?.username, ...usernames].filter(Boolean)
  const answer = await realtime.call('spotlight', words, exceptions, {
    users,
    rooms,
  })
  const ids = [shownRoom(), ...own.map(({ rid, _id }) => rid ?? _id)]
  return [
    ...answer.users.map(({ _id, username, name }) => ({ _id, t: 'd', name: username, fname: name })),
    ...answer.rooms.filter(({ _id }) => !ids.includes(_id)),
  ]
}

import { ChatRoom, ChatSubscription, ownUser } from '../../foundation/collections'
import type { RoomRecord, UserRecord } from '../../foundation/records'
import type { RoomData } from '../../foundation/roomTypes'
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
  const [sign] = text
  return { words: text.replace(/^[#@]/, '').trim(), users: sign !== '#', rooms: sign !== '@' }
}

const shownRoom = () => nonreactive(RoomManager.shownRoom)

/** The person's own rooms, but for the one on the screen; without a login, the public ones that are here. */
export const findOwn = ({ words, users, rooms }: Wish): Found[] => {
  const contains = { $regex: escapeRegExp(words), $options: 'i' }
  const selector = {
    $or: [{ name: contains }, { fname: contains }],
    ...(!users && { t: 'c' }),
    ...(!rooms && { t: 'd' }),
  }
  const options = { sort: { unread: -1, ls: -1 }, limit: most, reactive: false } as const
  return nonreactive(accounts.userId)
    ? ChatSubscription.find({ ...selector, rid: { $ne: shownRoom() } }, options).fetch()
    : ChatRoom.find({ ...selector, _id: { $ne: shownRoom() } }, options).fetch()
}

/** What the server knows beside the own rooms. */
export const findOthers = async ({ words, users, rooms }: Wish, own: Found[]): Promise<Found[]> => {
  const shown = ChatSubscription.find({ rid: shownRoom() }, { reactive: false }).fetch()
  const known = [...own, ...shown]
  const usernames = known.filter(({ t }) => t === 'd').map(({ name }) => name)
  const exceptions = [nonreactive(ownUser)?.username, ...usernames]
  const answer = await realtime.call<{ users: UserRecord[]; rooms: RoomRecord[] }>('spotlight', words, exceptions, {
    users,
    rooms,
  })
  const ids = [shownRoom(), ...own.map(({ rid, _id }) => rid ?? _id)]
  return [
    ...answer.users.map(({ _id, username, name }) => ({ _id, t: 'd', name: username, fname: name })),
    ...answer.rooms.filter(({ _id }) => !ids.includes(_id)),
  ]
}

import type { RoomData } from '../../foundation/chat/roomTypes'
import { checkRoom, passing, person } from '../../foundation/data/checks'
import { ChatRoom, ChatSubscription, ownUser } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { RoomManager } from '../../rooms/RoomManager'

export type Found = RoomData & { _id: string }

/** The result limit. The server is queried only if there are fewer local results. */
export const maxResults = 20

interface SearchQuery {
  words: string
  /** Whether to search users, and whether to search rooms. */
  users: boolean
  rooms: boolean
}

/** Parses the search text. A leading "#" limits it to public rooms, an "@" to users. */
export const parseQuery = (text: string): SearchQuery => {
  const [, sign, words] = /^\s*([#@]?)\s*(.*?)\s*$/.exec(text)!
  return { words, users: sign !== '#', rooms: sign !== '@' }
}

const shownRoom = () => nonreactive(RoomManager.shownRoom)

/** The user's rooms, unread and recently visited first. For an anonymous user, the cached public rooms. */
export const ownRooms = (): Found[] => {
  const sort = { unread: -1, ls: -1 } as const
  return accounts.userId() ? ChatSubscription.find({}, { sort }).fetch() : ChatRoom.find({}, { sort }).fetch()
}

/** Returns the first matching rooms up to the limit, skipping the one that is shown. */
export const findOwn = ({ words, users, rooms }: SearchQuery, own: Found[]) => {
  const contains = new RegExp(escapeRegExp(words), 'i')
  const shown = shownRoom()
  const found: Found[] = []
  for (const room of own) {
    if (found.length === maxResults) break
    const { rid, _id, t, name = '', fname = '' } = room
    const isCandidate = (users || t === 'c') && (rooms || t === 'd') && (rid ?? _id) !== shown
    if (isCandidate && (contains.test(name) || contains.test(fname))) found.push(room)
  }
  return found
}

/** Asks the server for matches beyond the user's own rooms. */
export const findOthers = async ({ words, users, rooms }: SearchQuery, own: Found[]): Promise<Found[]> => {
  const shown = ChatSubscription.find({ rid: shownRoom() }, { reactive: false }).fetch()
  const known = [...own, ...shown]
  const usernames = known.filter(({ t }) => t === 'd').map(({ name }) => name)
  const exceptions = [nonreactive(ownUser)?.username, ...usernames].filter(Boolean)
  const found = await realtime.call('spotlight', words, exceptions, { users, rooms })
  const ids = [shownRoom(), ...own.map(({ rid, _id }) => rid ?? _id)]
  return [
    ...passing(person, found.users ?? []).map(({ _id, username, name }) => ({
      _id,
      t: 'd',
      name: username,
      fname: name,
    })),
    ...passing(checkRoom, found.rooms ?? []).filter(({ _id }) => !ids.includes(_id)),
  ]
}

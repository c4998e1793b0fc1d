/*
 * Finds rooms of one kind for a text: communities by a fuzzy search in the user's subscriptions,
 * forums by a substring search in the local room records, joined by the server's finds when the
 * local ones are few. In createGroups an autorun follows both getters and starts or drops the
 * server search, while rooms() picks the matching source and filters it.
 */
import Fuse from 'fuse.js/basic'
import { ChatRoom, ChatSubscription, ownUser } from '../../../foundation/data/collections'
import { escapeRegExp } from '../../../platform/escapeRegExp'
import { autorun, nonreactive, ReactiveVar } from '../../../platform/reactivity'
import { latest } from '../../../platform/requests'
import { type Found, findOthers } from '../../../sidebar/search/findRooms'
import { RT_COMMUNITY } from '../../consts'

export type Kind = 'Community' | 'Forums'

/** The server is asked only where fewer forums are known here. */
const limit = 20

export const findCommunities = (text: string): Found[] => {
  const all = ChatSubscription.find({ t: RT_COMMUNITY }, { sort: { lm: -1 } }).fetch()
  if (!text) return all
  // Fuse sorts by how well the name matches, so the newest-first order of the query is what users
  // see only without a text.
  return new Fuse(all, { keys: ['name'], threshold: 0.4 }).search(text).map(({ item }) => item)
}

const findOwnForums = (text: string): Found[] => {
  // Escaped, so that a typed "c++" is matched literally instead of being read as a pattern.
  const contains = { $regex: escapeRegExp(text), $options: 'i' }
  return ChatRoom.find({ t: 'c', $or: [{ name: contains }, { fname: contains }] }, { sort: { lm: -1 }, limit }).fetch()
}

/** The rooms of one kind that match a text. Forums are looked for on the server too. */
export const createGroups = (kind: () => Kind, text: () => string) => {
  /** Those of the last search that the server has answered. */
  const forums = new ReactiveVar<Found[] | undefined>(undefined)
  const server = latest(findOthers)

  const forget = () => {
    server.drop()
    forums.set(undefined)
  }

  const searchForums = async (words: string) => {
    const own = findOwnForums(words)
    // With 20 own forums the server isn't asked, and rooms() goes back to the local records; with
    // 19 it is.
    if (own.length === limit) return forget()
    try {
      forums.set([...own, ...(await server.run({ words, users: false, rooms: true }, own))])
    } catch (error) {
      console.error(error)
    }
  }

  autorun(() => {
    const words = text()
    // The local search runs before the first await. Outside nonreactive its reads would make this
    // autorun depend on the room records, and a changed room could start another server search.
    if (kind() === 'Forums') nonreactive(() => searchForums(words))
    else forget()
  })

  // An empty answer from the server stands as it is; only undefined falls back to the local
  // forums.
  const found = () => (kind() === 'Community' ? findCommunities(text()) : (forums.get() ?? findOwnForums(text())))

  return {
    // This filter comes after the limit, so fewer rooms than the limit can be left.
    rooms: () => found().filter(({ t, name }) => t !== 'd' && name !== ownUser()?.username),
    loading: server.running,
  }
}

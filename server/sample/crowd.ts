/*
 * Tops up a server that may already hold accounts and rooms. New accounts come first, since the
 * rooms take their owners and members from them; names are combined from fixed lists, so the same
 * starting point gives the same crowd.
 */
import { addMember, createRoom } from '../chat/rooms'
import type { Server } from '../core/server'
import { addSampleUser } from './users'

const size = 120

const firstNames = 'Farah Gus Hana Igor Jill Kofi Lena Milo Noor Otto Pia Quinn'.split(' ')
const lastNames = 'Holm Ito Jung Klein Lopez Moss Novak Okoro Park Quist'.split(' ')
const places = 'lisbon madrid nairobi osaka porto quito riga seoul tunis utrecht vienna warsaw'.split(' ')
const subjects = 'events finance hiring lab legal office sales sports support travel'.split(' ')

/**
 * The first list varies fastest: farah.holm, gus.holm and so on, twelve firsts for each of ten
 * seconds, 120 pairs in all.
 */
const pairs = (firsts: string[], seconds: string[]) =>
  seconds.flatMap((second) => firsts.map((first) => [first, second]))

/** Fills the server up to 120 users and 120 rooms, to page through. The sample accounts are in none of these rooms. */
export const addCrowd = (server: Server) => {
  const { data } = server
  // Skips as many names as there are accounts: with eight present, noor.holm is the first of 112.
  // Those at index 7, 32, 57 and so on are inactive.
  const people = pairs(firstNames, lastNames)
    .slice(data.users.find().length)
    .map(([first, last], index) =>
      addSampleUser(server, `${first}.${last}`.toLowerCase(), `${first} ${last}`, { active: index % 25 !== 7 }),
    )
  // Without new people there would be no owner to pick, as the remainder by zero below is NaN.
  if (people.length === 0) return
  // Discussions and rooms of type 'l' do not count towards the 120.
  const missing = size - data.rooms.find({ t: { $ne: 'l' }, prid: { $exists: false } }).length
  for (const [index, [place, subject]] of pairs(places, subjects).slice(0, Math.max(missing, 0)).entries()) {
    const name = `${place}-${subject}`
    // Two to five neighbours in the list, wrapping round at its end; the first becomes the owner.
    const [owner, ...members] = Array.from({ length: 2 + (index % 4) }, (_, n) => people[(index + n) % people.length])
    const room = createRoom(server, { t: index % 3 ? 'p' : 'c', name, fname: name }, owner)
    for (const member of members) addMember(server, member, room)
  }
}

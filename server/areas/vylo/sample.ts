/*
 * Fills the server with the platform's people, organisations and rooms. Users receive the roles
 * that decide what they may do, and rooms receive a scope, the list of organisations they belong
 * to, which is copied to their subscriptions. fillPlatformSample works in a fixed order: users
 * first, then the scope of rooms that already exist, then the platform's own rooms with scopes of
 * their own. The organisations are exported because the help-desk sample builds on the same ids.
 */
import {
  getCafeteriaRoomId,
  getDuoRoomId,
  getHelpdeskRoomId,
  getKitchenRoomId,
  getReadOnlyCommunityRoomId,
} from '../../../client/vylo/consts'
import type { Community, Organization, Role } from '../../../client/vylo/records'
import type { Server } from '../../core/server'
import { addSampleRoom } from '../../sample/fill'
import type { SampleRoom } from '../../sample/rooms'
import { day, minute } from '../../sample/time'
import { addSampleUser } from '../../sample/users'

export const community: Community = { id: 1, name: 'Northside Entrepreneurs', avatarWebPath: 'pictures/NE.svg' }

const owner = { id: community.id, avatarWebPath: 'pictures/AB.svg' }

export const organizations = {
  accountants: {
    id: 5,
    name: 'Adams & Brook Accountants',
    abbreviation: 'Adams & Brook',
    owner,
    avatarWebPath: 'pictures/AB.svg',
  },
  lawyers: { id: 9, name: 'Cole Legal', owner, avatarWebPath: 'pictures/CL.svg' },
  /** A client of the accountants. */
  bakery: { id: 12, name: 'Fontaine Bakery', owner, avatarWebPath: 'pictures/FB.svg' },
} satisfies Record<string, Organization>

const { accountants, lawyers, bakery } = organizations

/**
 * Gives a new role on each call; cy's manager role is such a role with its type replaced.
 */
const employee = (organization: Organization): Role => ({ type: 'EMPLOYEE', typeStatus: 'ACTIVE', organization })

/** Everybody else is an employee of the accountants. */
const roles: Record<string, Role[]> = {
  cy: [employee(accountants), { ...employee(accountants), type: 'MANAGER' }, employee(lawyers)],
  dee: [employee(accountants), employee(lawyers)],
  flo: [{ type: 'LEGAL_REPRESENTATIVE', typeStatus: 'FOLDER', organization: bakery }],
  nils: [],
}

/**
 * Called without arguments it gives an empty list, as for the community room.
 */
const within = (...listed: Organization[]) => ({ cvpAllowedOrganizations: listed.map(({ id }) => ({ id })) })

/**
 * The keys are the names handed to addSampleRoom. The _id comes from the functions the client uses
 * too, so both sides arrive at the same room. In the help-desk room, cvpPartner is what lets the
 * accountants' staff act as agents; without it requireAgent refuses everybody.
 */
const rooms: Record<string, SampleRoom> = {
  'adams-brook-kitchen': {
    fname: 'Adams & Brook team',
    _id: getKitchenRoomId(accountants.id),
    t: 'w',
    ...within(accountants),
    members: ['ben', 'ann', 'cy', 'dee', 'eve'],
    transcript: ['ben: The VAT returns are due on the 20th.', 'ann: Mine are out, all but the bakery.'],
    idle: 40 * minute,
  },
  'adams-brook-cafeteria': {
    fname: 'Coffee corner',
    _id: getCafeteriaRoomId(accountants.id),
    t: 'a',
    ...within(accountants),
    members: ['eve', 'ann', 'ben', 'cy', 'dee'],
    transcript: ['eve: There is cake on the second floor.'],
    idle: day,
  },
  'cole-legal-kitchen': {
    fname: 'Cole Legal team',
    _id: getKitchenRoomId(lawyers.id),
    t: 'w',
    ...within(lawyers),
    members: ['cy', 'dee'],
    transcript: ['cy: The lease is ready to be signed.', 'dee: I will take it along tomorrow.'],
    idle: 200 * minute,
  },
  'fontaine-bakery-duo': {
    fname: 'Bakery accounts',
    _id: getDuoRoomId(bakery.id),
    t: 'x',
    ...within(accountants, bakery),
    members: ['ben', 'ann', 'flo'],
    transcript: ['ann: Could you send the invoices for the new oven?', 'flo: You will have them tonight.'],
    idle: 70 * minute,
  },
  'fontaine-bakery-helpdesk': {
    fname: 'Bakery support',
    _id: getHelpdeskRoomId(bakery.id),
    t: 'h',
    cvpPartner: { id: accountants.id },
    ...within(accountants, bakery),
    members: ['ben', 'ann', 'flo'],
    transcript: [
      'flo: I cannot upload my bank statements.',
      'ben: Which message do you get?',
      'flo: It says that the file is too large.',
      'ben: Thank you, we are looking into it.',
    ],
    idle: 30 * minute,
  },
  'northside-entrepreneurs': {
    fname: community.name,
    _id: getReadOnlyCommunityRoomId(community.id),
    t: 'v',
    ro: true,
    topic: 'News and meetings for the businesses of the district.',
    ...within(),
    members: ['admin', 'ann', 'ben', 'cy', 'dee', 'eve', 'flo', 'nils'],
    transcript: ['admin: Our breakfast for new businesses is on the first Tuesday of the month.'],
    idle: 2 * day,
  },
}

export const fillPlatformSample = (server: Server) => {
  const { data } = server
  // Without it, rooms are shown by the names in their addresses.
  data.setSetting('UI_Allow_room_names_with_special_chars', true)
  // Both must exist before the users are filled below, or they would have no cvpData.
  addSampleUser(server, 'flo', 'Flo Fontaine')
  addSampleUser(server, 'nils', 'Nils Novak')
  // Replaces the users with extended copies. Roles fall back to an employee of the accountants
  // only for names that are not listed: nils has an empty list, which ?? keeps, so he belongs to
  // no organisation. The ids follow the position, starting at 100.
  data.users.fill(
    data.users.find().map((user, index) => ({
      ...user,
      ...(user.username === 'ann' && { defaultRoom: 'channel/general' }),
      cvpData: {
        id: 100 + index,
        firstName: user.name?.split(' ')[0],
        roles: roles[user.username ?? ''] ?? [employee(accountants)],
        memberOfCommunities: [community],
      },
    })),
  )

  // Public channels are listed under every organisation.
  const scoped = <T extends { t: string }>(record: T) =>
    record.t === 'c' ? record : { ...record, ...within(accountants) }
  // Has to run before the platform's rooms are added, since it would overwrite their scopes with
  // the accountants alone.
  data.rooms.fill(data.rooms.find().map(scoped))
  data.subscriptions.fill(data.subscriptions.find().map(scoped))
  for (const [name, room] of Object.entries(rooms)) {
    const rid = addSampleRoom(server, name, room)
    const cvpCommunity = room.t === 'v' ? { id: community.id } : undefined
    // The subscriptions get the scope in a separate step, and those of the community room also
    // learn their community. For other rooms cvpCommunity is undefined.
    data.subscriptions.update(
      { rid },
      { $set: { cvpAllowedOrganizations: room.cvpAllowedOrganizations, cvpCommunity } },
    )
  }

  // This scope lists the organisations of both members, as the memberAdded hook would work it out:
  // 5 from ann and 12 from flo.
  const rid = addSampleRoom(server, 'ann-flo', {
    t: 'd',
    ...within(accountants, bakery),
    members: ['ann', 'flo'],
    transcript: [
      'flo: Is the van an expense or an investment?',
      'ann: An investment. We write it off over five years.',
    ],
    idle: 150 * minute,
  })
  // Each member's subscription describes the other side: ann sees the bakery as a client, flo sees
  // the accountants as her fiduciary.
  const sides = {
    ann: { cvpType: 'client', cvpClient: { name: bakery.name } },
    flo: { cvpType: 'fiduciary', cvpFiduciary: { name: accountants.name } },
  }
  for (const [username, side] of Object.entries(sides)) {
    // Filtering by username as well as room keeps the two descriptions apart; by room alone, the
    // second would overwrite or join the first.
    data.subscriptions.update({ rid, 'u.username': username }, { $set: { ...side, ...within(accountants, bakery) } })
  }
}

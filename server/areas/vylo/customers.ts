/*
 * Fills the server with customers, communities and service rooms, and lets customers open a room
 * with a service. The sample adds the user gus, then memberships, rooms and the fields on
 * subscriptions and users that refer to them. getMyFiduciaryServices lists the services of an
 * owner; createServiceChannel takes the id of one of them and finds or makes the room for one
 * client organisation.
 */
import { getDuoRoomId, getHelpdeskRoomId, getReadOnlyCommunityRoomId } from '../../../client/vylo/consts'
import type { Community, Role } from '../../../client/vylo/records'
import { addMember, createRoom } from '../../chat/rooms'
import { check } from '../../core/check'
import { notAllowed, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { addSampleRoom } from '../../sample/fill'
import type { SampleRoom } from '../../sample/rooms'
import { day, minute } from '../../sample/time'
import { addSampleUser } from '../../sample/users'
import { community, organizations } from './sample'

const { bakery, lawyers } = organizations

export const communities: Community[] = [
  community,
  { id: 2, name: 'Food Makers', avatarWebPath: 'pictures/FM.svg' },
  { id: 3, name: 'Green Business', avatarWebPath: 'pictures/GB.svg' },
]

const members = ['gus', 'flo', 'nils']

/**
 * The room's id comes from the community's id, so sample can work it out again when it marks the
 * subscriptions.
 */
const communityRoom = ({ id, name }: Community) => ({
  _id: getReadOnlyCommunityRoomId(id),
  t: 'v',
  fname: name,
  members,
})

/**
 * cvpOrganization is what servicesOf searches by: it compares the id of the organisation's owner.
 */
const service = (fname: string) => ({ t: 's', fname, cvpOrganization: lawyers, members: ['dee'], idle: 9 * day })

const rooms: Record<string, SampleRoom> = {
  'food-makers': {
    ...communityRoom(communities[1]),
    topic: 'Bakers, brewers and caterers help each other.',
    transcript: ['nils: Who shares a stall at the spring market?', 'gus: We do, if there is a socket for the oven.'],
    idle: day,
  },
  'green-business': {
    ...communityRoom(communities[2]),
    topic: 'Less energy, less waste, lower bills.',
    transcript: ['gus: Our solar panels have paid for themselves in six years.'],
    idle: 4 * day,
  },
  'local-suppliers': {
    fname: 'Local suppliers',
    topic: 'Who delivers what, and how well.',
    members: ['gus', 'flo'],
    transcript: ['gus: The mill now delivers on Saturdays too.'],
    idle: 300 * minute,
  },
  contracts: {
    ...service('Contracts and leases'),
    description: 'Have it read before you sign it.',
    transcript: ['dee: The model lease is up to date.'],
  },
  'unpaid-invoices': {
    ...service('Unpaid invoices'),
    description: 'From a friendly reminder to the court.',
    transcript: ['dee: The new interest rate applies from this month.'],
  },
}

export const hints = () => ['                   gus is a customer in one organisation and staff in another']

export const sample = (server: Server) => {
  const { data } = server
  // Expects the user to exist. gus is therefore added before the lookups below.
  const find = (username: string) => data.users.findOne({ username })!
  const roles: Role[] = [
    { type: 'LEGAL_REPRESENTATIVE', typeStatus: 'FOLDER', organization: bakery },
    { type: 'EMPLOYEE', typeStatus: 'ACTIVE', organization: lawyers },
  ]
  addSampleUser(server, 'gus', 'Gus Garnier', { status: 'online', cvpData: { id: 200, firstName: 'Gus', roles } })
  const customers = { 'u.username': { $in: members } }

  const [duo, helpdesk] = [getDuoRoomId(bakery.id), getHelpdeskRoomId(bakery.id)]
  // Both rooms must be there already, as nothing here creates them.
  for (const username of ['gus', 'admin', 'eve']) addMember(server, find(username), data.rooms.findOne(duo)!)
  addMember(server, find('gus'), data.rooms.findOne(helpdesk)!)
  data.subscriptions.update({ ...customers, rid: duo }, { $set: { f: true } })
  data.subscriptions.update({ ...customers, rid: helpdesk }, { $set: { unread: 1, alert: true } })

  for (const [name, room] of Object.entries(rooms)) {
    const rid = addSampleRoom(server, name, room)
    // Here a service's own room points to itself; a room from createServiceChannel points to the
    // service it was made for.
    if (room.t === 's') data.subscriptions.update({ rid }, { $set: { cvpService: { _id: rid, name: room.fname } } })
  }
  // Includes the community from ./sample, whose room isn't among the rooms above.
  for (const { id } of communities) {
    const rid = getReadOnlyCommunityRoomId(id)
    data.subscriptions.update({ ...customers, rid }, { $set: { cvpCommunity: { id } } })
  }
  for (const { _id, cvpData } of members.map(find)) {
    // Spreading cvpData keeps fields such as roles, which $set on the whole object would otherwise
    // drop.
    data.users.update(_id, { $set: { cvpData: { ...cvpData, memberOfCommunities: communities } } })
  }
  const partners = { t: 'd', members: ['ben', 'flo'], idle: 3 * day }
  addSampleRoom(server, 'ben-flo', { ...partners, transcript: ['ben: Your annual accounts are ready to be signed.'] })
}

/** Lets customers reach the services of the organisations that their fiduciary owns. */
export const register = (server: Server) => {
  const { data } = server
  const servicesOf = (ownerId: number) => data.rooms.find({ t: 's', 'cvpOrganization.owner.id': ownerId })

  server.method('getMyFiduciaryServices', function (ownerId) {
    const roles = this.requireUser().cvpData?.roles
    check(ownerId, 'number')
    // The caller needs a role in at least one organisation with this owner; a user without roles
    // is refused.
    if (!roles?.some(({ organization }) => organization.owner?.id === ownerId)) throw notAllowed()
    return servicesOf(ownerId).map(({ _id, fname, description = '' }) => ({ _id, name: fname!, description }))
  })

  // Each client organisation has a room of its own with a service's employees.
  server.method('createServiceChannel', function (serviceId, organizationId) {
    const user = this.requireUser()
    check(organizationId, 'number')
    const owner = user.cvpData?.roles?.find(({ organization }) => organization.id === organizationId)?.organization
      .owner
    // A caller without a role in the organisation and an organisation without an owner end in the
    // same error.
    if (!owner) throw notAllowed()
    // Searching the owner's services alone means that the id of another owner's service counts as
    // not existing.
    const service = servicesOf(owner.id).find(({ _id }) => _id === serviceId)
    if (!service) throw new ServerError('SERVICE_DOES_NOT_EXIST')

    // A service named 'leases' and organisation 7 give 'leases-for-7'. The name identifies the
    // room, so a second call finds it again instead of creating another.
    const name = `${service.name}-for-${organizationId}`
    const cvpAllowedOrganizations = [{ id: service.cvpOrganization!.id }, { id: organizationId }]
    const room =
      data.rooms.findOne({ t: 's', name }) ??
      createRoom(server, { t: 's', name, fname: service.fname, cvpAllowedOrganizations })
    // Brings in the caller and the members of the service's room. Those already there are skipped,
    // so a later call adds just the people who are still missing.
    for (const id of [user._id, ...data.subscriptions.find({ rid: service._id }).map(({ u }) => u._id)]) {
      if (!data.subscriptions.findOne({ rid: room._id, 'u._id': id })) addMember(server, data.users.findOne(id)!, room)
    }
    // Comes after the loop, so that the subscriptions just added get the mark too.
    data.subscriptions.update({ rid: room._id }, { $set: { cvpService: { _id: service._id, name: service.fname } } })
    return { t: room.t, name }
  })
}

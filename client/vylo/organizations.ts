/*
 * Answers who a user is to the organisations: it reads the profile kept as cvpData on the user's
 * record, and finds out whether a user belongs to the partner organisation of a help desk room.
 * That check goes from the room to its partner's id and on to the user's organisations, and a
 * missing link on the way gives false.
 */
import { ChatRoom, Users } from '../foundation/data/collections'
import { getUserOrganizations } from '../foundation/users/organizations'
import { accounts } from '../platform/accounts'
import { platformImage } from './config'
import { RT_HELPDESK } from './consts'
import type { Organization, Pictured, Role } from './records'

/** A user's platform profile, by default the own one. Reactive. */
export const profileOf = (userId = accounts.userId()) =>
  Users.findOne(userId ?? '', { fields: { cvpData: 1 } })?.cvpData

/** False until the profile has arrived. Reactive. */
export const hasNoRoles = () => profileOf()?.roles?.length === 0

/** The first role in each organisation. */
export const distinctRoles = (roles: Role[] = []) =>
  roles.filter((role) => role === roles.find(({ organization }) => organization.id === role.organization.id))

/**
 * An empty abbreviation counts as none, hence || and not ??.
 */
export const organizationName = ({ abbreviation, name }: Pick<Organization, 'abbreviation' | 'name'>) =>
  abbreviation || name

export const pictureOf = (record: Pictured | undefined) => platformImage(record?.avatarUrl, record?.avatarWebPath)

interface Who {
  userId: string | null
}

/**
 * Without an id, as when no room was found, the answer is false before the user's organisations
 * are read.
 */
const isUserEmployeeInOrganization = ({ userId, organizationId }: Who & { organizationId?: number }) =>
  Boolean(organizationId) && getUserOrganizations({ userId }).some(({ id }) => id === organizationId)

export const isUserHelpdeskAgentInRoom = ({ userId, roomId }: Who & { roomId: string }) => {
  // The type is part of the query, so the id of another kind of room finds nothing.
  const room = ChatRoom.findOne({ _id: roomId, t: RT_HELPDESK }, { fields: { cvpPartner: 1 } })
  return isUserEmployeeInOrganization({ userId, organizationId: room?.cvpPartner?.id })
}

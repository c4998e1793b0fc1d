import { listOf, number, record, type Shape, title, wholeText } from '../data/checks'
import { Users } from '../data/collections'

export interface Pictured {
  avatarUrl?: string
  /** Under `CVP_API_URL`. */
  avatarWebPath?: string
}

export interface Organization extends Pictured {
  id: number
  name: string
  abbreviation?: string
  /** The fiduciary that owns it. Its id is that of the community whose news the organisation gets. */
  owner?: Pictured & { id: number }
}

export interface Role {
  type: string
  typeStatus?: string
  organization: Organization
}

export interface Community extends Pictured {
  id: number
  name?: string
}

interface PlatformProfile {
  id: number
  firstName?: string
  /** Absent while the profile is being filled; empty for a user without an organisation. */
  roles?: Role[]
  memberOfCommunities?: Community[]
}

const identity: Shape<Community> = [
  [number, 'id'],
  [title, 'name'],
  [wholeText, 'avatarUrl', 'avatarWebPath'],
]
const community = record<Community>(identity, ['id'])
const organization = record<Organization>([...identity, [title, 'abbreviation'], [community, 'owner']], ['id'])
const role = record<Role>(
  [
    [title, 'type', 'typeStatus'],
    [organization, 'organization'],
  ],
  ['organization'],
)

export const profileShape: Shape<PlatformProfile> = [
  [title, 'firstName'],
  [listOf(role), 'roles'],
  [listOf(community), 'memberOfCommunities'],
]

declare module '../data/records' {
  interface UserRecord {
    cvpData?: PlatformProfile
  }
}

/** The organisations in which a user has a role, each once, in the order of the roles. Reactive. */
export const getUserOrganizations = ({ userId }: { userId?: string | null }) => {
  const roles = Users.findOne(userId ?? '', { fields: { cvpData: 1 } })?.cvpData?.roles ?? []
  const all = roles.flatMap(({ organization }) => organization ?? [])
  return all.filter(({ id }, index) => all.findIndex((other) => other.id === id) === index)
}

import { Users } from '../data/collections'

export interface Organization {
  id: number
  name: string
  abbreviation?: string
}

export interface PlatformRole {
  organization: Organization
}

/** What the organisation platform knows of a user. */
export interface PlatformProfile {
  roles?: PlatformRole[]
}

declare module '../data/records' {
  interface UserRecord {
    cvpData?: PlatformProfile
  }
}

/** The organisations in which a user has a role, each once, in the order of the roles. Reactive. */
export const getUserOrganizations = ({ userId }: { userId: string | null }) => {
  const roles = Users.findOne(userId ?? '', { fields: { cvpData: 1 } })?.cvpData?.roles ?? []
  const all = roles.flatMap(({ organization }) => organization ?? [])
  return all.filter(({ id }, index) => all.findIndex((other) => other.id === id) === index)
}

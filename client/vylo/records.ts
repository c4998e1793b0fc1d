import type { Organization } from '../foundation/users/organizations'
import type { ROOM_TYPE_CLIENT, ROOM_TYPE_EMPLOYEE, ROOM_TYPE_FIDUCIARY } from './consts'

export type { Community, Organization, Pictured, Role } from '../foundation/users/organizations'

export interface CallRecord {
  /** Also the name of the conference. */
  id: string
  status: string
  startedAt: Date
  endedAt?: Date
  activeUsers?: { _id: string; name?: string }[]
  joinedUsers?: { _id: string; name?: string }[]
}

export interface Banner {
  id: string
  priority?: number
  /** Keys of texts. */
  title?: string
  text?: string
  textArguments?: string[] | null
  modifiers?: string[]
  link?: string
  read?: boolean
}

declare module '../foundation/data/records' {
  interface UserRecord {
    banners?: Record<string, Banner>
  }

  interface RoomRecord {
    /** The organisation that serves a help desk. */
    cvpPartner?: { id: number }
    cvpCall?: CallRecord
    /** The organisations in whose scope the room is listed. */
    cvpAllowedOrganizations?: { id: number }[]
    cvpOrganization?: Organization
  }

  interface SubscriptionRecord {
    /** What the other side of a conversation is to the user. */
    cvpType?: typeof ROOM_TYPE_FIDUCIARY | typeof ROOM_TYPE_CLIENT | typeof ROOM_TYPE_EMPLOYEE
    cvpClient?: { name: string; abbreviation?: string }
    cvpFiduciary?: { name: string }
    cvpService?: { _id: string; name: string }
    cvpCommunity?: { id: number }
    cvpAllowedOrganizations?: { id: number }[]
  }

  interface MessageRecord {
    /** The primary subtag of the sender's language. */
    language?: string
    cvpCall?: CallRecord
  }
}

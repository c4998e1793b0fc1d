/*
 * Describes the data that browsing and creating rooms exchange with the server, and adds it to the
 * typed registries of methods, settings, permissions, routes, hooks and endpoints. It holds types
 * alone, so nothing here runs; a name that is missing or misspelt shows up when the types are
 * checked.
 */
import type { RoomRecord, TokenpassRequirement, UserRecord } from '../foundation/data/records'
import type { Organization } from '../foundation/users/organizations'
import type { AvatarChoice } from '../shell/forms/avatarChoice'

export interface BrowseRequest {
  text: string
  workspace: 'local' | 'external'
  type: 'channels' | 'users'
  sortBy: string
  sortDirection: 'asc' | 'desc'
  limit: number
  page: number
}

export interface DirectoryUser extends UserRecord {
  federation?: { origin?: string }
}

/**
 * The optional keys are left out where they don't apply, rather than sent empty.
 */
export interface RoomExtras {
  broadcast: boolean
  encrypted: boolean
  tokenpass?: TokenpassRequirement
  cvpOrganization?: Organization
  cvpAllowedOrganizations?: Organization[]
}

export interface CreatedRoom {
  rid: string
  name: string
}

/**
 * Shared by both methods that make a room, which lets createRoom pick the method by a condition
 * and pass one list of arguments. They go by position, so their order here must be that of the
 * call.
 */
type Creation = [
  name: string,
  members: string[],
  readOnly: boolean,
  customFields: object,
  extras: RoomExtras,
  avatar: AvatarChoice | null,
]

declare module '../platform/methods' {
  interface Methods {
    browseChannels(request: BrowseRequest): { results?: (RoomRecord | DirectoryUser)[] } | undefined
    createChannel(...creation: Creation): CreatedRoom
    createPrivateGroup(...creation: Creation): CreatedRoom
    roomNameExists(name: string): boolean
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Accounts_Directory_DefaultView: BrowseRequest['type']
    FEDERATION_Enabled: boolean
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'view-full-other-user-info': true
  }
}

declare module '../platform/router' {
  interface Routes {
    directory: true
    invite: true
    'register-secret-url': true
  }
}

declare module '../foundation/hooks' {
  interface Hooks {
    aftercreateCombined(room: { _id: string; name: string }): void
  }
}

/**
 * The answers have optional fields, so callers must treat a missing one as a refusal.
 */
declare module '../foundation/network/rest' {
  interface Endpoints {
    'POST v1/useInviteToken': { room?: RoomRecord }
    'POST v1/validateInviteToken': { success?: boolean; valid?: boolean }
  }
}

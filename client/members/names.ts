/*
 * Describes to the type checker what the member pages exchange with the server and which settings
 * and permissions they read. There is nothing here that runs: the module declarations merge into
 * the interfaces of the platform and foundation, so a misspelt method, setting or permission fails
 * to compile. A new server method or permission has to be declared in such a block before calls to
 * it are accepted.
 */
import type { UserRef } from '../foundation/data/records'
import type { Invite } from './InviteLink'

/** What the user form sends. With an `_id` it changes that user, and what is left out stays as it is. */
export interface UserFields {
  _id?: string
  name?: string
  username?: string
  statusText?: string
  email: string
  verified: boolean
  password: string
  /**
   * Sent as true together with requirePasswordChange when the creator can't choose a password for
   * a new user.
   */
  setRandomPassword?: boolean
  requirePasswordChange?: boolean
  joinDefaultChannels: boolean
  sendWelcomeEmail: boolean
  roles: string[]
}

declare module '../platform/methods' {
  interface Methods {
    addUsersToRoom(request: { rid: string; users: string[] }): boolean
    getUsersOfRoom(
      rid: string,
      showAll: boolean,
      page: { limit: number; skip: number },
    ): { records: UserRef[]; total: number }
    removeUserFromRoom(member: { rid: string; username: string }): boolean
    muteUserInRoom(member: { rid: string; username: string }): boolean
    unmuteUserInRoom(member: { rid: string; username: string }): boolean

    addRoomLeader(rid: string, userId: string): boolean
    addRoomModerator(rid: string, userId: string): boolean
    addRoomOwner(rid: string, userId: string): boolean
    removeRoomLeader(rid: string, userId: string): boolean
    removeRoomModerator(rid: string, userId: string): boolean
    removeRoomOwner(rid: string, userId: string): boolean

    blockUser(request: { rid: string; blocked: string }): boolean
    unblockUser(request: { rid: string; blocked: string }): boolean
    ignoreUser(request: { rid: string; userId: string; ignore: boolean }): boolean

    deleteUser(userId: string): boolean
    /**
     * Typed without a result, so its success can't be read from a truthy answer as with the
     * methods around it.
     */
    insertOrUpdateUser(fields: UserFields): void
    setAdminStatus(userId: string, admin: boolean): boolean
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Accounts_CustomFieldsToShowInUserInfo: string
    /**
     * The value completes the text key Delete_User_Warning_, so each one needs a text of its own.
     */
    Message_ErasureType: 'Keep' | 'Delete' | 'Unlink'
    UI_Click_Direct_Message: boolean
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'assign-admin-role': true
    'create-user': true
    'delete-user': true
    'edit-other-user-active-status': true
    'edit-other-user-info': true
    'edit-other-user-password': true
    'mute-user': true
    'set-leader': true
    'set-moderator': true
    'set-owner': true
    'view-broadcast-member-list': true
    'view-full-other-user-info': true
  }
}

declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/users.info': { user: unknown }
    'POST v1/findOrCreateInvite': Invite | undefined
  }
}

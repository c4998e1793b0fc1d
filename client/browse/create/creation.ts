/*
 * Holds the draft of a new room, the rules that tie its fields together, and the call that makes
 * the room. The dialog uses the same needsTokens as createRoom, so a requirement is sent under the
 * condition under which it could be edited.
 */
import type { TokenpassRequirement, UserRef } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { getUserOrganizations } from '../../foundation/users/organizations'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import type { RoomExtras } from '../names'

export interface Draft {
  name: string
  isPrivate: boolean
  readOnly: boolean
  broadcast: boolean
  encrypted: boolean
  members: UserRef[]
  organizationId: number | ''
  avatar: AvatarChoice
  tokensRequired: boolean
  tokenpass: TokenpassRequirement
}

export const ownOrganizations = () => getUserOrganizations({ userId: accounts.userId() })

export const mayEncrypt = ({ isPrivate, broadcast }: Draft) => isPrivate && !broadcast

export const needsTokens = ({ isPrivate, tokensRequired }: Draft) =>
  isPrivate && tokensRequired && Boolean(settings.get('API_Tokenpass_URL'))

/** Sends only what applies to the chosen kind of room, whatever the hidden fields still hold. */
export const createRoom = (draft: Draft) => {
  // `encrypted` is passed on as it stands; the dialog's setSwitch has cleared it where mayEncrypt
  // doesn't hold.
  const { name, isPrivate, readOnly, broadcast, encrypted, avatar } = draft
  // For a public room this is false, and for '' or an organization the user isn't in it is
  // undefined; spreading either adds no keys to the extras.
  const organization = isPrivate && ownOrganizations().find(({ id }) => id === draft.organizationId)
  const extras: RoomExtras = {
    broadcast,
    encrypted,
    ...(needsTokens(draft) && { tokenpass: draft.tokenpass }),
    ...(organization && { cvpOrganization: organization, cvpAllowedOrganizations: [organization] }),
  }
  const members = draft.members.map(({ username }) => username!)
  // null tells the server that no picture was chosen.
  const picture = avatar.service === 'initials' ? null : avatar
  return realtime.call(isPrivate ? 'createPrivateGroup' : 'createChannel', name, members, readOnly, {}, extras, picture)
}

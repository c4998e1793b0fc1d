/*
 * Holds the logic behind the user form: start values, checks and saving. `valuesOf` gives the form
 * its values, and `saveUser` uses it again to compare what the form began with and what the server
 * holds now. The remaining differences go out in one call, `insertOrUpdateUser`, and a chosen
 * picture in a call of its own. `findErrors` has to run before saving, since `saveUser` checks
 * nothing itself.
 */
import type { UserRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { realtime } from '../../platform/realtime'
import { handleError } from '../../shell/errors'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import type { Errors } from '../../shell/forms/createForm'
import { rebased } from '../../shell/forms/rebased'
import { toast } from '../../shell/overlays/toasts'
import { fetchUser } from '../card/userDetails'
import type { UserFields } from '../names'

export type UserValues = Required<Omit<UserFields, '_id'>>

/**
 * Without a user these are the defaults for a new one: a random password, a demanded change, the
 * default channels and a welcome email. The set removes roles that are listed twice.
 */
export const valuesOf = (user: UserRecord | undefined): UserValues => {
  const setsPassword = hasPermission('edit-other-user-password')
  return {
    name: user?.name ?? '',
    username: user?.username ?? '',
    statusText: user?.statusText ?? '',
    email: user?.emails?.[0]?.address ?? '',
    verified: user?.emails?.[0]?.verified ?? false,
    password: '',
    // Whoever can't set a password has a random one sent.
    setRandomPassword: !user || (setsPassword && Boolean(user.setRandomPassword)),
    requirePasswordChange: !user || Boolean(user.requirePasswordChange),
    joinDefaultChannels: !user,
    sendWelcomeEmail: !user,
    roles: [...new Set(user?.roles)],
  }
}

/**
 * An entry is a message or a falsy value for no error. Blanks alone count as empty, because
 * `saveUser` trims them away.
 */
export const findErrors = ({ name, username, email, roles }: UserValues): Errors<UserValues> => {
  const required = (label: string) => t('error-the-field-is-required', { field: t(label) })
  return {
    name: settings.get('Accounts_RequireNameForSignUp') && !name.trim() && required('Name'),
    username: !username.trim() && required('Username'),
    email: !email.trim() && required('Email'),
    roles: roles.length === 0 && required('Roles'),
  }
}

const changeAvatar = async ({ service, blob, contentType }: AvatarChoice, userId: string) => {
  if (service === 'initials') await realtime.call('resetAvatar', userId)
  else await realtime.call('setAvatarFromService', blob, contentType, service, userId)
  toast.success(t('Avatar_changed_successfully'))
  callbacks.run('userAvatarSet', service)
}

/** Creates a user or changes the one `shown`, and returns what was sent. */
export const saveUser = async (edited: UserValues, shown?: UserRecord, avatar?: AvatarChoice) => {
  // Others may have changed the user since, and nearly all fields are sent.
  const user = shown && (await fetchUser({ userId: shown._id }))
  // The three arguments are what was entered, what the form began with and what the server has
  // now.
  const values = rebased(edited, valuesOf(shown), valuesOf(user))
  const fields: UserFields = { ...values, ...(user && { _id: user._id }) }
  // Trimming comes before the comparison: a stored name `Ben` entered as `Ben ` counts as
  // unchanged and is left out below.
  for (const key of ['name', 'username', 'statusText', 'email', 'password'] as const) fields[key] = values[key].trim()
  for (const key of ['name', 'username', 'statusText', 'setRandomPassword', 'requirePasswordChange'] as const) {
    if (fields[key] === user?.[key]) delete fields[key]
  }
  // Whoever doesn't see the switch must not lift the demand for a new password.
  if (user && !hasPermission('edit-other-user-password')) delete fields.requirePasswordChange
  // Not awaited: a picture that fails is reported by itself and doesn't stop the other fields from
  // being saved.
  if (avatar && user) changeAvatar(avatar, user._id).catch(handleError)
  // If this fails, the error goes to the caller, and neither the message of success nor the lookup
  // of a new user follows.
  await realtime.call('insertOrUpdateUser', fields)
  toast.success(t(user ? 'User_updated_successfully' : 'User_added_successfully'))
  if (avatar && !user) {
    // Without the new user's id, the picture would become the caller's own.
    fetchUser({ username: fields.username })
      .then(({ _id }) => changeAvatar(avatar, _id))
      .catch(handleError)
  }
  // Contains `_id` only for an existing user; the card relies on it to load that user again.
  return fields
}

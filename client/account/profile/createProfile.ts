/*
 * Keeps the state of the profile page and saves it. The texts and custom fields live in the form,
 * while the passwords, the pending picture and the answer about the username are separate reactive
 * variables. Saving starts at the form's save, which goes straight to send or first through a
 * password dialog that calls send with the digest. canSave tells the page whether the present
 * state may be saved, and send compares with the stored texts again to pass on only what differs.
 */
import { ownUser } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { autorun, computed, ReactiveVar, session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { handleError } from '../../shell/errors'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import { createForm } from '../../shell/forms/createForm'
import type { Binding } from '../../shell/forms/Field'
import { closeToasts, toast } from '../../shell/overlays/toasts'
import { customFieldValues } from '../../sign-in/customFields'
import type { ProfileChanges } from '../names'
import { askForPassword, hasPassword } from './askToConfirm'
import { applyAvatar } from './avatars'
import { type FieldName, fieldNames, fields, storedTexts } from './fields'

/** What the user has typed and chosen on the profile page, and how it is saved. */
export const createProfile = () => {
  // Outside the form, which would keep a saved value as the stored one.
  const password = new ReactiveVar('')
  const confirmation = new ReactiveVar('')
  // Holds a picture that was chosen but isn't confirmed yet.
  const avatar = new ReactiveVar<AvatarChoice | undefined>(undefined)
  /** Undefined while it is unknown. */
  const isUsernameFree = new ReactiveVar<boolean | undefined>(true)
  const availability = latest((username: string) => realtime.call('checkUsernameAvailability', username), 300)

  const form = createForm({
    keptAs: () => ['Profile'],
    load: () => ({ ...storedTexts(), custom: customFieldValues({ formData: ownUser()?.customFields, new: true }) }),
    save: (): Promise<boolean> => (needsPassword() ? askAndSend() : send()),
  })

  // A choice is pending until the server announces a new picture of this user.
  const avatarVersion = computed(() => session.get(`avatar_random_${ownUser()?.username}`))
  // The first run does no harm, as nothing is chosen yet. Later a new version clears the choice,
  // which also stops it from counting as an unsaved change.
  autorun(() => avatarVersion() && avatar.set(undefined))

  // A confirmation left behind by a cleared password would be a mismatch and block saving: "abc"
  // against "".
  const setPassword = (text: string) => {
    password.set(text)
    if (!text) confirmation.set('')
  }

  const isChanged = (name: FieldName) => form.values()[name] !== storedTexts()[name]
  const isCustomChanged = () =>
    Object.entries(form.values().custom).some(([name, value]) => value !== (ownUser()?.customFields?.[name] ?? ''))
  const mistakeIn = (name: FieldName) => fields[name].mistakeIn(form.values()[name]) || undefined
  // An empty confirmation is no mismatch. As soon as it has text, it must equal the password
  // exactly.
  const isMismatch = () => confirmation.get() !== '' && confirmation.get() !== password.get()
  // Someone without a password can't be asked for one. For the others a changed email or a new
  // password needs the current one, while spaces alone don't count as a new password.
  const needsPassword = () => hasPassword() && (isChanged('email') || password.get().trim() !== '')

  const canSave = () => {
    // Say the stored email is empty. A new real name alone is held up, because all fields are
    // checked and the email fails. With a custom field changed as well, only the real name is
    // checked, and saving is possible.
    const changed = fieldNames.filter(isChanged)
    // What was stored incomplete doesn't hold up a custom field.
    const checked = isCustomChanged() ? changed : fieldNames
    const isAnyChanged = changed.length > 0 || isCustomChanged() || Boolean(avatar.get() || password.get())
    // Both undefined, while the server is being asked, and false block a username that is checked.
    // The initial true lets an untouched one pass.
    const isUsernameFine = !checked.includes('username') || isUsernameFree.get() === true
    return isAnyChanged && isUsernameFine && !isMismatch() && !checked.some(mistakeIn)
  }

  // Gets the digest from the password dialog, or nothing when no proof was needed. The result also
  // steers that dialog: false keeps it open, true closes it.
  const send = async (typedPassword?: string): Promise<boolean> => {
    const choice = avatar.get()
    // Not awaited: the picture is saved by its own call and reports its own outcome, whatever
    // becomes of the texts below.
    if (choice) applyAvatar(choice)
    // Remembered, because the field can be edited while the call runs; the comparison after saving
    // depends on it.
    const newPassword = password.get()
    const profile: ProfileChanges = typedPassword ? { typedPassword } : {}
    if (newPassword.trim() && settings.get('Accounts_AllowPasswordChange')) profile.newPassword = newPassword
    // One field whose setting forbids the change stops the texts as a whole, since the call comes
    // only after the loop. Values are compared and sent trimmed.
    for (const name of fieldNames) {
      const value = form.values()[name].trim()
      if (value === storedTexts()[name]) continue
      if (!settings.get(fields[name].setting)) {
        closeToasts()
        toast.error(t(fields[name].refusal))
        setPassword('')
        return false
      }
      profile[name] = value
    }
    const { custom } = form.values()
    // With neither profile changes nor custom fields there is nothing to call for, as when only a
    // picture was chosen on a server without custom fields.
    if (Object.keys({ ...profile, ...custom }).length === 0) return false
    // The waiting toast is closed before an error is shown, so the error stays visible. The catch
    // yields undefined, which the next check treats as not saved.
    const isSaved = await realtime
      .call('saveUserProfile', profile, custom)
      .finally(closeToasts)
      .catch((error) => void handleError(error))
    if (!isSaved) return false
    toast.success(t('Profile_saved_successfully'))
    // What is being typed by now is the next one, and its rest would count as the whole.
    if (password.get() === newPassword) setPassword('')
    return true
  }

  const askAndSend = () =>
    askForPassword(
      {
        title: t('Please_enter_your_password'),
        text: t('For_your_security_you_must_enter_your_current_password_to_continue'),
        confirmButtonText: t('Save'),
        waitText: t('Please_wait_while_your_profile_is_being_saved'),
      },
      send,
    )

  return {
    form,
    canSave,
    mistakeIn,
    isMismatch,
    confirmation,
    // Handed out for reading only, so that every change goes through setPassword and its care for
    // the confirmation.
    password: () => password.get(),
    setPassword,
    avatar: () => avatar.get(),
    // Only a definite no counts as taken; while the answer is awaited the page has nothing to
    // complain about.
    isUsernameTaken: () => isUsernameFree.get() === false,

    chooseAvatar(choice: AvatarChoice) {
      avatar.set(choice)
      if (choice.service === 'upload') callbacks.run('userAvatarSet', 'upload')
    },

    setUsername(username: string) {
      form.set('username', username)
      // The old answer belongs to the old name, so it is dropped before asking. If the check
      // fails, the state stays unknown until the next edit.
      isUsernameFree.set(undefined)
      availability.run(username).then((isFree) => isUsernameFree.set(isFree), console.warn)
    },

    customField: (name: string): Binding<string> => ({
      name,
      // Getters, so that each read follows the form instead of keeping the value from when the
      // binding was made.
      get value() {
        return form.values().custom[name] ?? ''
      },
      get changed() {
        return form.values().custom[name] !== form.stored().custom[name]
      },
      // Custom fields are one value of the form, so it is replaced by a copy with one entry
      // changed: b set to "3" in {a: "1", b: "2"} leaves a as it was.
      onChange: (value, isText) => form.set('custom', { ...form.values().custom, [name]: value }, isText),
    }),
  }
}

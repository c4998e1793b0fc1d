/*
 * Loads, saves and previews the notification settings that a user has for one room. Values come
 * from the user's subscription, with a default for each field that it lacks, and go back field by
 * field, since different fields have different server methods. The accountSound constant ties the
 * parts together: loading falls back to it, and the preview resolves it to the sound from the
 * user's preferences.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription } from '../../foundation/data/collections'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { nonreactive } from '../../platform/reactivity'
import { call } from '../../shell/call'
import { createForm, type FormState } from '../../shell/forms/createForm'
import { CustomSounds } from '../../shell/sounds'
import { saveEach } from '../saveEach'

/** In place of a sound's id: the one that the user has chosen for all rooms. */
export const accountSound = '0'

const valuesOf = (rid: string) => {
  const own = ChatSubscription.findOne({ rid })
  const sound = own?.audioNotificationValue ?? accountSound
  // A stored sound that is no longer in the list would match no option, so it is shown as the
  // account's sound instead.
  const isKnown = sound === 'none' || CustomSounds.getList().some(({ _id }) => _id === sound)
  return {
    disableNotifications: own?.disableNotifications ?? false,
    hideUnreadStatus: own?.hideUnreadStatus ?? false,
    audioNotifications: own?.audioNotifications ?? 'default',
    desktopNotifications: own?.desktopNotifications ?? 'default',
    mobilePushNotifications: own?.mobilePushNotifications ?? 'default',
    emailNotifications: own?.emailNotifications ?? 'default',
    desktopNotificationDuration: own?.desktopNotificationDuration ?? 0,
    audioNotificationValue: isKnown ? sound : accountSound,
    muteGroupMentions: own?.muteGroupMentions ?? false,
  }
}

type Values = ReturnType<typeof valuesOf>

const send = (rid: string, values: Values, field: keyof Values) => {
  if (field === 'desktopNotificationDuration') return call('saveDesktopNotificationDuration', rid, values[field])
  if (field === 'audioNotificationValue') return call('saveAudioNotificationValue', rid, values[field])
  // The general method takes text only: true becomes "1", false "0", and a level such as
  // "mentions" goes as it is.
  const value = values[field]
  return call('saveNotificationSettings', rid, field, typeof value === 'boolean' ? String(Number(value)) : value)
}

export const createNotificationsForm = (rid: string) => {
  // The explicit type is needed because save refers to the form within the form's own initialiser.
  const form: FormState<Values> = createForm({
    keptAs: () => ['Notifications_Preferences', rid, roomTypes.nameOf(rid)],
    load: () => nonreactive(() => valuesOf(rid)),
    save: (values, changes) => saveEach(values, changes, (field) => send(rid, values, field), form.markSaved),
  })
  return form
}

export const previewSound = (sound: string) => {
  const user = accounts.userId()
  const id = sound === accountSound ? getUserPreference(user, 'newMessageNotification') : sound
  const percent = getUserPreference(user, 'notificationsSoundVolume') ?? 100
  // The preference is a percentage and the player takes a fraction: 55 becomes 0.55. Without a
  // sound id nothing is played.
  if (id) CustomSounds.play(id, { volume: Number((percent / 100).toPrecision(2)) })
}

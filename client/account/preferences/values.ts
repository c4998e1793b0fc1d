/*
 * Translates between the stored preferences and the values of the form. Loading turns the user's
 * record and the server's defaults into what the fields can show, and saving turns the values and
 * the set of changes back into a record without undefined entries. The record goes to the server
 * first, and local data changes only after a truthy answer.
 */
import { ownUser, Users } from '../../foundation/data/collections'
import { languageChoices } from '../../foundation/language/languages'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import {
  getUserPreference,
  type PreferenceName,
  type Preferences,
  serverDefault,
} from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'

/** Shown as they are in effect, and sent as they are shown. */
const plain = [
  'autoImageLoad',
  'clockMode',
  'collapseMediaByDefault',
  'convertAsciiEmoji',
  'desktopNotificationRequireInteraction',
  'enableAutoAway',
  'hideAvatars',
  'hideFlexTab',
  'hideRoles',
  'hideUsernames',
  'messageViewMode',
  'muteFocusedConversations',
  'newMessageNotification',
  'newRoomNotification',
  'notificationsSoundVolume',
  'saveMobileBandwidth',
  'sendOnEnter',
  'sidebarHideAvatar',
  'sidebarShowDiscussion',
  'unreadAlert',
  'useEmojis',
] as const

const effective = <Name extends PreferenceName>(name: Name) => getUserPreference(ownUser(), name)

/**
 * Built once when the module loads. The empty value stands for having no language of one's own.
 */
export const languageOptions = [{ value: '', label: 'Default' }, ...languageChoices()]

/** What the form shows of the stored preferences. Reactive. */
export const loadValues = () => {
  const user = ownUser()
  const language = user?.language?.toLowerCase()
  const shown = Object.fromEntries(plain.map((name) => [name, effective(name)]))
  // A time of 0 becomes undefined, which leaves the field empty so that its placeholder can show
  // the default. An unlisted language falls back to the empty choice. The email mode goes by the
  // value in effect, so a user without one sees the server's mode.
  return {
    ...(shown as Partial<Pick<Preferences, (typeof plain)[number]>>),
    language: languageOptions.find(({ value }) => value === language)?.value ?? '',
    dontAskAgainList: effective('dontAskAgainList') ?? [],
    idleTimeLimit: effective('idleTimeLimit') || undefined,
    desktopNotificationDuration: getUserPreference(user, 'desktopNotificationDuration', 0) || undefined,
    desktopNotifications: getUserPreference(user, 'desktopNotifications', 'default'),
    mobileNotifications: getUserPreference(user, 'mobileNotifications', 'default'),
    emailNotificationMode:
      ['nothing', 'mentions'].find((mode) => mode === effective('emailNotificationMode')) ?? 'default',
    highlights: effective('highlights')?.join(',\n') ?? '',
  }
}

export type Values = ReturnType<typeof loadValues>

/** The form can't show every stored language and time, so these are sent only when the user has changed them. */
export const recordOf = (values: Values, changes: Partial<Values>) => {
  // Undefined keeps the time out of the record. Otherwise an emptied field gives the server's
  // default, 7.9 gives 7 and -5 gives 0.
  const seconds = (name: 'idleTimeLimit' | 'desktopNotificationDuration') => {
    // Asks for the key and not the value, because an emptied field is a change whose value is
    // undefined.
    if (!(name in changes)) return undefined
    const typed = values[name]
    return typed === undefined ? serverDefault(name) : Math.max(0, Math.trunc(typed))
  }
  // The spread comes first so that the lines after it win. Highlights are split at commas and line
  // breaks: 'a', a comma, a line break and 'b' give three parts, and the empty middle one is
  // dropped.
  const record = {
    ...values,
    language: changes.language,
    idleTimeLimit: seconds('idleTimeLimit'),
    desktopNotificationDuration: seconds('desktopNotificationDuration'),
    hideRoles: settings.get('UI_DisplayRoles') ? values.hideRoles : undefined,
    highlights: values.highlights.split(/[,\n]/).flatMap((word) => word.trim() || []),
  }
  // Removes only undefined, so false, 0, empty texts and empty lists are still sent. The cast
  // hides that keys may be missing, and savePreferences therefore tests the language before using
  // it.
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as typeof record
}

export const savePreferences = async (values: Values, changes: Partial<Values>) => {
  const userId = accounts.userId() ?? ''
  const record = recordOf(values, changes)
  // A falsy answer ends the save before the local record or the message is touched, and the result
  // tells the form that it failed.
  if (!(await realtime.call('saveUserPreferences', record))) return false
  // The page is shown in the language of the user's record.
  if (record.language !== undefined) Users.update(userId, { $set: { language: record.language } })
  toast.success(t('Preferences_saved'))
  return true
}

import { ownUser } from '../../foundation/data/collections'
import { languageChoices } from '../../foundation/language/languages'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import {
  getUserPreference,
  type PreferenceName,
  type Preferences,
  serverDefault,
} from '../../foundation/users/preferences'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { setLanguage } from '../../shell/document/language'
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

export const languageOptions = [{ value: '', label: 'Default' }, ...languageChoices()]

/** What the form shows of the stored preferences. Reactive. */
export const loadValues = () => {
  const user = ownUser()
  const language = user?.language?.toLowerCase()
  const shown = Object.fromEntries(plain.map((name) => [name, effective(name)]))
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
  const seconds = (name: 'idleTimeLimit' | 'desktopNotificationDuration') => {
    if (!(name in changes)) return undefined
    const typed = values[name]
    return typed === undefined ? serverDefault(name) : Math.max(0, Math.trunc(typed))
  }
  const record = {
    ...values,
    language: changes.language,
    idleTimeLimit: seconds('idleTimeLimit'),
    desktopNotificationDuration: seconds('desktopNotificationDuration'),
    hideRoles: settings.get('UI_DisplayRoles') ? values.hideRoles : undefined,
    highlights: values.highlights.split(/[,\n]/).flatMap((word) => word.trim() || []),
  }
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as typeof record
}

export const savePreferences = async (values: Values, changes: Partial<Values>) => {
  const record = recordOf(values, changes)
  const { language, highlights, enableAutoAway, idleTimeLimit = effective('idleTimeLimit') } = record
  const mirrors = Object.entries({ enableAutoAway, idleTimeLimit }).filter(([, value]) => value !== undefined)
  const oldHighlights = effective('highlights')
  // Decided before the call, which changes the local record at once.
  const needsReload =
    (oldHighlights && oldHighlights.join('\n') !== highlights.join('\n')) ||
    (language !== undefined && language !== localStore.get('userLanguage')?.toLowerCase()) ||
    // A mirror is out of date after a change in another browser, so it may already hold the new value.
    mirrors.some(([key, value]) => key in changes || localStore.get(key) !== String(value))

  if (!(await realtime.call('saveUserPreferences', record))) return false
  if (language) setLanguage(language)
  for (const [key, value] of mirrors) localStore.set(key, String(value))
  toast.success(t('Preferences_saved'))
  if (needsReload) setTimeout(() => location.reload(), 1000)
  return true
}

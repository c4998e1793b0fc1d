/*
 * Publishes the default preferences as settings and saves what users choose for themselves.
 * `defaults` is the single source for the names, values and types of those settings. A user's
 * choices are stored on the user record without the defaults mixed in.
 */
import type { Preferences } from '../../client/foundation/users/preferences'
import { check } from '../core/check'
import type { Server } from '../core/server'
import { type Declarations, publicSettings } from '../core/settings'

const notifyOn: [string, string][] = [
  ['all', 'All_messages'],
  ['mentions', 'Mentions'],
  ['nothing', 'Nothing'],
]

/** What a user has until they choose otherwise. */
const defaults = {
  audioNotifications: { value: 'mentions', values: notifyOn },
  autoImageLoad: true,
  clockMode: 0,
  collapseMediaByDefault: false,
  convertAsciiEmoji: true,
  desktopNotificationDuration: 0,
  desktopNotificationRequireInteraction: false,
  desktopNotifications: { value: 'all', values: notifyOn },
  dontAskAgainList: { value: [], readonly: true },
  emailNotificationMode: {
    value: 'mentions',
    values: [
      ['mentions', 'Email_Notification_Mode_All'],
      ['nothing', 'Email_Notification_Mode_Disabled'],
    ],
  },
  enableAutoAway: true,
  hideAvatars: false,
  hideFlexTab: false,
  hideRoles: false,
  hideUsernames: false,
  highlights: { value: [], readonly: true },
  idleTimeLimit: 300,
  messageViewMode: 0,
  mobileNotifications: { value: 'all', values: notifyOn },
  muteFocusedConversations: true,
  newMessageNotification: 'chime',
  newRoomNotification: 'door',
  notificationsSoundVolume: 100,
  saveMobileBandwidth: true,
  sendOnEnter: {
    value: 'normal',
    values: [
      ['normal', 'Enter_Normal'],
      ['alternative', 'Enter_Alternative'],
      ['desktop', 'Only_On_Desktop'],
    ],
  },
  sidebarGroupByType: false,
  sidebarHideAvatar: false,
  sidebarShowDiscussion: false,
  sidebarShowFavorites: true,
  sidebarShowUnread: true,
  sidebarSortby: {
    value: 'activity',
    values: [
      ['activity', 'Activity'],
      ['alphabetical', 'Alphabetical'],
    ],
  },
  sidebarViewMode: {
    value: 'condensed',
    values: [
      ['extended', 'Extended'],
      ['medium', 'Medium'],
      ['condensed', 'Condensed'],
    ],
  },
  unreadAlert: true,
  useEmojis: true,
} satisfies Declarations<Preferences>

/**
 * Taken from the value itself: `satisfies` checks `defaults` against `Preferences` but keeps its
 * more exact type.
 */
type Defaults = typeof defaults
/**
 * Renames the keys in the type: `clockMode` becomes `Accounts_Default_User_Preferences_clockMode`.
 */
type DefaultSettings = { [Name in keyof Defaults as `Accounts_Default_User_Preferences_${Name}`]: Defaults[Name] }

/**
 * `Object.fromEntries` loses the key names, so the cast puts them back. The compiler does not
 * compare the two, so the prefix here and the one in `DefaultSettings` must be changed together.
 */
export const settings = [
  publicSettings(
    'Accounts > Accounts_Default_User_Preferences',
    Object.fromEntries(
      Object.entries(defaults).map(([name, value]) => [`Accounts_Default_User_Preferences_${name}`, value]),
    ) as DefaultSettings,
  ),
]

export const register = (server: Server) => {
  const { data } = server

  server.method('saveUserPreferences', function (chosen) {
    const user = this.requireUser()
    check(chosen, 'object')
    // The language is stored on the user itself, not among the preferences. If none is sent, the
    // present one is written back.
    const { language = user.language, ...preferences } = chosen
    if (language !== undefined) check(language, 'string')
    // Merges by preference name: sending only `clockMode` leaves a stored `useEmojis` alone, while
    // a list such as `highlights` is replaced whole. The other parts of `settings` are copied
    // because the whole object is written.
    const settings = { ...user.settings, preferences: { ...user.settings?.preferences, ...preferences } }
    data.users.update(user._id, { $set: { language, settings } })
    return true
  })
}

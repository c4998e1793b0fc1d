import { roomTypes } from '../foundation/chat/roomTypes'
import { settings } from '../foundation/settings'
import type { Preferences } from '../foundation/users/preferences'
import { getUserPreference } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import type { FindOptions } from '../platform/store/options'
import type { Selector } from '../platform/store/selector'
import { call } from '../shell/call'

export const viewMode = () => getUserPreference(accounts.userId(), 'sidebarViewMode') ?? 'condensed'
export const sortedBy = () => getUserPreference(accounts.userId(), 'sidebarSortby') ?? 'alphabetical'

/** Applied optimistically, and rolled back if the server refuses. */
export const savePreference = (preference: Partial<Preferences>) =>
  call('saveUserPreferences', preference).catch(() => {})

const conversations = ['c', 'p', 'd', 'v', 'w', 'x', 'h', 's', 'a']

/** What makes a room stand out as unread. */
export const showsUnread: Selector = { alert: true, $or: [{ hideUnreadStatus: { $ne: true } }, { unread: { $gt: 0 } }] }

const isShown = (identifier: string) => roomTypes.getConfig(identifier)?.condition() === true

/** A room is left out of its type's section only while another section lists it. */
const listed = (identifier: string): Selector => ({
  t: { $in: identifier === 'merged' ? conversations : [identifier] },
  ...(isShown('f') && { f: { $ne: true } }),
  ...(isShown('t') && settings.get('Discussion_enabled') && { prid: { $exists: false } }),
  ...(isShown('unread') && { $nor: [showsUnread] }),
})

/**
 * An organisation has its own rooms besides visitors' chats and the rooms that are open to everyone. A discussion that
 * belongs to none has no other place.
 */
export const inOrganisation = (): Selector => {
  const organisation = session.get('vylo.currentOrganization')
  if (!organisation) return {}
  return {
    $or: [
      { t: { $in: ['c', 'v', 'l'] } },
      { 'cvpAllowedOrganizations.id': organisation.id },
      { prid: { $exists: true }, cvpAllowedOrganizations: { $exists: false } },
    ],
  }
}

/** Selects the rooms that a sidebar section lists. Reactive. */
export const sectionSelector = (identifier: string): Selector => {
  const own = identifier === 'unread' ? showsUnread : identifier === 'f' ? { f: true } : listed(identifier)
  return { open: true, $and: [inOrganisation(), own] }
}

export const sectionOrder = (name = 'fname'): FindOptions['sort'] => {
  const wanted = sortedBy()
  return wanted === 'activity' ? { lm: -1 } : { [name]: wanted.includes('descending') ? -1 : 1 }
}

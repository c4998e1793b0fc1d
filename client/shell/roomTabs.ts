/*
 * Registers the standard side panels with the tab bar, from one table. Each entry carries a
 * condition that decides whether its button applies.
 */
import { ChatRoom } from '../foundation/data/collections'
import { hasAllPermission } from '../foundation/users/permissions'
import { session } from '../platform/reactivity'
import { hasTemplate } from '../platform/templates'
import { TabBar } from './TabBar'

/**
 * Only a broadcast room asks for the permission; a room that isn't found counts as an ordinary
 * one.
 */
const maySeeMembers = () => {
  const rid = session.get<string>('openedRoom')
  const room = ChatRoom.findOne(rid, { fields: { broadcast: 1 } })
  return !room?.broadcast || hasAllPermission('view-broadcast-member-list', rid)
}

const shared = ['channel', 'group']
const all = [...shared, 'direct']

/**
 * Two entries share the template `membersList`, but their groups don't overlap, so a direct room
 * gets the one and channels and groups the other.
 */
const tabs: [id: string, groups: string[], i18nTitle: string, icon: string, template: string, order: number][] = [
  ['parlonet-search', all, 'Search_Messages', 'magnifier', 'ParlonetSearch', 2],
  ['user-info', ['direct'], 'User_Info', 'user', 'membersList', 2],
  ['members-list', shared, 'Members_List', 'team', 'membersList', 2],
  ['addUsers', shared, 'Add_users', 'user-plus', 'inviteUsers', 2],
  ['uploaded-files-list', all, 'Room_uploaded_file_list', 'clip', 'uploadedFilesList', 3],
  ['keyboard-shortcut-list', all, 'Keyboard_Shortcuts_Title', 'keyboard', 'keyboardShortcuts', 4],
]

/** The panels that every room has beside it, as far as their features are there. */
export const registerRoomTabs = () => {
  for (const [id, groups, i18nTitle, icon, template, order] of tabs) {
    // Evaluated at each call, so a template registered later than this still counts.
    const condition = () => hasTemplate(template) && (id !== 'members-list' || maySeeMembers())
    TabBar.addButton({ id, groups, i18nTitle, icon, template, order, condition })
  }
}

/*
 * Connects the member pages to the rest of the client. registerMembers names the templates whose
 * modules are imported on demand, adds the tab bar buttons that show them, and listens for clicks
 * on people anywhere in the document. Button conditions look at the opened room each time they are
 * evaluated.
 */
import { roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom } from '../foundation/data/collections'
import { hasPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { handleError } from '../shell/errors'
import { opening } from '../shell/overlays/keptKeys'
import { TabBar, type TabGroup } from '../shell/TabBar'

/**
 * Reads just the type and the broadcast flag besides the id. A condition that needs another field
 * has to add it here, or it will find it undefined.
 */
const openedRoom = () => ChatRoom.findOne(session.get('openedRoom') ?? '', { fields: { t: 1, broadcast: 1 } })

const people = '.user-card-message, .mention-link[data-username], .mention-link[data-group]'

const followClick = ({ target }: MouseEvent) => {
  const person = target instanceof Element && target.closest<HTMLElement>(people)
  // The second argument of then handles a failed import only; openPerson deals with its own
  // errors. Without a logged-in user the click is left alone.
  if (person && accounts.userId())
    opening(import('./openUserCard')).then(({ openPerson }) => openPerson(person), handleError)
}

export const registerMembers = () => {
  templatesFrom(() => import('./MembersList'), ['membersList'])
  templatesFrom(() => import('./card/UserInfo'), ['userInfo'])
  templatesFrom(() => import('./edit/UserEdit'), ['userEdit'])
  templatesFrom(() => import('./InviteUsers'), ['inviteUsers'])
  templatesFrom(() => import('./InviteLink'), ['createInviteLink'])
  templatesFrom(() => import('./KeyboardShortcuts'), ['keyboardShortcuts'])

  const groups: TabGroup[] = ['channel', 'group']
  TabBar.addButton({
    id: 'user-info',
    groups: ['direct'],
    i18nTitle: 'User_Info',
    icon: 'user',
    template: 'membersList',
    order: 2,
  })
  TabBar.addButton({
    id: 'members-list',
    groups,
    i18nTitle: 'Members_List',
    icon: 'team',
    template: 'membersList',
    order: 2,
    // Hides the list only in a broadcast room whose members the user may not see; with no room
    // found the button stays.
    condition: () => !openedRoom()?.broadcast || hasPermission('view-broadcast-member-list', openedRoom()?._id),
  })
  TabBar.addButton({
    id: 'addUsers',
    groups,
    i18nTitle: 'Add_users',
    icon: 'user-plus',
    template: 'inviteUsers',
    order: 2,
    condition() {
      const room = openedRoom()
      // For other types of room, only the server decides.
      return !room || !['c', 'p'].includes(room.t) || roomTypes.getConfig(room.t)!.canAddUser(room)
    },
  })
  TabBar.addButton({
    id: 'keyboard-shortcut-list',
    groups: [...groups, 'direct'],
    i18nTitle: 'Keyboard_Shortcuts_Title',
    icon: 'keyboard',
    template: 'keyboardShortcuts',
    order: 4,
  })

  document.addEventListener('click', followClick)
}

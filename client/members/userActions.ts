/*
 * Works out what the logged-in user can do to another user, or to himself, and carries it out.
 * getActions joins entries for the conversation, the room and the administration, each with a
 * label fitting the present state and a function that runs on choice. Those functions may first
 * ask a question, then call the server through attempt, which reports failures and runs the
 * follow-up only on a truthy answer. State is read while the entries are built, so a list kept for
 * long goes stale; role changes and permitted entries therefore check again when chosen.
 * openActionMenu sorts the finished entries into a popover.
 */
import { roomTypes } from '../foundation/chat/roomTypes'
import {
  ChatPermissions,
  ChatRoom,
  ChatSubscription,
  ownUser,
  RoomRoles,
  UserRoles,
} from '../foundation/data/collections'
import type { RoomRecord, UserRecord } from '../foundation/data/records'
import type { IconName } from '../foundation/icons'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { hasPermission, type Permission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { escapeHTML } from '../platform/markup'
import { session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { callChoices } from '../rooms/callChoices'
import { callEngineOf } from '../rooms/callEngine'
import { goToConversation } from '../rooms/conversation'
import { handleError } from '../shell/errors'
import { confirm } from '../shell/overlays/confirm'
import { confirmAction } from '../shell/overlays/confirmAction'
import { opening } from '../shell/overlays/keptKeys'
import { popover } from '../shell/overlays/popover'
import { toast } from '../shell/overlays/toasts'

export interface UserAction {
  icon: IconName
  name: string
  action: () => void
  /**
   * Decides the section of the menu. Entries without a group come first.
   */
  group?: 'channel' | 'admin'
  modifier?: 'alert'
}

/** Whom the actions are for, and the panel that offers them. */
interface Target {
  user: UserRecord
  /** The room beside which the user is shown; none on the administration's pages. */
  rid?: string
  /**
   * Without it, calls and moderation are left out, while blocking in a direct conversation is
   * still offered.
   */
  directActions?: boolean
  hideAdminControls?: boolean
  onEdit?(): void
  /**
   * Gets just the changed fields, and only after the server has confirmed, so that the panel can
   * update without loading again.
   */
  onChanged?(fields: Partial<UserRecord>): void
  onRemoved?(): void
  onDeleted?(): void
}

/** Returns whether the server has done it, and reports a failure. An answer that is not truthy means it has not. */
const attempt = async (request: Promise<unknown>, done?: () => void) => {
  // The handler returns undefined, so a failed request ends up in the same branch as an answer
  // that is not truthy and never rejects to the caller.
  const answer = await request.catch((error) => void handleError(error))
  if (answer) done?.()
  return Boolean(answer)
}

const withToast = (request: Promise<unknown>, text: string, done?: () => void) =>
  attempt(request, () => {
    toast.success(text)
    done?.()
  })

interface Confirmed {
  user: UserRecord
  warning: string
  confirmButtonText: string
  /**
   * A function rather than a promise, because a promise would mean the request had already been
   * sent before the question was answered.
   */
  request: () => Promise<unknown>
  success: { title: string; text: string }
  done?: () => void
}

const afterConfirming = ({ user, warning, confirmButtonText, request, success, done }: Confirmed) =>
  confirmAction({
    question: { text: `${user.username || user.name || ''}\n${warning}`, confirmButtonText },
    // Gives confirmAction a boolean, with a failure already reported by attempt.
    run: () => attempt(request(), done),
    success,
  })

/** Nobody can give a role, or access, back to himself: one's own is only taken after a question. */
export const mayTake = async (userId: string, action: string) =>
  userId !== accounts.userId() || confirm({ text: `${action}: ${ownUser()?.username}` })

const roomRolesOf = (userId: string, rid: string) => RoomRoles.findOne({ rid, 'u._id': userId })?.roles ?? []

/** The roles that a user is known to hold, everywhere and in a room. */
export const rolesOf = (userId: string, rid = '') => [
  ...new Set([...(UserRoles.findOne(userId)?.roles ?? []), ...roomRolesOf(userId, rid)]),
]

/**
 * In a read-only room silence is the default: a member is muted unless he has a role that may
 * write or is on the unmuted list. Elsewhere only the muted list counts.
 */
const isMuted = ({ _id, username = '', roles = [] }: UserRecord, room: RoomRecord) => {
  const isListed = room.muted?.includes(username) ?? false
  if (!room.ro) return isListed
  // The usual permission check knows only the room roles of the logged-in user.
  const writers = ChatPermissions.findOne('post-readonly')?.roles ?? []
  // Joins the roles of the record itself with those known everywhere and in this room, since any
  // one of them is enough to write.
  const mayWrite = [...roles, ...rolesOf(_id, room._id)].some((role) => writers.includes(role))
  // The unmuted list is decisive: a name on both lists is not muted.
  return !room.unmuted?.includes(username) && (isListed || !mayWrite)
}

/** Without a room beside it, the card of the administration's pages goes by the one that is open behind them. */
const conversation = ({ user: { username = '' }, rid = session.get('openedRoom') }: Target): UserAction[] => {
  const own = ChatSubscription.findOne({ rid })
  // Someone who may not create direct conversations can still return to one that exists.
  const mayOpen = hasPermission('create-d') || ChatSubscription.findOne({ name: username })
  // Also leaves the entry out when the conversation with this user is the one already open, or
  // when the room has no subscription.
  if (!own || own.name === username || !mayOpen) return []
  return [{ icon: 'message', name: t('Conversation'), action: () => attempt(opening(goToConversation(username))) }]
}

const calls = (room: RoomRecord): UserAction[] => {
  const engine = callEngineOf(room._id)
  if (!engine) return []
  // Direct conversations and calls already in progress are joined without a question, as nobody
  // else is rung by surprise.
  const ringsRoom = room.t !== 'd' && !engine.callInProgress.get()
  return callChoices(engine).map(({ video, label, action }) => ({
    icon: video ? 'video' : 'mic',
    name: t(label),
    async action() {
      const question = { text: t('Everybody_in_%s_will_be_called', roomName(room)), confirmButtonText: t(label) }
      if (!ringsRoom || (await confirm(question))) action()
    },
  }))
}

const block = ({ user }: Target, { _id: rid }: RoomRecord): UserAction => {
  const request = { rid, blocked: user._id }
  // The flag on one's own subscription decides both the label and the method, so the two can't
  // disagree.
  return ChatSubscription.findOne({ rid })?.blocker
    ? {
        icon: 'ban',
        name: t('Unblock_User'),
        action: () => withToast(realtime.call('unblockUser', request), t('User_is_unblocked')),
      }
    : {
        icon: 'ban',
        name: t('Block_User'),
        modifier: 'alert',
        action: () => withToast(realtime.call('blockUser', request), t('User_is_blocked')),
      }
}

/**
 * The role names also complete permission names and text keys: owner leads to set-owner,
 * Set_as_owner and Remove_as_owner. A further role needs all of these.
 */
const roomRoles = [
  { role: 'owner', icon: 'shield-check', add: 'addRoomOwner', remove: 'removeRoomOwner' },
  { role: 'leader', icon: 'shield-alt', add: 'addRoomLeader', remove: 'removeRoomLeader' },
  { role: 'moderator', icon: 'shield', add: 'addRoomModerator', remove: 'removeRoomModerator' },
] as const

const roomName = (room: RoomRecord) => roomTypes.getRoomName(room.t, room) ?? ''

const roleChanges = ({ user }: Target, room: RoomRecord) =>
  roomRoles
    .filter(({ role }) => hasPermission(`set-${role}`, room._id))
    .map(({ role, icon, add, remove }): UserAction => {
      // A function, because the roles are looked up twice: now for the label, and again when the
      // entry is chosen.
      const holds = () => roomRolesOf(user._id, room._id).includes(role)
      const held = holds()
      // For an owner this gives User__username__removed_from__room_name__owners, for anyone else
      // User__username__is_now_a_owner_of__room_name_.
      const done = held
        ? `User__username__removed_from__room_name__${role}s`
        : `User__username__is_now_a_${role}_of__room_name_`
      const name = t(held ? `Remove_as_${role}` : `Set_as_${role}`)
      return {
        icon,
        name,
        async action() {
          // The question comes first and the comparison second, so that a change made while the
          // question was open is noticed too. Giving a role skips the question. If the role was
          // given or taken meanwhile, nothing is sent.
          if ((held && !(await mayTake(user._id, name))) || holds() !== held) return
          // Both names are free text, so markup characters in them are escaped before they enter
          // the notice.
          const names = { username: escapeHTML(user.username ?? ''), room_name: escapeHTML(roomName(room)) }
          withToast(realtime.call(held ? remove : add, room._id, user._id), t(done, names))
        },
      }
    })

const ignore = ({ user }: Target, { _id: rid }: RoomRecord): UserAction => {
  // This is the state to be set, the opposite of the present one. Without a subscription or a list
  // nobody counts as ignored, so Ignore is offered.
  const ignore = !ChatSubscription.findOne({ rid })?.ignored?.includes(user._id)
  return {
    icon: 'ban',
    name: t(ignore ? 'Ignore' : 'Unignore'),
    action: () =>
      withToast(
        realtime.call('ignoreUser', { rid, userId: user._id, ignore }),
        t(ignore ? 'User_has_been_ignored' : 'User_has_been_unignored'),
      ),
  }
}

/** Offers an action to holders of a permission, which may be gone by the time they choose it. */
const permitted = (permission: Permission, rid: string, entry: UserAction): UserAction[] => {
  const action = () => (hasPermission(permission, rid) ? entry.action() : toast.error(t('error-not-allowed')))
  // The checked action has to follow the spread, otherwise the entry's own unchecked one would
  // replace it.
  return hasPermission(permission, rid) ? [{ ...entry, action }] : []
}

const mute = ({ user }: Target, room: RoomRecord): UserAction => {
  const member = { rid: room._id, username: user.username ?? '' }
  // Unmuting is sent at once, whereas muting below goes through a question first.
  if (isMuted(user, room)) {
    const action = () => withToast(realtime.call('unmuteUserInRoom', member), t('User_unmuted_in_room'))
    return { icon: 'mic', name: t('Unmute_user'), action }
  }
  return {
    icon: 'mute',
    name: t('Mute_user'),
    action: () =>
      afterConfirming({
        user,
        warning: t('The_user_wont_be_able_to_type_in_s', roomName(room)),
        confirmButtonText: t('Yes_mute_user'),
        request: () => realtime.call('muteUserInRoom', member),
        success: { title: t('Muted'), text: t('User_has_been_muted_in_s', roomName(room)) },
      }),
  }
}

const removal = ({ user, onRemoved }: Target, room: RoomRecord): UserAction => ({
  icon: 'sign-out',
  name: t('Remove_from_room'),
  modifier: 'alert',
  // The panel's onRemoved runs only once the server has confirmed the removal.
  action: () =>
    afterConfirming({
      user,
      warning: t('The_user_will_be_removed_from_s', roomName(room)),
      confirmButtonText: t('Yes_remove_user'),
      request: () => realtime.call('removeUserFromRoom', { rid: room._id, username: user.username ?? '' }),
      success: { title: t('Removed'), text: t('User_has_been_removed_from_s', roomName(room)) },
      done: onRemoved,
    }),
})

const inRoom = (target: Target, room: RoomRecord): UserAction[] => {
  const isOther = target.user._id !== accounts.userId()
  // Nobody can ignore himself, but role changes, muting and removal also apply to one's own entry
  // if the permissions allow them.
  const moderation = [
    ...roleChanges(target, room),
    ...(isOther ? [ignore(target, room)] : []),
    ...permitted('mute-user', room._id, mute(target, room)),
    ...permitted('remove-user', room._id, removal(target, room)),
  ]
  return [
    ...(isOther && target.directActions ? calls(room) : []),
    ...(isOther && room.t === 'd' ? [block(target, room)] : []),
    ...(target.directActions ? moderation.map((entry) => ({ ...entry, group: 'channel' as const })) : []),
  ]
}

/** What the form can't show, it would overwrite. */
const canEdit = ({ emails, roles }: UserRecord) =>
  Boolean(emails && roles) || hasPermission('view-full-other-user-info')

const administration = ({ user, onEdit, onChanged, onDeleted }: Target): UserAction[] => {
  // The default applies only when the record has no roles at all, as for a user whose details are
  // out of sight; an empty list is kept as it is.
  const { _id, active, roles = rolesOf(_id) } = user
  const isAdmin = roles.includes('admin')
  // Each key is the permission that its entry requires, and the order written here is the order in
  // the menu.
  const byPermission: Partial<Record<Permission, UserAction>> = {
    'edit-other-user-info': {
      icon: 'edit',
      name: t('Edit'),
      // The entry stays visible when editing is refused, so that the user is told why instead of
      // missing it.
      action: () => (canEdit(user) ? onEdit?.() : toast.error(t('You_cant_see_all_of_this_user'))),
    },
    'delete-user': {
      icon: 'trash',
      name: t('Delete'),
      action: () =>
        afterConfirming({
          user,
          warning: t(`Delete_User_Warning_${settings.get('Message_ErasureType')}`),
          confirmButtonText: t('Yes_delete_it'),
          request: () => realtime.call('deleteUser', _id),
          success: { title: t('Deleted'), text: t('User_has_been_deleted') },
          done: onDeleted,
        }),
    },
    'assign-admin-role': {
      icon: 'key',
      name: t(isAdmin ? 'Remove_Admin' : 'Make_Admin'),
      async action() {
        // Making someone an admin asks nothing, and taking the role from another user passes
        // mayTake at once. After success the panel gets the full new list, such as user and admin
        // in place of user alone.
        if (isAdmin && !(await mayTake(_id, t('Remove_Admin')))) return
        withToast(
          realtime.call('setAdminStatus', _id, !isAdmin),
          t(isAdmin ? 'User_is_no_longer_an_admin' : 'User_is_now_an_admin'),
          () => onChanged?.({ roles: isAdmin ? roles.filter((role) => role !== 'admin') : [...roles, 'admin'] }),
        )
      },
    },
    'edit-other-user-active-status': {
      icon: 'user',
      name: t(active ? 'Deactivate' : 'Activate'),
      modifier: active ? 'alert' : undefined,
      // The new state is the reverse of the one known when the entry was built: an active user
      // leads to a call with false, and the panel then hears that active is false.
      async action() {
        if (!(await mayTake(_id, t('Deactivate')))) return
        withToast(
          realtime.call('setUserActiveStatus', _id, !active),
          t(active ? 'User_has_been_deactivated' : 'User_has_been_activated'),
          () => onChanged?.({ active: !active }),
        )
      },
    },
  }
  return Object.entries(byPermission)
    .filter(([permission]) => hasPermission(permission as Permission))
    .map(([, entry]) => ({ ...entry, group: 'admin' }))
}

/** What the logged-in user can do to a user now. Reactive. */
export const getActions = (target: Target): UserAction[] => {
  // An empty id finds no room, so on the administration's pages the room entries drop out.
  const room = ChatRoom.findOne(target.rid ?? '')
  return [
    ...conversation(target),
    ...(room ? inRoom(target, room) : []),
    ...(target.hideAdminControls ? [] : administration(target)),
  ]
}

export const openActionMenu = (actions: UserAction[], button: HTMLElement, activeElement?: Element) => {
  // The order of these names is the order of the sections, and undefined collects the entries
  // without a group. Sections left empty are dropped.
  const groups = [undefined, 'channel', 'admin']
    .map((name) => ({ items: actions.filter(({ group }) => group === name) }))
    .filter(({ items }) => items.length > 0)
  // Without this a user with no actions would open an empty popover.
  if (groups.length === 0) return
  popover.open({
    columns: [{ groups }],
    currentTarget: button,
    activeElement,
    direction: 'inverted',
    offsetVertical: button.offsetHeight + 10,
  })
}

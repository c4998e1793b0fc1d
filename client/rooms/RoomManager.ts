import { isSubscribed, roomTypes } from '../foundation/chat/roomTypes'
import { CachedCollectionManager } from '../foundation/data/cachedCollections'
import { checkMessage } from '../foundation/data/checks'
import { ChatMessage, ChatRoom } from '../foundation/data/collections'
import type { RoomRecord, SubscriptionRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { Notifications, Streamer } from '../foundation/network/streams'
import { accounts } from '../platform/accounts'
import { getNumberConfig } from '../platform/config'
import { escapeHTML } from '../platform/markup'
import { afterFlush, nonreactive, ReactiveVar, session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { goHome } from '../shell/layoutSwitch'
import { popover } from '../shell/overlays/popover'
import { toast } from '../shell/overlays/toasts'
import { RoomHistoryManager } from './history/RoomHistoryManager'
import { upsertMessage } from './history/upsertMessage'
import type { BulkDeletion } from './names'

const maxRoomsOpen = getNumberConfig('maxRoomsOpen', 5)
export const roomMessages = new Streamer('room-messages')

/** A room whose messages are loaded and kept current. Its view stays mounted while another room is shown. */
export interface OpenedRoom {
  readonly rid: string
  lastSeen: number
  /** Where the unread messages begin. */
  readonly unreadSince: ReactiveVar<Date | undefined>
  readonly unreadFirstId: ReactiveVar<string | undefined>
  /** Whether the first unread message is out of view. Set by the room's view. */
  isUnreadOutOfSight(): boolean
  /** Whether its panel lies over it, as on phones. Set by the room's view. */
  isCovered(): boolean
  /** What would end with the room, such as a conference. It stays open until all of them are aborted. */
  readonly uses: AbortSignal[]
  close(): void
}

/** Selects the messages that a "deleteMessageBulk" event is about. */
export const selectDeleted = (rid: string, { ts, excludePinned, ignoreDiscussion, users }: BulkDeletion) => ({
  rid,
  ts,
  ...(excludePinned && { pinned: { $ne: true } }),
  ...(ignoreDiscussion && { drid: { $exists: false } }),
  ...(users?.[0] && { 'u.username': { $in: users } }),
})

/** Subscribes to a room's messages. Returns a function that unsubscribes. */
const follow = (room: RoomRecord) => {
  const rid = room._id
  const history = RoomHistoryManager.getRoom(rid)

  const receive = async (sent: unknown) => {
    const message = checkMessage(sent)
    if (!message) return
    const held = ChatMessage.findOne(message._id, { reactive: false })
    if (!(await history.receive(message))) return
    const { t: type, name = '' } = ChatRoom.findOne(rid, { reactive: false }) ?? room
    const isCommand = message.t === 'command'
    const event = { ...message, name, ...(!isCommand && { room: { type, name } }) }
    if (!isCommand && (!held || held.temp)) callbacks.run('streamNewMessage', event)
    callbacks.run('streamMessage', event)
    fireGlobalEvent('new-message', event)
  }

  const remove = ({ _id }: { _id: string }) => history.remove(_id)

  const removeMany = (deletion: BulkDeletion) => history.removeMany(selectDeleted(rid, deletion))

  roomMessages.on(rid, receive)
  Notifications.onRoom(rid, 'deleteMessage', remove)
  Notifications.onRoom(rid, 'deleteMessageBulk', removeMany)
  return () => {
    roomMessages.removeListener(rid, receive)
    Notifications.unRoom(rid, 'deleteMessage', remove)
    Notifications.unRoom(rid, 'deleteMessageBulk', removeMany)
  }
}

/** Rooms that the user has left or deleted himself, or is about to. */
const ownExits = new Set<string>()

const enter = (room: RoomRecord): OpenedRoom => {
  const rid = room._id
  ownExits.delete(rid)
  // Subscribe before loading the first page, or messages that arrive meanwhile would be missed.
  const unfollow = follow(room)
  RoomHistoryManager.getMoreIfIsEmpty(rid)
  return {
    rid,
    lastSeen: 0,
    unreadSince: new ReactiveVar<Date | undefined>(undefined),
    unreadFirstId: new ReactiveVar<string | undefined>(undefined),
    isUnreadOutOfSight: () => false,
    isCovered: () => false,
    uses: [],
    close() {
      unfollow()
      RoomHistoryManager.forget(rid)
    },
  }
}

const opened = new ReactiveVar<OpenedRoom[]>([])

/** Tracks the open rooms and which one is shown. */
export const RoomManager = {
  /** Emits the changed room under its id. */
  roomStream: new Streamer('room-data-observer'),

  /** In the order they were first opened. Reactive, like all getters here. */
  openedRooms: () => opened.get(),
  getOpenedRoomByRid: (rid: string | undefined) => opened.get().find((room) => room.rid === rid),

  /** The room on the screen; none while another page is shown. */
  shownRoom: () => session.get('shownRoom'),

  open: (room: RoomRecord) =>
    nonreactive(() => {
      const known = RoomManager.getOpenedRoomByRid(room._id)
      const entry = known ?? enter(room)
      entry.lastSeen = performance.now()
      if (!known) opened.set([...opened.get(), entry])
      session.set('shownRoom', room._id)
      RoomManager.closeOlderRooms()
    }),

  /** Leaves the room's page; the room stays open. */
  leave: () => session.delete('shownRoom'),

  close: (rid: string) =>
    nonreactive(() => {
      RoomManager.getOpenedRoomByRid(rid)?.close()
      opened.set(opened.get().filter((room) => room.rid !== rid))
      if (RoomManager.shownRoom() === rid) RoomManager.leave()
    }),

  /** Loads an open room anew, once the user may read it again. */
  reopen(rid: string) {
    const isShown = RoomManager.shownRoom() === rid
    RoomManager.close(rid)
    if (isShown) router.repeat()
  },

  /** Closes a room and, if it is shown, goes to the home page. */
  lose(rid: string) {
    if (RoomManager.shownRoom() === rid) {
      popover.close()
      goHome()
    }
    RoomManager.close(rid)
  },

  /** Takes the answer to the user's own leaving, after which nobody need tell him that he is out. */
  leftByUser<R>(rid: string, answer: Promise<R>) {
    ownExits.add(rid)
    answer.catch(() => ownExits.delete(rid))
    return answer
  },

  closeOlderRooms() {
    const byAge = [...opened.get()].sort((a, b) => b.lastSeen - a.lastSeen)
    for (const { rid, uses } of byAge.slice(maxRoomsOpen))
      if (uses.every(({ aborted }) => aborted)) RoomManager.close(rid)
  },

  closeAllRooms() {
    for (const { rid } of nonreactive(() => opened.get())) RoomManager.close(rid)
  },
}

/** Brings what someone who is about to become a member may have missed of a room that he already has open. */
const showToMember = (rid: string) => {
  if (isSubscribed(rid)) return
  afterFlush(() => {
    if (!RoomManager.getOpenedRoomByRid(rid)) return
    const history = RoomHistoryManager.getRoom(rid)
    if (history.isBlank() || !roomMessages.hears(rid)) RoomManager.reopen(rid)
    else history.catchUp()
    // The panels beside it too.
    realtime.unseenChanges.changed()
  })
}

export const registerRoomManager = () => {
  callbacks.add('roomExit', RoomManager.leave)
  callbacks.add(
    'afterLogoutCleanUp',
    RoomManager.closeAllRooms,
    callbacks.priority.MEDIUM,
    'roommanager-after-logout-cleanup',
  )
  realtime.foremost = RoomManager.shownRoom
  const onEnd = (rid: string, type: string, isDeleted: boolean) => {
    const stays = RoomManager.shownRoom() === rid && roomTypes.getConfig(type)?.membershipEnded(rid, isDeleted)
    if (stays) return
    // A visitor's chat tells by itself how it has ended.
    if (RoomManager.shownRoom() === rid && !ownExits.has(rid) && type !== 'l')
      toast.info(t('No_longer_in_room', escapeHTML(roomTypes.nameOf(rid) ?? '')))
    RoomManager.lose(rid)
  }
  let hasReconnected = false
  // The first sync reports what ended before this page was loaded. The user may still be allowed to read that room.
  const onEndWhileAway: typeof onEnd = (rid, ...about) =>
    hasReconnected ? onEnd(rid, ...about) : afterFlush(() => RoomManager.reopen(rid))

  callbacks.add('cachedCollection-received-rooms', ({ _id, t }, action) => {
    if (action === 'removed') onEnd(_id, t, true)
  })
  callbacks.add('cachedCollection-sync-rooms', ({ _id, t }, action) => {
    if (action === 'removed') onEndWhileAway(_id, t, true)
  })
  callbacks.add('cachedCollection-received-subscriptions', ({ rid, t }, action) => {
    if (action === 'removed') onEnd(rid, t, false)
    else showToMember(rid)
  })
  const onSynced = ({ rid, t }: SubscriptionRecord, action: string) => {
    // The same answer may bring a new membership.
    if (action === 'removed') afterFlush(() => isSubscribed(rid) || onEndWhileAway(rid, t, false))
    else showToMember(rid)
  }
  // The first to hear, while the room's record is still there.
  callbacks.add('cachedCollection-sync-subscriptions', onSynced, callbacks.priority.HIGH)
  Notifications.onLogged('Users:Deleted', ({ userId }) => {
    for (const { rid } of RoomManager.openedRooms())
      RoomHistoryManager.getRoom(rid).removeMany({ rid, 'u._id': userId })
  })
  CachedCollectionManager.onReconnect(() => {
    hasReconnected = true
    const shown = RoomManager.shownRoom()
    const rooms = RoomManager.openedRooms().map(({ rid }) => rid)
    // The one that is read goes first.
    for (const rid of rooms.sort((a, b) => Number(b === shown) - Number(a === shown)))
      RoomHistoryManager.getRoom(rid).catchUp()
  })
  accounts.onLogin(() => {
    // Rooms opened anonymously look different once the user is logged in.
    if (RoomManager.openedRooms().length === 0) return
    RoomManager.closeAllRooms()
    router.repeat()
  })
  accounts.onLogin(() =>
    Notifications.onUser('message', (message) =>
      upsertMessage({
        msg: {
          ...message,
          ts: message.ts ?? new Date(),
          u: message.u ?? { _id: 'vylo.bot', username: 'vylo.bot' },
          private: true,
        },
      }),
    ),
  )
}

import { For, onCleanup, Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { checkRoom } from '../foundation/data/checks'
import {
  AuthzCachedCollection,
  CachedChatRoom,
  ChatMessage,
  ChatRoom,
  ChatSubscription,
  ownUser,
} from '../foundation/data/collections'
import type { RoomRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { autorun, nonreactive, ReactiveVar, session } from '../platform/reactivity'
import { RealtimeError, realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { Include, template } from '../platform/templates'
import { call } from '../shell/call'
import { drawMain, drawPage } from '../shell/document/page'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { gate } from '../shell/gate'
import { Layout } from '../shell/layoutSwitch'
import { Burger } from '../shell/widgets/Burger'
import { Loading } from '../shell/widgets/Loading'
import './room.css'
import { startConversation } from './conversation'
import { RoomHistoryManager } from './history/RoomHistoryManager'
import { RoomManager } from './RoomManager'

const show = (room: RoomRecord) => {
  const rid = room._id
  const subscription = ChatSubscription.findOne({ rid })
  const { usernames: _, ...eventData } = room
  drawPage('main')
  RoomManager.open(room)
  session.set('openedRoom', rid)
  fireGlobalEvent('room-opened', eventData)
  // A customer's chat that has been closed stays out of the sidebar.
  if (subscription?.open === false && room.open !== false) call('openRoom', rid).catch(() => {})
  const message = router.query('msg')
  if (message) RoomHistoryManager.getSurroundingMessages({ _id: message, rid })
}

/** Asks the server for a room that is not cached: one to preview, or a new direct conversation. */
const fetchRoom = async (type: string, name: string) => {
  if (type === 'd' && !hasAllPermission('view-d-room')) {
    throw new RealtimeError('error-not-allowed', 'error-not-allowed')
  }
  const found =
    type === 'd'
      ? await realtime.call('getRoomById', (await startConversation(name)).rid)
      : await realtime.call('getRoomByTypeAndName', type, name)
  const room = checkRoom(found)
  if (!room) throw new Error('error-invalid-room')
  CachedChatRoom.receive('updated', room)
}

/** The permissions decide whether a conversation is found. */
const isReadyFor = (type: string) =>
  gate() === 'open' &&
  (!accounts.userId() || (CachedChatRoom.ready.get() && (type !== 'd' || AuthzCachedCollection.ready.get())))

/** Opens the room in the URL once its data is ready. Stops when the user navigates away. */
const openRoom = (type: string, name: string) => {
  let isOver = false
  /** Who signs in meanwhile may see more. */
  let askedAs: string | null | undefined
  let center: 'awaitedRoom' | 'roomNotFound' = 'awaitedRoom'
  onCleanup(() => {
    isOver = true
  })

  /**
   * The link to a message in a direct conversation names the partner of whoever made it. Where that is the user himself,
   * only the message tells which conversation is meant.
   */
  const message = router.query('msg')
  const linked = new ReactiveVar(ChatMessage.findOne(message, { reactive: false })?.rid ?? '')
  const isOwnName = () => type === 'd' && name === ownUser()?.username
  const findLinked = async (id: string) => {
    const rid = (await realtime.call('getSingleMessage', id))?.rid
    if (!ChatRoom.findOne(rid)) throw new Error('error-invalid-room')
    linked.set(rid!)
  }

  autorun((waiting) => {
    const isReady = isReadyFor(type)
    const link = isOwnName() ? message : undefined
    const room = isReady && (link ? ChatRoom.findOne(linked.get()) : roomTypes.findRoom(type, name))
    if (room) {
      isOver = true
      waiting.stop()
      return nonreactive(() => show(room))
    }
    drawMain(center)
    const userId = accounts.userId()
    if (!isReady || askedAs === userId) return
    askedAs = userId
    const asking = link ? findLinked(link) : fetchRoom(type, name)
    asking.catch((error) => {
      if (isOver || askedAs !== userId) return
      session.set('roomNotFound', { type, name, error })
      center = 'roomNotFound'
      drawMain(center)
    })
  })
}

/** Stands in for a room until the server has answered. A phone's menu leads elsewhere meanwhile. */
const AwaitedRoom = template('awaitedRoom', {
  view: () => (
    <>
      <Show when={!Layout.isEmbedded()}>
        <header class="pn-header">
          <Burger />
        </header>
      </Show>
      <Loading />
    </>
  ),
})

/** Every open room stays mounted, so switching back is instant. */
const OpenRooms = template('openRooms', {
  view: () => (
    <For each={RoomManager.openedRooms()}>
      {({ rid }) => (
        <div class="room-container" classList={{ shown: RoomManager.shownRoom() === rid }}>
          <Include name="room" data={{ _id: rid }} />
        </div>
      )}
    </For>
  ),
})

export const registerOpenRoom = () => callbacks.add('openRoom', openRoom)

declare module '../platform/templates' {
  interface Templates {
    awaitedRoom: typeof AwaitedRoom
    openRooms: typeof OpenRooms
  }
}

/*
 * Builds the view of one open room and the state behind it. The setup creates the history, side
 * panel and message list for the room's id, ties read state, roles and incoming messages to them,
 * and hands the view one object of values and functions. New messages arrive through the
 * streamNewMessage callback, which either scrolls the list or raises a flag that the view turns
 * into a button. What the setup registers for roles and messages is undone by onCleanup when the
 * room closes.
 */
import { onCleanup, Show } from 'solid-js'
import { isSubscribed } from '../foundation/chat/roomTypes'
import { CachedCollectionManager } from '../foundation/data/cachedCollections'
import { ChatRoom, RoomRoles } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { hasAllPermission, hasRole } from '../foundation/users/permissions'
import { getUserPreference } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { randomId } from '../platform/random'
import { afterFlush, autorun, computed, ReactiveVar, session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { retry } from '../platform/retry'
import { Include, type Slot, template } from '../platform/templates'
import { Layout } from '../shell/layoutSwitch'
import { Icon } from '../shell/look/Icon'
import type { ParlonetTabBar } from '../shell/TabBar'
import { ContextualBar } from '../shell/widgets/ContextualBar'
import { composerFor } from './composer/composers'
import { MessageBox } from './composer/MessageBox'
import { Announcement } from './header/Announcement'
import { RoomHeader } from './header/RoomHeader'
import { RoomHistoryManager } from './history/RoomHistoryManager'
import { MessageRows } from './list/MessageRows'
import { createRoomList } from './list/roomList'
import { createRoomPanel } from './roomPanel'
import { keepReadState } from './unread/readState'
import { countUnreadAbove, UnreadBar } from './unread/UnreadBar'

const viewModes: Record<number, string> = { 1: 'cozy', 2: 'compact' }

/**
 * Only rooms of type 'c' are checked for reading rights. A room whose record isn't here yet passes
 * too, since its type is undefined.
 */
const canPreview = (rid: string) =>
  ChatRoom.findOne(rid, { fields: { t: 1 } })?.t !== 'c' ||
  settings.get('Accounts_AllowAnonymousRead') === true ||
  hasAllPermission('preview-c-room') ||
  isSubscribed(rid)

/**
 * Leaves out the user himself, so a leader sees no leader bar about himself.
 */
const leaderOf = (rid: string) => RoomRoles.findOne({ rid, roles: 'leader', 'u._id': { $ne: accounts.userId() } })?.u

/**
 * Swaps the room's roles only once the answer is here, so a failed call leaves the earlier ones in
 * place. Holders without a user id are skipped, and missing roles become an empty list.
 */
const loadRoles = async (rid: string) => {
  const holders = await realtime.call('getRoomRoles', rid)
  RoomRoles.remove({ rid })
  for (const { u, roles } of holders) if (u?._id) RoomRoles.insert({ _id: randomId(), rid, u, roles: roles ?? [] })
}

/** Loads the roles now and after each reconnection, since role events sent while offline are lost. */
const followRoles = (rid: string) => {
  // Read anew through the function given to retry, so that it can tell when the room has been
  // closed.
  let isOpen = true
  const load = () =>
    retry(
      () => loadRoles(rid),
      () => isOpen,
    )
  const stop = CachedCollectionManager.onReconnect(load)
  onCleanup(() => {
    isOpen = false
    stop()
    RoomRoles.remove({ rid })
  })
  load()
}

/** An open room: its messages, composer and side panel. Stays mounted until the room is closed. */
const Room = template('room', {
  setup: ({ _id: rid }: { _id: string }) => {
    const history = RoomHistoryManager.getRoom(rid)
    // Must come before the list, which takes the panel's showThread.
    const panel = createRoomPanel(rid)
    const list = createRoomList(rid, panel.showThread)
    const unreadAbove = computed(() => countUnreadAbove(rid, list.messages(), list.top()))
    const hasNews = new ReactiveVar(false)

    // The covering check goes in as a function, so it gives the state at the time of asking rather
    // than that of the setup.
    keepReadState(rid, unreadAbove, list, () => panel.tabBar.isCovering())
    followRoles(rid)
    // Reaching the end of the list by any way, scrolling or button, takes the news flag back.
    autorun(() => {
      if (list.isAtEnd()) hasNews.set(false)
    })

    // A random id per room, because several rooms stay mounted at once and each must remove just
    // its own callback.
    const news = randomId()
    callbacks.add(
      'streamNewMessage',
      (message: MessageRecord) => {
        // The callback hears messages of other open rooms as well, and an edited message is no
        // news.
        if (message.rid !== rid || message.editedAt) return
        // Only once it has been drawn, and the list has settled, can it be out of sight.
        if (message.u?._id !== accounts.userId())
          afterFlush(() => afterFlush(() => list.isAtEnd() || hasNews.set(true)))
        // Who answers in a thread goes on reading the room where he is.
        else if (!message.tmid) list.sendToBottom()
      },
      callbacks.priority.MEDIUM,
      news,
    )
    onCleanup(() => callbacks.remove('streamNewMessage', news))

    return {
      rid,
      history,
      list,
      unreadAbove,
      panel,
      tabBar: panel.tabBar,
      showNewest() {
        list.sendToBottom()
        composerFor(rid).requestInputFocus()
      },
      // While the server holds newer messages that aren't loaded, the flag is held back: with the
      // flag set and hasMoreNext true, this is false and isFarBack true, so the view offers the
      // jump button. With hasMoreNext false, the news button wins even if the list has later rows.
      // The two never show together.
      hasNews: () => hasNews.get() && !history.hasMoreNext.get(),
      isFarBack: () => history.hasMoreNext.get() || list.hasLater(),
      showsHeader: () => !Layout.isEmbedded() || settings.get('UI_Show_top_navbar_embedded_layout') === true,
      // A preference of 2 gives 'compact'. An unset one counts as 0, which has no entry, so the
      // class stays empty.
      viewMode: () => viewModes[getUserPreference(accounts.userId(), 'messageViewMode') ?? 0] ?? '',
    }
  },
  // Clicks on the messages and the footer reach closeIfPreferred in the capture phase, before the
  // handlers of what was clicked, so a handler inside that stops the event can't keep the panel
  // from hearing it.
  view: (room) => (
    <>
      <section
        id={`chat-window-${room.rid}`}
        class="room dropzone"
        classList={{
          admin: hasRole(accounts.userId() ?? '', 'admin'),
          selecting: session.get(`selectedMessages_${room.rid}`) !== undefined,
        }}
        aria-label={t('Channel')}
      >
        <Show when={room.showsHeader()}>
          <RoomHeader _id={room.rid}>
            <Include name="RoomsActionTab" data={{ tabBar: room.tabBar }} otherwise={<div class="pn-room-actions" />} />
          </RoomHeader>
        </Show>
        <Show when={!Layout.isEmbedded()}>
          <Announcement rid={room.rid} />
        </Show>
        <div
          class={`messages-box ${room.viewMode()}`}
          on:click={{ handleEvent: room.panel.closeIfPreferred, capture: true }}
        >
          <Show when={leaderOf(room.rid)}>
            {(leader) => <Include name="leaderBar" data={{ leader: leader(), hidden: room.list.isReadingOn() }} />}
          </Show>
          <UnreadBar rid={room.rid} count={room.unreadAbove()} />
          <Include name="mentionTicks" data={{ list: room.list.element, changes: room.list.drawn }} />
          <Show
            when={canPreview(room.rid)}
            fallback={<p class="pn-empty">{t('You_must_join_to_view_messages_in_this_channel')}</p>}
          >
            <MessageRows rid={room.rid} list={room.list} />
          </Show>
          <Show when={room.hasNews()}>
            <button type="button" class="new-message" onClick={room.showNewest}>
              <Icon name="arrow-down" />
              {t('New_messages')}
            </button>
          </Show>
          <Show when={room.isFarBack() && !room.hasNews()}>
            <button type="button" class="jump-recent" onClick={room.showNewest}>
              <Icon name="arrow-down" />
              {t('Jump_to_recent_messages')}
            </button>
          </Show>
        </div>
        <footer class="footer" on:click={{ handleEvent: room.panel.closeIfPreferred, capture: true }}>
          <MessageBox
            rid={room.rid}
            messages={room.list.messages}
            sendToBottom={room.list.sendToBottom}
            reveal={room.list.reveal}
          />
        </footer>
      </section>
      <ContextualBar tabBar={room.tabBar} data={room.panel.data} />
    </>
  ),
})

/**
 * Adds these names to the shared Templates interface, so that TypeScript knows the room template
 * and the data that the two slots take.
 */
declare module '../platform/templates' {
  interface Templates {
    room: typeof Room
    RoomsActionTab: Slot<{ tabBar: ParlonetTabBar }>
    mentionTicks: Slot<{ list(): HTMLElement | undefined; changes(): unknown }>
  }
}

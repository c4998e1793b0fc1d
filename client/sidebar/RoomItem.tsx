/*
 * Draws one row of the sidebar through three templates. `chatRoomItem` wraps a room or
 * subscription in getters and passes the result to `sidebarItem`, which draws the link, name,
 * unread badge and menu button and includes `sidebarItemIcon` for the icon or presence dot. A menu
 * entry needs no wrapping, as `sidebarItem` reads nothing but the fields of `SidebarItemData`.
 * Values are read through functions and getters when the view needs them, so a changed record
 * redraws just the parts that read it.
 */
import { createMemo, mergeProps, Show } from 'solid-js'
import { isSubscribed, lastingQuery, type RoomData, roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import type { IconName } from '../foundation/icons'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { partnerIdIn } from '../foundation/users/people'
import { presenceOf } from '../foundation/users/presence'
import { type RouteName, router } from '../platform/router'
import { Include, template } from '../platform/templates'
import { RoomManager } from '../rooms/RoomManager'
import { menu } from '../shell/drawer/menu'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import { PresenceDot } from '../shell/widgets/PresenceDot'
import { openItemMenu } from './itemMenu'
import { LastMessage } from './LastMessage'
import { isStill } from './roomsInView'
import { viewMode } from './sectionQuery'

/** A row of the sidebar: a room, or an entry of a side menu. */
export interface SidebarItemData extends Omit<RoomData, 'lastMessage'> {
  name?: string
  icon?: IconName
  /** Whether it links to the current page. */
  active?: boolean

  /** For a room: its avatar URL, its name in the route, and its URL. */
  avatar?: string
  username?: string
  route?: string
  /** Has no id if the room has no messages yet. */
  lastMessage?: Partial<MessageRecord>
  /** Whether the row is a search result. */
  toolbar?: boolean

  /** For a menu entry: its route. */
  pathSection?: RouteName
}

/** Renders a room or a subscription as a sidebar row. */
const ChatRoomItem = template('chatRoomItem', {
  setup: (room: RoomData & { toolbar?: boolean }) => {
    const type = () => room.t ?? ''
    const name = () => roomTypes.getRoomName(type(), room)
    // Rows that only scroll past skip their avatar: hundreds of them would slow down the page.
    const showsAvatar = createMemo((before: boolean) => before || isStill.get(), false)
    // In `mergeProps` the getters win over fields of the same name in the room, and the other
    // fields pass through and stay reactive. A getter that gives undefined lets the room's own
    // field show.
    return {
      roomData: mergeProps(room, {
        // Without an icon, `sidebarItemIcon` falls back to the presence dot, which is what a
        // direct room shows.
        get icon() {
          return room.t === 'd' ? undefined : roomTypes.getIcon(room)
        },
        // Once `showsAvatar` has turned true it stays true for this row, so a picture doesn't
        // vanish when scrolling starts again.
        get avatar() {
          return showsAvatar() ? roomTypes.getConfig(type())?.getAvatarPath(room) : undefined
        },
        get username() {
          return room.name || name()
        },
        get route() {
          return roomTypes.getRouteLink(type(), room, room.toolbar ? lastingQuery() : undefined)
        },
        get name() {
          return name()
        },
        // A subscription names its room in `rid`, a room record has just its own `_id`. With room
        // `r1` shown, both `{ _id: 's1', rid: 'r1' }` and `{ _id: 'r1' }` are active.
        get active() {
          return RoomManager.shownRoom() === (room.rid ?? room._id)
        },
        get lastMessage() {
          // The room is looked up only if the record has no message of its own and the setting is
          // on. With the setting off, the row goes without a message.
          if (room.lastMessage || !settings.get('Store_Last_Message')) return room.lastMessage
          // The placeholder has no `ts`, so the extended view shows its text without a time.
          return ChatRoom.findOne(room.rid ?? room._id)?.lastMessage ?? { msg: t('No_messages_yet') }
        },
      }),
    }
  },
  view: (item) => <Include name="sidebarItem" data={item.roomData} />,
})

const SidebarItem = template('sidebarItem', {
  setup: (item: SidebarItemData) => {
    const hasUnread = () => (item.unread ?? 0) > 0
    return {
      // Menu entries have neither id. Links of rooms get `tabIndex` -1, because the arrow keys
      // move between them and the list is a single tab stop.
      isRoom: () => Boolean(item.rid || item._id),
      /** A visitor who is still queued can't be hidden or marked. */
      hasMenu: () => item.rid && (item.t !== 'l' || isSubscribed(item.rid)),
      isLivechatQueue: () => item.pathSection === 'livechat-queue',
      isExtendedViewMode: () => viewMode() === 'extended',
      // A room's own route comes first, then the path of a menu entry. With neither, the link has
      // no `href`.
      link: () => item.route ?? (item.pathSection && router.path(item.pathSection)),
      mySelf: () => item.t === 'd' && item.username === item.u?.username,
      streaming: () => Object.keys(item.streamingOptions ?? {}).length > 0,
      // The organisation layer overrides these: a badge for the kind of room, and whether a call is running.
      badge: (): string | undefined => undefined,
      call: (): boolean => false,
      // Gives the text "undefined" when there is no count, so the view reads it only while
      // `hasUnread` is true.
      count: () => `${item.unread}`,
      hasUnread,
      // A count marks the row even if `hideUnreadStatus` is set; that flag silences a bare alert
      // only. So `unread: 2` with the flag is marked, while `unread: 0, alert: true` with the flag
      // is not.
      showUnread: () => hasUnread() || (!item.hideUnreadStatus && Boolean(item.alert)),
      // Mentions of the user take precedence over those of a group. A direct room with both gets
      // `badge badge--unread badge--dm badge--user-mentions`.
      badgeClass: () => {
        const mentions = item.userMentions ? 'badge--user-mentions' : item.groupMentions ? 'badge--group-mentions' : ''
        return `badge badge--unread ${item.t === 'd' ? 'badge--dm' : ''} ${mentions}`
      },
      openMenu: (event: MouseEvent & { currentTarget: HTMLElement }) => openItemMenu(item, event),
    }
  },
  // Must stay a single element, since `Rows` sets the position on it. `Rows` also reads `data-id`
  // to find the focused row in its list, so it has to be the `_id` that the list is keyed by.
  view: (row, item) => (
    <li
      class="sidebar-item"
      classList={{
        [`js-sidebar-type-${item.t ?? ''}`]: true,
        'sidebar-item--unread': row.showUnread(),
        'sidebar-item--active': item.active,
        'popup-item': item.toolbar,
      }}
      data-id={item._id}
      onClick={menu.close}
    >
      <a
        class="sidebar-item__link"
        href={row.link()}
        aria-description={row.showUnread() ? t('Unread') : undefined}
        aria-current={item.active ? 'page' : undefined}
        tabIndex={row.isRoom() ? -1 : undefined}
      >
        <Show when={!row.isLivechatQueue()}>
          <span class={row.isRoom() ? 'sidebar-item__picture' : 'sidebar-item__picture--option'}>
            <Avatar url={item.avatar} />
          </span>
        </Show>
        <span class="sidebar-item__body">
          <span class="sidebar-item__name">
            <Include name="sidebarItemIcon" data={item} />
            <span class="sidebar-item__ellipsis pn-line" translate="no">
              {item.name}
            </span>
            <Show when={row.mySelf()}>
              <span>({t('You')})</span>
            </Show>
            <Show when={row.streaming()}>
              <Icon name="video" class="sidebar-item__streaming" />
            </Show>
            <Show when={row.call()}>
              <span class="sidebar-item__call" role="img" aria-label={t('CALL_STARTED')}>
                <Icon name="cvp-phone" />
              </span>
            </Show>
            <Show when={row.isExtendedViewMode() && item.lastMessage?.ts}>
              {(time) => <time class="sidebar-item__time">{DateFormat.timeAgo(time())}</time>}
            </Show>
          </span>
          <Show when={row.isExtendedViewMode()}>
            <span class="sidebar-item__details">
              <Show when={row.badge()}>{(badge) => <span class="badge badge--vylo pn-line">{badge()}</span>}</Show>
              <Show when={item.lastMessage}>
                {(message) => <LastMessage message={message()} isDirect={item.t === 'd'} />}
              </Show>
            </span>
          </Show>
        </span>
        <Show when={row.hasUnread()}>
          <span class={row.badgeClass()} translate="no">
            {row.count()}
          </span>
        </Show>
      </a>
      <Show when={row.hasMenu()}>
        <button
          type="button"
          class="sidebar-item__menu"
          aria-label={t('Options')}
          // The search's results are a list box, which can't hold buttons.
          aria-hidden={item.toolbar}
          tabIndex={item.toolbar ? -1 : undefined}
          onClick={row.openMenu}
        >
          <Icon name="menu" />
        </button>
      </Show>
    </li>
  ),
})

const SidebarItemIcon = template('sidebarItemIcon', {
  setup: (item: SidebarItemData) => {
    // The user whose presence is shown. An item without `rid` is taken to stand for the user
    // directly, with `_id` as the user's id.
    const uid = () => (item.rid ? partnerIdIn(item.rid) : item._id)
    return {
      uid,
      status: createMemo(() => {
        if (item.t === 'd') return presenceOf(uid())
        // A visitor without a known status counts as offline. Other kinds of room have no status,
        // so their icon gets no status class.
        return item.t === 'l' ? (roomTypes.getUserStatus('l', item.rid ?? '') ?? 'offline') : undefined
      }),
    }
  },
  view: (part, item) => (
    <Show
      when={item.icon}
      fallback={
        <PresenceDot
          userId={part.uid()}
          status={part.status()}
          named
          class={`sidebar-item__user-status--${part.status()}`}
        />
      }
    >
      {(icon) => (
        <span class={`sidebar-item__icon ${part.status() ? `sidebar-item__icon-status--${part.status()}` : ''}`}>
          <Icon name={icon()} />
        </span>
      )}
    </Show>
  ),
})

/**
 * Adds the three names to the interface of the templates module by declaration merging.
 */
declare module '../platform/templates' {
  interface Templates {
    chatRoomItem: typeof ChatRoomItem
    sidebarItem: typeof SidebarItem
    sidebarItemIcon: typeof SidebarItemIcon
  }
}

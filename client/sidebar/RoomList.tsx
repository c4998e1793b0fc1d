import { createMemo, Show } from 'solid-js'
import { roomTypes, UiTextContext } from '../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import type { Cursor } from '../platform/store/cursor'
import type { FindOptions } from '../platform/store/options'
import type { Selector } from '../platform/store/selector'
import { Include, type TemplateName, template } from '../platform/templates'
import { Rows } from './Rows'
import { sectionOrder, sectionSelector, showsUnread } from './sectionQuery'
import { steady } from './steadyRows'

/** What a section's template gets; `label` is the key of its heading. */
export interface SidebarSection {
  identifier: string
  header?: string
  label?: string
  /** Lists the public rooms for an anonymous user. */
  anonymous?: boolean
  /** Draws the section in place of the usual list. */
  customTemplate?: TemplateName
  /** For a section with rules of its own: which subscriptions it lists, and in which order. */
  selector?: Selector
  sort?: FindOptions['sort']
}

/** Rebuilds the query only when its own dependencies change, not on every record change. */
export const live = <T extends { _id: string }>(query: () => Cursor<T>) => {
  const cursor = createMemo(query)
  return createMemo(() => cursor().fetch())
}

/** These sections show even when they are empty. */
const alwaysShown = ['merged', 'd']

const RoomList = template('roomList', {
  setup: (section: SidebarSection) => {
    const own = (wanted: Selector) =>
      live(() => {
        const selector = { $and: [section.selector ?? sectionSelector(section.identifier), wanted] }
        return ChatSubscription.find(selector, { sort: section.sort ?? sectionOrder() })
      })
    const rooms = section.anonymous
      ? steady(
          live(() => ChatRoom.find({ t: 'c' }, { sort: { name: 1 } })),
          ChatRoom,
        )
      : steady(own({}), ChatSubscription)
    return {
      rooms,
      unread: section.identifier === 'unread' ? rooms : own(showsUnread),
      shouldAppear: () => rooms().length > 0 || section.anonymous || alwaysShown.includes(section.identifier),
      roomType: () => (section.anonymous ? '' : `type-${section.header ?? section.identifier}`),
      noSubscriptionText: () =>
        t(roomTypes.getConfig(section.identifier)?.getUiText?.(UiTextContext.NO_ROOMS_SUBSCRIBED) || 'No_channels_yet'),
    }
  },
  view: (list, section) => (
    <Show when={list.shouldAppear()}>
      <h3 class="rooms-list__type">{t(section.label ?? '')}</h3>
      <Show when={list.rooms().length > 0} fallback={<p class="rooms-list__empty-room">{list.noSubscriptionText()}</p>}>
        <Rows each={list.rooms()} unread={list.unread()} class={list.roomType()} label={t(section.label ?? '')}>
          {(room) => <Include name="chatRoomItem" data={room()} />}
        </Rows>
      </Show>
    </Show>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    roomList: typeof RoomList
  }
}

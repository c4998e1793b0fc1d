/*
 * Asks the server once, at setup, for the rooms that the user's tokens open, and draws those that
 * are not subscribed to as ordinary room items. Until the answer comes, or if the call fails, the
 * list is empty and the section says that there are no channels.
 */
import { For, Show } from 'solid-js'
import { isSubscribed } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { Include, template } from '../../platform/templates'

/** The sidebar's section of the rooms that the user's tokens open, and that they have not joined yet. */
const TokenChannelsList = template('tokenChannelsList', {
  setup: () => {
    const offered = new ReactiveVar<RoomRecord[]>([])
    realtime.call('findTokenChannels').then((rooms) => offered.set(rooms ?? []), console.warn)
    // Filters when the list is read, not when the answer arrives, so that a room joined in the
    // meantime can be left out without another call.
    return { rooms: () => offered.get().filter(({ _id }) => !isSubscribed(_id)) }
  },
  view: (list) => (
    <>
      <h3 class="rooms-list__type">Token Channels</h3>
      <Show when={list.rooms().length > 0} fallback={<p class="rooms-list__empty-room">{t('No_channels_yet')}</p>}>
        <ul aria-label="Token Channels">
          <For each={list.rooms()}>{(room) => <Include name="chatRoomItem" data={room} />}</For>
        </ul>
      </Show>
    </>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    tokenChannelsList: typeof TokenChannelsList
  }
}

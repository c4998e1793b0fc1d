/*
 * Builds the "#" list of the composer and draws its entries. `find` ranks the user's own channels
 * and private groups together with rooms from earlier server answers. `search` adds to those
 * answers when the local matches don't fill the list, and `found` being reactive makes them show
 * up.
 */
import { Show } from 'solid-js'
import { type RoomData, roomTypes } from '../../../foundation/chat/roomTypes'
import { ChatSubscription } from '../../../foundation/data/collections'
import { hasAllPermission } from '../../../foundation/users/permissions'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { Icon } from '../../../shell/look/Icon'
import { isConfidential } from '../../confidential'
import { matching, maxSuggestions } from './matches'
import type { SuggestionList } from './suggestions'

/**
 * Used both for matching and for display, so an entry is found by the title that it shows.
 */
const titleOf = (room: RoomData) => roomTypes.getRoomName(room.t ?? '', room)

/** What a room is found by. The name of a discussion is an id. */
const namesOf = (room: RoomData) => [titleOf(room), room.prid ? undefined : room.name]

/** Suggests rooms to mention. */
export const rooms = (rid: string): SuggestionList => {
  const found = new ReactiveVar<RoomData[]>([])

  const known = (word: string) => {
    // What is written or read while the list is open does not change it.
    const own = ChatSubscription.find({ t: { $in: ['c', 'p'] } }, { sort: { ls: -1 }, reactive: false }).fetch()
    // A room that is both subscribed to and in a server answer appears once, as the subscription.
    const names = new Set(own.map(({ name }) => name))
    const others = found.get().filter(({ name }) => !names.has(name!))
    return matching<RoomData>(word, [...own, ...others], namesOf).slice(0, maxSuggestions)
  }

  return {
    title: 'Channels',
    trigger: '#',
    template: 'messagePopupChannel',
    // The inserted text is built from `name` even for a discussion, whose entry shows its title
    // instead.
    find: (word) => known(word).map((room) => ({ ...room, text: `#${room.name}` })),
    // Asks nothing for an empty word, a full list, a missing permission or a confidential room,
    // where the word must stay on the client.
    async search(word) {
      if (!word || known(word).length >= maxSuggestions || !hasAllPermission('view-outside-room')) return
      if (isConfidential(rid)) return
      const answer = await realtime.call('spotlight', word, null, { rooms: true }, rid)
      // Read after the wait, so that rooms stored meanwhile by another search are neither lost nor
      // added twice.
      const names = found.get().map(({ name }) => name)
      found.set([...found.get(), ...(answer.rooms ?? []).filter(({ name }) => !names.includes(name))])
    },
  }
}

const RoomSuggestion = template('messagePopupChannel', {
  view: (_, { item }: { item: RoomData }) => (
    <>
      <Show when={roomTypes.getIcon(item)}>{(icon) => <Icon name={icon()} />}</Show>
      <span class="pn-line">{titleOf(item)}</span>
    </>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    messagePopupChannel: typeof RoomSuggestion
  }
}

/*
 * Renders a titled section with one link for each room: picture, name, last message with its age,
 * and unread count. Rows are keyed by _id, so a row stays in place and gets the new record when
 * its room changes. Rooms appear in the order they are given; sorting and filtering are up to the
 * caller.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { type RoomData, roomTypes } from '../../../foundation/chat/roomTypes'
import { t } from '../../../foundation/language/texts'
import { Avatar } from '../../../shell/look/Avatar'
import { Icon } from '../../../shell/look/Icon'
import type { Found } from '../../../sidebar/search/findRooms'
import { RT_SERVICE } from '../../consts'
import { Person } from '../Person'
import { Preview, timeAgo } from '../Preview'
import { avatarOf, linkTo, partnerIdOf } from '../rooms'
import { Unread } from '../Unread'

/**
 * A service room goes by the name of its service, or the word "Service" if that is missing or
 * empty, and not by its own name. Other rooms prefer fname to name.
 */
const nameOf = (room: RoomData) =>
  room.t === RT_SERVICE ? room.cvpService?.name || t('Service') : room.fname || room.name

/**
 * In a direct room, type 'd', the room's name serves as the partner's username. A room without a
 * last message shows no time, and a short notice instead of the preview.
 */
const ConversationRow = (props: { room: RoomData }) => (
  <a class="customer-row" href={linkTo(props.room)}>
    <Show when={props.room.t !== 'd'} fallback={<Person username={props.room.name} userId={partnerIdOf(props.room)} />}>
      <div class="customer-avatar">
        <Avatar url={avatarOf(props.room)} />
        <Show when={roomTypes.getIcon(props.room)}>{(icon) => <Icon name={icon()} />}</Show>
      </div>
    </Show>
    <span class="customer-row__name pn-line">{nameOf(props.room)}</span>
    <Show when={props.room.lastMessage?.ts}>{(ts) => <time>{timeAgo(ts())}</time>}</Show>
    <span class="customer-row__text">
      <Show when={props.room.lastMessage} fallback={t('No_messages_yet')}>
        {(message) => <Preview message={message()} />}
      </Show>
      <Unread count={props.room.unread} />
    </span>
  </a>
)

/**
 * The heading is rendered even for an empty list, so a caller that doesn't want it has to check
 * first.
 */
export const ConversationList = (props: { title: string; rooms: Found[] }) => (
  <section aria-label={props.title}>
    <h2 class="customer-heading">{props.title}</h2>
    <Key each={props.rooms} by="_id">
      {(room) => <ConversationRow room={room()} />}
    </Key>
  </section>
)

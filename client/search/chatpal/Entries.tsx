/*
 * Renders the hits of a Chatpal search as list items: messages, users and rooms. Message and room
 * entries share `RoomLine`, which looks up the room and the user's subscription in the
 * collections, so that icon and link follow changes there. Texts that may hold marked words pass
 * through `Highlighted`, while a username needed as a plain value has its em tags removed instead.
 */
import { For, type JSX, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription } from '../../foundation/data/collections'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'

export interface MessageEntry {
  _id: string
  rid: string
  /**
   * May be a string, so it goes through `new Date` before it is formatted.
   */
  created: Date | string
  username: string
  /**
   * `Highlighted` splits this at the em tags. With `big` marked, `a big cat` becomes `a `, `big`
   * and ` cat`, and the parts at odd indexes are emphasized. A text that begins with a marked word
   * yields an empty first part, so the order still holds.
   */
  text: string
}

export interface UserEntry {
  user_username: string
  user_name: string
}

export interface RoomEntry {
  _id: string
  room_name: string
  room_topic?: string
  room_description?: string
  room_announcement?: string
}

/** The service wraps the matched words in `em`. Any other markup is shown as text. */
const Highlighted = (props: { text?: string }) => (
  <bdi>
    <For each={(props.text ?? '').split(/<em>(.*?)<\/em>/is)}>
      {(part, index) => <>{index() % 2 ? <em>{part}</em> : part}</>}
    </For>
  </bdi>
)

/** The room's icon and name, and a link into it. A room that the user isn't in has no link. */
const RoomLine = (props: { rid: string; name?: JSX.Element; link: string; query?: string; children?: JSX.Element }) => {
  const room = () => ChatRoom.findOne(props.rid)
  // Rooms of type `d` get their icon here. A room that isn't in the collection goes to `getIcon`
  // as an empty object.
  const icon = () => (room()?.t === 'd' ? 'at' : roomTypes.getIcon(room() ?? {}))
  const path = () => {
    const subscription = ChatSubscription.findOne({ rid: props.rid })
    return subscription && roomTypes.getRouteLink(subscription.t, subscription)
  }
  // A `name` that is passed in wins over the stored room's name. Messages pass none, so their line
  // shows a name only if the room is in the collection.
  return (
    <h4 class="chatpal-entry__head">
      <Show when={icon()}>{(name) => <Icon name={name()} />}</Show>
      <span class="pn-line">{props.name ?? (room() && roomTypes.getRoomName(room()!.t, room()!))}</span>
      <Show when={path()}>{(path) => <a href={path() + (props.query ?? '')}>{props.link}</a>}</Show>
      {props.children}
    </h4>
  )
}

export const FoundMessage = template('ChatpalSearchSingleMessage', {
  view: (_, entry: MessageEntry) => (
    <li class="chatpal-entry">
      <RoomLine rid={entry.rid} link={t('Chatpal_go_to_message')} query={`?msg=${encodeURIComponent(entry._id)}`}>
        <time class="chatpal-entry__time">{DateFormat.formatDate(new Date(entry.created))}</time>
      </RoomLine>
      <div class="chatpal-entry__person">
        <Avatar username={entry.username} />
        <div class="pn-row__body">
          <b>{entry.username}</b>{' '}
          <time class="chatpal-entry__time">{DateFormat.formatTime(new Date(entry.created))}</time>
          <p>
            <Highlighted text={entry.text} />
          </p>
        </div>
      </div>
    </li>
  ),
})

export const FoundUser = template('ChatpalSearchSingleUser', {
  // The name goes into the avatar and the route, which need it without tags: `ann` marked and
  // followed by `a` becomes `anna`.
  setup: (entry: UserEntry) => ({ username: () => entry.user_username.replace(/<\/?em>/gi, '') }),
  view: ({ username }, entry) => (
    <li class="chatpal-entry chatpal-entry__person">
      <Avatar username={username()} />
      <div class="pn-row__body">
        <h4>
          <Highlighted text={entry.user_name} />
        </h4>
        <a href={router.path('direct', { username: username() })}>{t('Chatpal_go_to_user')}</a>
      </div>
    </li>
  ),
})

export const FoundRoom = template('ChatpalSearchSingleRoom', {
  // The name comes from the hit, so a room that isn't in the collection still has a title. Absent
  // or empty topics, descriptions and announcements are filtered out and leave no empty box.
  view: (_, entry: RoomEntry) => (
    <li class="chatpal-entry">
      <RoomLine rid={entry._id} name={<Highlighted text={entry.room_name} />} link={t('Chatpal_go_to_room')} />
      <For each={[entry.room_topic, entry.room_description, entry.room_announcement].filter(Boolean)}>
        {(text) => (
          <p class="chatpal-entry__box">
            <Highlighted text={text} />
          </p>
        )}
      </For>
    </li>
  ),
})

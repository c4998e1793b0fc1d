/*
 * Defines how single suggestions look, as templates that a list can pick by name. Each is given
 * the entry as `item`, and those for users and channels also highlight `match` in it through
 * `Marked`. The two slots for an empty result share one text. The declaration at the end makes all
 * these names known to the type checker.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { fillSlot, type Slot, template } from '../../platform/templates'
import { Avatar } from '../look/Avatar'
import { Icon } from '../look/Icon'
import type { Entry } from './PopupList'

/** The entries of a `PopupList`, by the kind of what is looked for. */

interface Found {
  item: Entry
  match?: string
}

/**
 * The "@" is part of the text that is searched, so a `match` that begins with it is found too.
 */
const Username = (props: Found) => <Marked text={`@${props.item.username}`} match={props.match} />

const UserItem = template('popupList_item_default', {
  view: (_, data: Found) => (
    <>
      <Avatar username={data.item.username} />
      <span class="pn-line">
        <Show when={settings.get('UI_Use_Real_Name')} fallback={<Username {...data} />}>
          {data.item.name} (<Username {...data} />)
        </Show>
      </span>
    </>
  ),
})

const ChannelItem = template('popupList_item_channel', {
  view: (_, data: Found) => (
    <>
      <Avatar username={data.item.fname} roomIcon />
      <span class="pn-line">
        #<Marked text={data.item.fname} match={data.match} />
      </span>
    </>
  ),
})

/** A search result: a room or a user. */
const RoomSearch = template('roomSearch', {
  // The type `u` marks a user, who gets an at sign coloured by status. Anything else gets the icon
  // of its room type, or none if there is no such icon.
  view: (_, data: Found) => (
    <>
      <Show when={data.item.type !== 'u'} fallback={<AtSign status={data.item.status} />}>
        <Show when={roomTypes.getIcon(data.item)}>{(icon) => <Icon name={icon()} />}</Show>
      </Show>
      <span class="pn-line">{data.item.name}</span>
    </>
  ),
})

// `as const` keeps the names as literals, so that they match the keys declared for `Templates`
// below.
for (const name of ['roomSearchEmpty', 'userSearchEmpty'] as const)
  fillSlot(name, { view: () => <>{t('Nothing_found')}.</> })

/**
 * This and `Marked` are constants that the views above refer to, so no view may be drawn before
 * the module has loaded.
 */
const AtSign = (props: { status?: string }) => <Icon name="at" class={`status-${props.status}`} />

/** A text with the first occurrence of `match` highlighted. */
const Marked = (props: { text: string; match?: string }) => {
  const start = () => (props.match ? props.text.toLowerCase().indexOf(props.match.toLowerCase()) : -1)
  const end = () => start() + props.match!.length
  return (
    <Show when={start() >= 0} fallback={props.text}>
      {props.text.slice(0, start())}
      <b>{props.text.slice(start(), end())}</b>
      {props.text.slice(end())}
    </Show>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    popupList_item_default: typeof UserItem
    popupList_item_channel: typeof ChannelItem
    roomSearch: typeof RoomSearch
    roomSearchEmpty: Slot
    userSearchEmpty: Slot
  }
}

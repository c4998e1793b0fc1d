import { createEffect, For, type JSX, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { fillSlot, Include, type Slot, type TemplateName, template } from '../../platform/templates'
import { Avatar } from '../look/Avatar'
import { Icon } from '../look/Icon'

// biome-ignore lint/suspicious/noExplicitAny: what an entry holds is up to the template that draws it
export type Entry = any

interface Entries {
  id?: string
  /** What a screen reader calls the list. */
  label?: string
  items: Entry[]
  /** False while the entries are loading. */
  ready?: boolean
  /** Draws one entry, from `item` and `match`. */
  template_item?: TemplateName
  /** Draws one entry, in place of a template. */
  children?: (item: Entry) => JSX.Element
  noMatchTemplate?: TemplateName
  /** The search text, which is highlighted in each entry. */
  match?: string
  /** The index of the entry that Enter would choose. */
  selected?: number
  /** The pointer moves over the entry with this index. A list that opens under a resting pointer doesn't count. */
  onPoint?: (place: number) => void
  onClick?: (item: Entry) => void
}

/** The suggestions for a field that the user is typing in. */
export const PopupList = template('popupList', {
  setup: (data: Entries) => {
    createEffect(() => document.getElementById(`${data.id}-${data.selected}`)?.scrollIntoView({ block: 'nearest' }))
    return {}
  },
  view: (_, data: Entries) => (
    <div class="pn-popup-list" id={data.id} role="listbox" aria-label={data.label}>
      <Show when={data.ready !== false} fallback={<p class="pn-popup-list__note">{t('Loading')}…</p>}>
        <For each={data.items} fallback={<NoMatch template={data.noMatchTemplate} />}>
          {(item, place) => (
            <div
              id={`${data.id}-${place()}`}
              class="pn-popup-list__item"
              classList={{ selected: place() === data.selected }}
              role="option"
              tabIndex={-1}
              aria-selected={place() === data.selected}
              onPointerMove={() => data.onPoint?.(place())}
              // The field keeps the focus.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => data.onClick?.(item)}
            >
              {data.children?.(item) ?? (
                <Include name={data.template_item ?? 'popupList_item_default'} data={{ item, match: data.match }} />
              )}
            </div>
          )}
        </For>
      </Show>
    </div>
  ),
})

const NoMatch = (props: { template?: TemplateName }) => (
  <p class="pn-popup-list__note">
    <Include name={props.template} otherwise={t('Nothing_found')} />
  </p>
)

interface Found {
  item: Entry
  match?: string
}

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
  view: (_, data: Found) => (
    <>
      <Show when={data.item.type !== 'u'} fallback={<AtSign status={data.item.status} />}>
        <Show when={roomTypes.getIcon(data.item)}>{(icon) => <Icon name={icon()} />}</Show>
      </Show>
      <span class="pn-line">{data.item.name}</span>
    </>
  ),
})

for (const name of ['roomSearchEmpty', 'userSearchEmpty'] as const)
  fillSlot(name, { view: () => <>{t('Nothing_found')}.</> })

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

import { createEffect, For, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Include, type TemplateName, template } from '../../platform/templates'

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

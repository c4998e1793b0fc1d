import { createUniqueId, For, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { isComposing } from '../../platform/composing'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { type TemplateName, template, whenDrawn } from '../../platform/templates'
import { handleError } from '../errors'
import { type ErrorText, Notes } from '../forms/Field'
import { rewrite } from '../forms/TextField'
import { Icon } from '../look/Icon'
import { takeFocus } from '../overlays/keptKeys'
import { type Entry, PopupList } from './PopupList'
import './popupItems'
import { Tag } from './Tag'

export interface Lookup {
  /** The REST endpoint that searches for entries. */
  endpoint?: 'rooms.autocomplete.channelAndPrivate' | 'users.autocomplete'
  /** In place of an endpoint, searches what the client holds. */
  find?: (text: string) => Entry[]
  /** The entry's field that sorts the suggestions, labels the chosen ones and is matched against `exceptions`. */
  field: string
  /** What to ask the endpoint for a text; `{ term: text }` if not given. */
  selector?: (text: string) => object
  /** Further conditions that entries must meet. */
  conditions?: object
  /** Values that are never offered, in addition to those already chosen. */
  exceptions?: string[]
  /** Shown before the chosen ones, and can't be removed. */
  fixed?: Entry[]
  chosen: Entry[]
  onSelect: (item: Entry) => void
  onRemove: (item: Entry) => void
  /** Runs when the user has deleted all of the typed text. */
  onEmptied?: () => void
  /** Removes the characters that names can't contain from the typed text. */
  clean?: (text: string) => string
  label: string
  icon?: IconName
  placeholder?: string
  name?: string
  description?: string
  error?: ErrorText
  autofocus?: boolean
  template_item?: TemplateName
  noMatchTemplate?: TemplateName
  /** What is typed and not chosen may stay: elsewhere it keeps the form from being sent. */
  isFilter?: boolean
}

const limit = 10
const pause = 300

/**
 * A field for choosing users or rooms by typing part of their names. A name that is typed in full is chosen once the
 * user leaves the field.
 */
export const AutoComplete = template('inputAutocomplete', {
  setup: (data: Lookup) => {
    const text = new ReactiveVar('')
    const open = new ReactiveVar(false)
    const found = new ReactiveVar<Entry[]>([])
    const place = new ReactiveVar(0)
    /** The user has gone on before the suggestions were there. */
    let isAhead = false

    const tags = () => [...(data.fixed ?? []), ...data.chosen]
    const exceptions = () => [...(data.exceptions ?? []), ...tags().map((item) => item[data.field])]
    const items = computed(() =>
      found
        .get()
        .filter((item) => !exceptions().includes(item[data.field]))
        .sort((a, b) => String(a[data.field]).localeCompare(b[data.field]))
        .slice(0, limit),
    )

    const search = latest(async (term: string) => {
      if (data.find) return { items: data.find(term) }
      const query = data.selector?.(term) ?? { term }
      const selector = { ...query, exceptions: exceptions(), conditions: data.conditions }
      return APIClient.v1.get(data.endpoint!, { selector })
    }, pause)

    const isTyped = (item: Entry) => item[data.field]?.toLowerCase() === text.get().trim().toLowerCase()

    const look = async (term: string) => {
      isAhead = false
      text.set(term)
      open.set(term !== '')
      if (!term) return search.drop()
      try {
        found.set((await search.run(term)).items)
        place.set(Math.max(items().findIndex(isTyped), 0))
        if (isAhead) chooseNamed()
      } catch (error) {
        handleError(error)
      }
    }

    const choose = (item: Entry) => {
      look('')
      data.onSelect(item)
    }

    const chooseNamed = () => {
      isAhead = search.running()
      if (isAhead || data.isFilter || !text.get()) return
      const named = found.get().filter(isTyped)
      if (tags().some(isTyped)) look('')
      // Rooms may share a name.
      else if (named.length === 1) choose(named[0])
    }

    const mistake = () => (text.get() && !data.isFilter ? t('Choose_a_suggestion') : '')

    const move = (by: number) => place.set((place.get() + by + items().length) % items().length)

    return {
      id: createUniqueId(),
      text: () => text.get(),
      isOpen: () => open.get(),
      reopen: () => open.set(text.get() !== ''),
      leave() {
        open.set(false)
        chooseNamed()
      },
      error: () => (!open.get() && !search.running() && mistake()) || data.error,
      draw(input: HTMLInputElement) {
        if (data.autofocus) whenDrawn(() => takeFocus(input))
        autorun(() => input.setCustomValidity(mistake()))
      },
      isReady: () => !search.running() || items().length > 0,
      items,
      tags,
      place: () => place.get(),
      choose,

      write(event: Event & { currentTarget: HTMLInputElement }) {
        const input = event.currentTarget
        if (data.clean && !isComposing(event)) rewrite(input, data.clean(input.value))
        look(input.value)
        if (!input.value) data.onEmptied?.()
      },

      press(event: KeyboardEvent) {
        const deletes = event.key === 'Backspace' || event.key === 'Delete'
        if (deletes && !text.get() && data.chosen.length > 0) data.onRemove(data.chosen.at(-1))
        if (!open.get() || isComposing(event)) return
        const some = items().length > 0
        if (event.key === 'Escape') open.set(false)
        else if (event.key === 'ArrowDown' && some) move(1)
        else if (event.key === 'ArrowUp' && some) move(-1)
        else if (event.key !== 'Enter') return
        // Until the response arrives, the suggestions are for an earlier text.
        else if (search.running()) chooseNamed()
        else if (some) choose(items()[place.get()])
        // The surrounding dialog must not handle the key as well.
        event.preventDefault()
      },
    }
  },
  view: (field, data) => (
    <div class="pn-input">
      <label class="pn-input__label" for={`${field.id}-text`}>
        {data.label}
      </label>
      <div class="pn-input__wrapper">
        <Show when={data.icon}>
          {(icon) => (
            <span class="pn-input__icon">
              <Icon name={icon()} />
            </span>
          )}
        </Show>
        <div class="pn-input__element pn-tags">
          <For each={field.tags()}>
            {(item) => (
              <Tag
                text={(item.username && item.name) || item[data.field]}
                username={item.username}
                onRemove={data.fixed?.includes(item) ? undefined : () => data.onRemove(item)}
              />
            )}
          </For>
          <input
            ref={field.draw}
            id={`${field.id}-text`}
            type="text"
            class="pn-tags__input"
            name={data.name}
            placeholder={data.placeholder}
            value={field.text()}
            autocomplete="off"
            autocapitalize="none"
            role="combobox"
            aria-autocomplete="list"
            aria-describedby={`${field.id}-notes`}
            aria-invalid={Boolean(field.error())}
            aria-expanded={field.isOpen()}
            aria-controls={`${field.id}-list`}
            aria-activedescendant={
              field.isOpen() && field.items().length > 0 ? `${field.id}-list-${field.place()}` : undefined
            }
            onInput={field.write}
            onCompositionEnd={data.clean && field.write}
            onKeyDown={field.press}
            onFocus={field.reopen}
            onBlur={field.leave}
          />
        </div>
        <Show when={field.isOpen()}>
          <PopupList
            id={`${field.id}-list`}
            label={data.label}
            items={field.items()}
            ready={field.isReady()}
            template_item={data.template_item}
            noMatchTemplate={data.noMatchTemplate}
            match={field.text()}
            selected={field.place()}
            onClick={field.choose}
          />
        </Show>
      </div>
      <Notes id={field.id} of={{ error: field.error(), description: data.description }} />
    </div>
  ),
})

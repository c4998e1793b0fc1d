import { createUniqueId } from 'solid-js'
import { computed, ReactiveVar } from '../../../platform/reactivity'
import { latest } from '../../../platform/requests'
import type { TemplateName } from '../../../platform/templates'
import type { ChatMessages } from '../ChatMessages'
import { replaceText } from '../textField'

export interface Suggestion {
  /** Replaces the typed word. */
  text: string
  // biome-ignore lint/suspicious/noExplicitAny: whatever the template of its list shows
  [field: string]: any
}

/** An autocomplete list that opens above the box. */
export interface SuggestionList {
  /** A translation key. */
  title: string
  /** The prefix that opens the list. */
  trigger: string
  /** Whether only the first word of a text counts. */
  onlyFirst?: boolean
  /** Whether people also write the trigger and this word as they are. Enter then picks only what they have selected. */
  isTextToo?(word: string): boolean
  /** Renders an entry, passed as `item`. */
  template: TemplateName
  /** Returns the locally known matches for the word after the trigger. Reactive, so that late results are added. */
  find(word: string): Suggestion[]
  /** Fetches more matches from the server, which `find` then includes. */
  search?(word: string): Promise<unknown>
  onChoose?(suggestion: Suggestion): void
}

interface Word {
  list: SuggestionList
  start: number
  text: string
}

/** Debounce for server searches, in ms. */
const pause = 300

/** Tracks the word before the caret and offers completions. */
export const createSuggestions = (composer: ChatMessages, lists: SuggestionList[]) => {
  const word = new ReactiveVar<Word | undefined>(undefined)
  const selected = new ReactiveVar<string | undefined>(undefined)
  /** The start of the word for which the user dismissed the list. */
  let dismissed: number | undefined

  let offered: { word?: Word; items: Suggestion[] } = { items: [] }
  /** Late results come first: the list grows upwards, and so nothing moves under the pointer. */
  const items = computed(() => {
    const now = word.get()
    const found = now?.list.find(now.text) ?? []
    const known = now === offered.word ? offered.items : []
    const added = found.filter(({ text }) => !known.some((item) => item.text === text))
    if (now !== offered.word || added.length > 0) offered = { word: now, items: [...added, ...known] }
    return offered.items
  })
  /** The entry that Enter picks before the user has selected one. -1 if it picks none. */
  const first = () => {
    const now = word.get()
    return now?.list.isTextToo?.(now.text) ? -1 : 0
  }
  // Late results must not change which entry Enter picks.
  const place = () =>
    Math.max(
      first(),
      items().findIndex(({ text }) => text === selected.get()),
    )
  const select = (index: number) => selected.set(items().at(index % items().length)?.text)

  const search = latest(async ({ list, text }: Word) => list.search?.(text), pause)

  const close = () => {
    word.set(undefined)
    search.drop()
  }

  const readWord = (): Word | undefined => {
    const { value, selectionStart, selectionEnd } = composer.input!
    if (selectionStart !== selectionEnd) return undefined
    const before = value.slice(0, selectionEnd)
    const start = Math.max(before.lastIndexOf(' '), before.lastIndexOf('\n')) + 1
    const list = lists.find(
      ({ trigger, onlyFirst }) => before.startsWith(trigger, start) && (!onlyFirst || start === 0),
    )
    return list && { list, start, text: before.slice(start + list.trigger.length) }
  }

  const choose = (suggestion: Suggestion) => {
    const input = composer.input!
    const { list, start } = word.get()!
    replaceText(input, start, input.selectionEnd, `${suggestion.text} `)
    list.onChoose?.(suggestion)
  }

  const id = createUniqueId()
  return {
    /** The element ids of the list and of the selected entry. */
    id,
    active: () => `${id}-${place()}`,
    items,
    place,
    select,
    title: () => word.get()?.list.title,
    template: () => word.get()?.list.template,
    choose,
    close,

    /** Call whenever the text changes or the caret moves. */
    look() {
      const now = readWord()
      if (now?.start !== dismissed) dismissed = undefined
      const before = word.get()
      if (!now || now.start === dismissed) return close()
      if (now.list === before?.list && now.text === before.text && now.start === before.start) return
      word.set(now)
      selected.set(items()[first()]?.text)
      search.run(now).catch(console.warn)
    },

    /** Handles keys while the list is open. Returns whether it handled the key. */
    press(event: KeyboardEvent) {
      if (items().length === 0) return false
      if (event.key === 'ArrowDown') select(place() + 1)
      else if (event.key === 'ArrowUp') select(Math.max(place(), 0) - 1)
      else if (['Enter', 'Tab'].includes(event.key) && !event.shiftKey && items()[place()]) choose(items()[place()])
      else if (event.key === 'Escape') {
        dismissed = word.get()!.start
        close()
      } else return false
      return true
    },
  }
}

export type Suggestions = ReturnType<typeof createSuggestions>

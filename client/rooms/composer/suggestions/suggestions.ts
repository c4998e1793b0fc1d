import { createUniqueId } from 'solid-js'
import { computed, ReactiveVar } from '../../../platform/reactivity'
import { latest } from '../../../platform/requests'
import type { TemplateName } from '../../../platform/templates'
import type { ChatMessages } from '../ChatMessages'
import { replaceText } from '../textField'

export interface Suggestion {
  /** It takes the place of what was typed. */
  text: string
  // biome-ignore lint/suspicious/noExplicitAny: whatever the template of its list shows
  [field: string]: any
}

/** One of the lists that open above the box while somebody types a word. */
export interface SuggestionList {
  /** Key of the title. */
  title: string
  /** What the word begins with. */
  trigger: string
  /** Whether only the first word of a text counts. */
  onlyFirst?: boolean
  /** Draws an entry, given as `item`. */
  template: TemplateName
  /** What is known at once for the rest of the word. Reactive. */
  find(word: string): Suggestion[]
  /** Asks the server for more, which `find` gives from then on. */
  search?(word: string): Promise<unknown>
  onChoose?(suggestion: Suggestion): void
}

interface Word {
  list: SuggestionList
  start: number
  text: string
}

/** As long as a person needs between two letters. */
const pause = 300

/** Follows the word before the caret, and offers what may be meant by it. */
export const createSuggestions = (composer: ChatMessages, lists: SuggestionList[]) => {
  const word = new ReactiveVar<Word | undefined>(undefined)
  const selected = new ReactiveVar<string | undefined>(undefined)
  /** Where the word begins for which the person has closed the list. */
  let dismissed: number | undefined

  const items = computed(() => {
    const { list, text } = word.get() ?? {}
    return list?.find(text!) ?? []
  })
  // What comes meanwhile moves entries, but never another one under the Enter key.
  const place = () =>
    Math.max(
      0,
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
    /** Of the list's element, and of the entry's that Enter would choose. */
    id,
    active: () => `${id}-${place()}`,
    items,
    place,
    title: () => word.get()?.list.title,
    template: () => word.get()?.list.template,
    choose,
    close,

    /** To be called whenever the text has changed or the caret has moved. */
    look() {
      const now = readWord()
      if (now?.start !== dismissed) dismissed = undefined
      const before = word.get()
      if (!now || now.start === dismissed) return close()
      if (now.list === before?.list && now.text === before.text && now.start === before.start) return
      word.set(now)
      select(0)
      search.run(now).catch(console.warn)
    },

    /** Answers the keys that are meant for an open list; tells whether this was one. */
    press(event: KeyboardEvent) {
      if (items().length === 0) return false
      if (event.key === 'ArrowDown') select(place() + 1)
      else if (event.key === 'ArrowUp') select(place() - 1)
      else if (['Enter', 'Tab'].includes(event.key) && !event.shiftKey) choose(items()[place()])
      else if (event.key === 'Escape') {
        dismissed = word.get()!.start
        close()
      } else return false
      return true
    },
  }
}

export type Suggestions = ReturnType<typeof createSuggestions>

/*
 * Holds the state behind the search field and turns typing, keys and clicks into searches or
 * suggestions. `typed` is what stands in the field, while `scope.text` is what was last searched
 * for. Input waits for a pause; Enter or a chosen suggestion goes to `search` at once, which also
 * cancels the waiting timer.
 */
import { onCleanup } from 'solid-js'
import { isComposing } from '../platform/composing'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'
import type { Provider, Suggestion } from './names'
import type { Scope } from './scope'

/**
 * In milliseconds, counted from the last input.
 */
const pause = 300
const listKeys = ['Enter', 'ArrowUp', 'ArrowDown']

/** The search field and its suggestions. Typing searches, or only suggests where the provider can. */
export const createSearchBox = (scope: Scope, { supportsSuggestions }: Provider) => {
  const typed = new ReactiveVar('')
  const suggestions = new ReactiveVar<Suggestion[]>([])
  const active = new ReactiveVar<number | undefined>(undefined)
  const request = latest((text: string) =>
    realtime.call('parlonetSearch.suggest', text, scope.context(), scope.parentPayload, scope.options()),
  )
  let timer: ReturnType<typeof setTimeout> | undefined

  const close = () => {
    request.drop()
    suggestions.set([])
    active.set(undefined)
  }

  const search = (text: string | undefined) => {
    clearTimeout(timer)
    close()
    // A suggestion whose action returns no text has done its work, so only the list closes.
    if (text === undefined) return
    typed.set(text)
    scope.searchFor(text)
  }

  const suggest = async (text: string) => {
    close()
    const found = await request.run(text).catch(() => [])
    // Nothing is suggested for a text that has already been searched for.
    if (text !== scope.text.get()) suggestions.set(found ?? [])
  }

  const afterPause = () => {
    clearTimeout(timer)
    timer = setTimeout(() => (supportsSuggestions ? suggest : search)(typed.get()), pause)
  }

  const choose = ({ action, text }: Suggestion) => search(action ? action() : text)

  const move = (by: 1 | -1) => {
    const { length } = suggestions.get()
    const from = active.get() ?? (by > 0 ? -1 : 0)
    // Wraps at both ends. Of three entries with none active, down gives (-1 + 1 + 3) % 3 = 0 and
    // up gives (0 - 1 + 3) % 3 = 2. An empty list would give NaN, so the caller checks the length.
    active.set((from + by + length) % length)
  }

  document.addEventListener('click', close)
  onCleanup(() => {
    document.removeEventListener('click', close)
    clearTimeout(timer)
  })

  return {
    typed: () => typed.get(),
    suggestions: () => suggestions.get(),
    active: () => active.get(),
    highlight: (index: number) => active.set(index),
    choose,

    type(text: string) {
      typed.set(text)
      afterPause()
    },

    onKeyUp({ key }: KeyboardEvent) {
      // Releasing an arrow key must not start the pause, because `suggest` would then clear the
      // highlight.
      if (!listKeys.includes(key)) afterPause()
    },

    onKeyDown(event: KeyboardEvent) {
      if (isComposing(event) || !listKeys.includes(event.key)) return
      if (event.key === 'Enter') {
        const highlighted = suggestions.get()[active.get() ?? -1]
        if (highlighted) choose(highlighted)
        else search(typed.get().trim())
      } else if (suggestions.get().length > 0) move(event.key === 'ArrowDown' ? 1 : -1)
      else return
      // Reached only by keys that were used; arrows without a list keep their usual effect.
      event.preventDefault()
    },
  }
}

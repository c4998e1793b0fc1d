import { createSignal } from 'solid-js'
import { replaceNames } from '../../client/messages/emoji/replaceNames'

const [characters, setCharacters] = createSignal<ReadonlyMap<string, string>>()
let isLoading = false

const load = async () => {
  if (isLoading) return
  isLoading = true
  const table = await import('../../client/messages/emoji/emojiByName').catch(() => undefined)
  if (table) setCharacters(table.characters)
  isLoading = false
}

/** Writes emoji for their short names. Reactive: the table of them loads with the first text that may need it. */
export const withEmoji = (text: string) => {
  if (!/:[\w+-]+:/.test(text)) return text
  if (!characters()) load()
  return replaceNames(text, (name) => characters()?.get(name))
}

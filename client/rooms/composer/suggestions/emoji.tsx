/*
 * Finds emoji codes for a typed word and offers them in two lists, one for the text and one for
 * reactions. Both share the search, the template and the step that remembers a choice as recent.
 * They differ in the text they insert, while the bare code is kept beside it for drawing and
 * remembering.
 */
import { addRecentEmoji, emoji } from '../../../foundation/chat/emoji'
import { prefers } from '../../../foundation/users/preferences'
import { Include, template } from '../../../platform/templates'
import { matching } from './matches'
import type { Suggestion, SuggestionList } from './suggestions'

const maxSuggestions = 10

/** Skin tone variants match only once the typed text reaches the tone suffix. */
const matchesTone = (code: string, text: string) => {
  const suffix = code.search(/_tone[1-5]:$/)
  const start = code.indexOf(text)
  // In ":wave_tone2:" the suffix starts at 5. The text "wave" ends there (1 + 4 = 5) and doesn't
  // match, but "wave_" reaches 6 and does.
  return suffix < 0 || (start <= suffix && start + text.length > suffix)
}

const find = (word: string) => {
  const { emojiStandard, base } = emoji.packages
  if (!emojiStandard || !prefers('useEmojis')) return []
  if (emojiStandard.asciiList?.has(`:${word}`)) return []
  const text = word.toLowerCase()
  const recent = base.emojisByCategory.recent.map((name) => `:${name}:`)
  // Codes that aren't recent share the place behind the last recent one, so they follow in
  // alphabetical order.
  const place = (code: string) => (recent.includes(code) ? recent.indexOf(code) : recent.length)
  const isOffered = (code: string) => !emoji.packages[emoji.list[code].emojiPackage]?.later?.has(code)
  const codes = Object.keys(emoji.list)
    .filter((code) => code.includes(text) && matchesTone(code, text) && isOffered(code))
    .sort((a, b) => place(a) - place(b) || (a < b ? -1 : 1))
  return matching(text, codes, (code) => [code.slice(1, -1)]).slice(0, maxSuggestions)
}

const list = {
  title: 'Emoji',
  template: 'messagePopupEmoji' as const,
  // Recent emoji are kept without colons, so ":wave:" is stored as "wave".
  onChoose: ({ code }: Suggestion) => addRecentEmoji(code.slice(1, -1)),
}

export const emojis: SuggestionList = {
  ...list,
  trigger: ':',
  // French has a space before the colon, as in "voici :", and ":3" is the face of a cat.
  isTextToo: (word) => /^\d?$/.test(word),
  find: (word) => find(word).map((text) => ({ text, code: text })),
}

/** Suggests reactions to the last message. */
export const reactions: SuggestionList = {
  ...list,
  trigger: '+:',
  find: (word) => find(word).map((code) => ({ text: `+${code}`, code })),
}

const EmojiSuggestion = template('messagePopupEmoji', {
  view: (_, { item }: { item: Suggestion }) => (
    <>
      <Include name="renderEmoji" data={{ emoji: item.code }} />
      <span class="pn-line">{item.code}</span>
    </>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    messagePopupEmoji: typeof EmojiSuggestion
  }
}

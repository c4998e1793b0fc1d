import { emoji } from '../../foundation/chat/emoji'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { escapeHTML } from '../../platform/markup'
import { inText, type Step } from './rendering'

const letter = '[\\p{L}\\p{N}_]'

/** Matches whole words only. A boundary is required only where the word starts or ends with a letter. */
const whole = (word: string) => {
  const before = new RegExp(`^${letter}`, 'u').test(word) ? `(?<!${letter})` : ''
  const after = new RegExp(`${letter}$`, 'u').test(word) ? `(?!${letter})` : ''
  return before + escapeRegExp(word) + after
}

/** The end of bold text and the like; paragraphs, items and cells hold plain text. */
const endOfMark = /^<\/(?!(?:p|li|td|th)>)/

/** Marks the user's highlight words in plain text, but not in URLs, names of emoji, bold text and the like. */
export const highlightWords = (): Step | false => {
  const words = (getUserPreference(accounts.userId(), 'highlights') ?? [])
    .map((word) => escapeHTML(word.trim()))
    .filter(Boolean)
    .sort((a, b) => b.length - a.length)
  const pattern = new RegExp(`https?://\\S+|&#?\\w+;|(${words.map(whole).join('|')})|:([\\p{L}\\p{N}_+-]+)(?=:)`, 'giu')

  const mark = (text: string): string =>
    text.replace(pattern, (found, word, name) => {
      if (word) return `<span class="highlight-text">${found}</span>`
      return name && !emoji.list[`${found}:`] ? `:${mark(name)}` : found
    })

  return (
    words.length > 0 &&
    ((message) => {
      if (message.html.search(pattern) < 0) return
      const parts = message.html.split(/(<[^<>]*>)/)
      message.html = parts
        .map((part, index) => (index % 2 === 1 || endOfMark.test(parts[index + 1]) ? part : inText(part, mark)))
        .join('')
    })
  )
}

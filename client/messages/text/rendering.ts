import type { MessageRecord } from '../../foundation/data/records'
import { OwnMarkup } from '../../platform/markup'
import { randomId } from '../../platform/random'

/** A message while its text is being made: a copy, which the steps of `renderChain.ts` change as they like. */
export interface Rendering extends Partial<MessageRecord> {
  /** The text so far, as markup. What was typed stands in it escaped. */
  html: string
  tokens: RenderToken[]
}

export type Step = (message: Rendering) => void

/** Finished markup, for which a placeholder stands in the text so that the later steps leave it alone. */
interface RenderToken {
  text: string
  /** What was typed there, escaped: it comes back where no markup may stand. */
  noHtml: string
}

// Nobody can type a placeholder: each page has its own.
const secret = randomId()
const placeholder = new RegExp(`=!=${secret}(\\d+)=!=`, 'g')
const tagOrPlaceholder = new RegExp(`<[^<>]*>|${placeholder.source}`, 'g')
const betweenText = new RegExp(`(<[^<>]*>|=!=${secret}\\d+=!=)`)

/** Puts markup aside and gives the placeholder that stands for it. */
export const hide = ({ tokens }: Rendering, text: string, noHtml: string) =>
  `=!=${secret}${tokens.push({ text, noHtml }) - 1}=!=`

/** A part of the text as it was typed, still escaped. */
export const typed = (message: Rendering, part: string): string =>
  part.replace(placeholder, (_, index) => typed(message, message.tokens[index].noHtml))

/** Changes what people read, and leaves tags and hidden markup alone. */
export const inText = (html: string, change: (text: string) => string) =>
  html
    .split(betweenText)
    .map((part, index) => (index % 2 === 0 ? change(part) : part))
    .join('')

const reveal = (message: Rendering, part: string): string =>
  part.replace(tagOrPlaceholder, (found, index) =>
    // Markup inside a tag would break out of its attribute.
    index === undefined ? typed(message, found) : reveal(message, message.tokens[index].text),
  )

/** Puts what was hidden in its place. */
export const finish = (message: Rendering) =>
  // biome-ignore lint/plugin: this is where the steps vouch for what they made: nothing in it was taken over unescaped
  new OwnMarkup(message.tokens.length > 0 ? reveal(message, message.html) : message.html)

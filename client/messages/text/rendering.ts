import type { MessageRecord } from '../../foundation/data/records'
import { randomId } from '../../platform/random'

/** A copy of a message being rendered, which the steps of `renderChain.ts` mutate. */
export interface Rendering extends Partial<MessageRecord> {
  /** The HTML so far. User input in it is escaped. */
  html: string
  tokens: RenderToken[]
}

export type Step = (message: Rendering) => void

/** Finished HTML, replaced in the text by a placeholder so that later steps leave it alone. */
interface RenderToken {
  text: string
  /** The escaped source text, used where HTML is not allowed. */
  noHtml: string
  /** A block ends its own line. The break after it is dropped last, since the steps look for the start of a line. */
  isBlock?: boolean
  /** A link whose label may hold emoji, but no other link. */
  isLabelled?: boolean
}

// Random per page load, so that users can't forge a placeholder.
const secret = randomId()
const placeholder = new RegExp(`=!=${secret}(\\d+)=!=`, 'g')
const tagOrPlaceholder = new RegExp(`<[^<>]*>|${placeholder.source}(<br>|\n)?`, 'g')
const betweenText = new RegExp(`(<[^<>]*>|=!=${secret}\\d+=!=)`)

/** Stores HTML as a token and returns its placeholder. */
export const hide = (
  { tokens }: Rendering,
  text: string,
  noHtml: string,
  kind?: Pick<RenderToken, 'isBlock' | 'isLabelled'>,
) => `=!=${secret}${tokens.push({ text, noHtml, ...kind }) - 1}=!=`

/** Returns a part of the text as it was typed, still escaped. */
export const typed = (message: Rendering, part: string): string =>
  part.replace(placeholder, (_, index) => typed(message, message.tokens[index].noHtml))

/** Transforms the visible text, leaving tags and placeholders alone. */
export const inText = (html: string, change: (text: string) => string) =>
  html
    .split(betweenText)
    .map((part, index) => (index % 2 === 0 ? change(part) : part))
    .join('')

const reveal = (message: Rendering, part: string): string =>
  part.replace(tagOrPlaceholder, (found, index, lineBreak = '') => {
    // Markup inside a tag would break out of its attribute.
    if (index === undefined) return typed(message, found)
    const { text, isBlock } = message.tokens[index]
    return reveal(message, text) + (isBlock ? '' : lineBreak)
  })

/** Returns the HTML with its placeholders replaced. */
export const revealed = (message: Rendering) =>
  message.tokens.length > 0 ? reveal(message, message.html) : message.html

import { emoji } from '../../foundation/chat/emoji'

const characters = new Intl.Segmenter()

/** How the server measures a text. */
export const messageProperties = {
  /** Counts graphemes: an emoji with a skin tone is one. */
  length: (text: string) => [...characters.segment(text)].length,

  /** An emoji counts as one character, however long its name. */
  messageWithoutEmojiShortnames: (text: string) =>
    text.replace(/:\w+:/g, (name) => (Object.hasOwn(emoji.list, name) ? ' ' : name)),
}

import { emoji } from '../../foundation/chat/emoji'
import { settings } from '../../foundation/settings'

const characters = new Intl.Segmenter()

/** How the server measures a text. */
export const messageProperties = {
  /** Counts graphemes: an emoji with a skin tone is one. */
  length: (text: string) => [...characters.segment(text)].length,

  /** An emoji counts as one character, however long its name. */
  messageWithoutEmojiShortnames: (text: string) =>
    text.replace(/:\w+:/g, (name) => (Object.hasOwn(emoji.list, name) ? ' ' : name)),
}

export const isTooLong = (text: string) => {
  const limit = settings.get('Message_MaxAllowedSize') ?? Number.POSITIVE_INFINITY
  const { length, messageWithoutEmojiShortnames } = messageProperties
  // Counting graphemes is slow, so skip it when even the raw length is within the limit.
  return text.length > limit && length(messageWithoutEmojiShortnames(text)) > limit
}

/*
 * Checks that combined characters and listed emoji names each count as one.
 */
import { expect, test } from 'vitest'
import { emoji } from '../../foundation/chat/emoji'
import { messageProperties } from './messageProperties'

const { length, messageWithoutEmojiShortnames } = messageProperties
emoji.list[':tada:'] = { emojiPackage: 'test' }

// An unlisted name keeps its length: `:tada::nope:` is 1 + 6.
test.each([
  ['e\u0301', 1],
  ['👍🏽', 1],
  ['👨‍👩‍👧', 1],
  [':tada::tada:', 2],
  [':tada::nope:', 7],
  [':constructor:', 13],
])('%s counts as %i', (text, characters) => {
  expect(length(messageWithoutEmojiShortnames(text))).toBe(characters)
})

/*
 * Feeds the custom emoji package with updates and deletions, as the server's events do, and reads
 * back what is drawn in texts and in reactions. The tests share the package's module state: the
 * cleanup deletes the pictures, but the old codes of renamed ones stay on record, leading to names
 * that are gone.
 */
import { afterEach, expect, test } from 'vitest'
import { shown } from '../../../testing/messageText'
import { emoji } from '../../foundation/chat/emoji'
import { flush } from '../../platform/reactivity'
import { deleteEmojiCustom, emojiCustom, updateEmojiCustom } from './customEmoji'
import { renderEmoji } from './Emoji'
import './standardEmoji'

emoji.packages.emojiCustom = emojiCustom

afterEach(() => {
  // Each deletion puts a new array in place, so the loop goes on over the old one undisturbed.
  for (const name of emojiCustom.emojisByCategory.parlonet) deleteEmojiCustom({ name })
})

/** The names of the custom pictures in a message that was here before any rename. */
const pictures = (msg: string, ts = new Date(0)) => {
  flush()
  return Array.from(shown({ msg, ts }).matchAll(/data-emoji="([^"]*)"/g), ([, name]) => name)
}

test('names and aliases are drawn, and follow a rename, a repeated update and a deletion', () => {
  const text = 'at 10::party: :fest: :Party: `:party:` :fiesta: :feier:'
  updateEmojiCustom({ name: 'party', aliases: ['fest'], extension: 'gif' })
  expect(pictures(text)).toEqual(['party', 'party'])

  const renamed = { name: 'fiesta', previousName: 'party', aliases: ['feier'], extension: 'gif' }
  updateEmojiCustom(renamed)
  updateEmojiCustom(renamed)
  // The old name leads on to fiesta, which is also drawn for its own name and alias. The old alias
  // :fest: is gone, since a rename records just the name.
  expect(pictures(text)).toEqual(['fiesta', 'fiesta', 'fiesta'])
  // In a message written after the rename, :party: is no longer taken for the old name.
  expect(pictures(text, new Date(Date.now() + 1000))).toEqual(['fiesta', 'fiesta'])
  expect(emojiCustom.emojisByCategory.parlonet).toEqual(['fiesta'])

  // Equal names mean an edit without a rename. It names no aliases, so :feier: is dropped.
  updateEmojiCustom({ name: 'fiesta', previousName: 'fiesta', extension: 'gif' })
  expect(pictures(':feier:')).toEqual([])

  deleteEmojiCustom(renamed)
  expect(pictures(text)).toEqual([])
  expect([':party:', ':fest:', ':fiesta:', ':feier:'].filter((code) => code in emoji.list)).toEqual([])
})

test('messages and reactions keep their pictures through two renames, and a standard emoji gets its name back', () => {
  updateEmojiCustom({ name: 'smile', extension: 'png' })
  updateEmojiCustom({ name: 'blob', previousName: 'smile', extension: 'png' })
  updateEmojiCustom({ name: 'orb', previousName: 'blob', extension: 'png' })
  updateEmojiCustom({ name: 'sphere', previousName: 'orb', extension: 'png' })
  // :smile: is the standard emoji again, whose sprite has no data-emoji. The other two lead to
  // sphere, because a rename also redirects the earlier ones.
  expect(pictures(':smile: :blob: :orb:')).toEqual(['sphere', 'sphere'])
  expect(renderEmoji(':blob:')?.html).toContain('sphere.png')
  expect(':blob:' in emoji.list).toBe(false)
})

test('it replaces a standard emoji of the same name in reactions until it is deleted, but never in a text', () => {
  for (const name of ['smile', 'melting_face']) updateEmojiCustom({ name, extension: 'png' })
  expect(renderEmoji(':smile:')?.html).toContain('smile.png')
  // Not every server knows this one.
  expect(pictures(':smile: :melting_face:')).toEqual(['melting_face'])
  deleteEmojiCustom({ name: 'smile' })
  expect(renderEmoji(':smile:')?.html).toContain('😄')
})

test('a name adds neither markup nor style', () => {
  // Unescaped, the quote and the angle bracket would end the attribute and the tag, and the round
  // bracket the unquoted url().
  const name = '"><img src=x>);color#'
  updateEmojiCustom({ name, extension: 'png' })
  const { body } = new DOMParser().parseFromString(renderEmoji(`:${name}:`)!.html, 'text/html')
  const [span, ...more] = body.querySelectorAll<HTMLElement>('*')
  expect([span.dataset.emoji, span.style.length, more]).toEqual([name, 1, []])
  expect(decodeURIComponent(span.style.backgroundImage)).toContain(`/emoji-custom/${name}.png?_dc=`)
})

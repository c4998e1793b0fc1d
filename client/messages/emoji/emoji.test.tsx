/*
 * Checks how typed names, characters and emoticons become standard emoji, and what the picker and
 * the suggestions offer. Texts go through the message rendering, and `read` shortens the sprites
 * in the result so that a case fits on a line. The registry is shared, so what one test adds to it
 * is still there for the tests after it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { setSettings } from '../../../testing/given'
import { shown } from '../../../testing/messageText'
import { emoji } from '../../foundation/chat/emoji'
import { flush } from '../../platform/reactivity'
import { emojis } from '../../rooms/composer/suggestions/emoji'
import { Emoji } from './Emoji'
import { emoticons } from './emoticons'

/** Emoji as [name] or [emoticon] and character, large ones in capitals. */
const read = (msg: string) =>
  shown(msg).replace(
    /<span class="emoji-sprite( big)?"(?: title="(?::(\w+):|(\S+))")?>(.*?)<\/span>/gu,
    (_, big, name, face, character) => `[${big ? (name ?? face).toUpperCase() : (name ?? face)}]${character}`,
  )

beforeEach(async () => {
  // The standard package may still be loading when the first test begins.
  await vi.waitUntil(() => emoji.packages.emojiStandard)
  flush()
})

// Emoji are large if the message holds nothing else. In "12:30:tada::Tada: :none:" the part "30"
// is no name, so its closing colon may open "tada"; names are case-sensitive, so ":Tada:" stays.
// Digits, "©" and "™" need a variation selector to count as emoji. Emoticons need white space or
// an edge before them, hence "a:)" stays text.
test.each([
  [':tada:', '[TADA]🎉'],
  ['🎉 :+1:\n:heart:', '[TADA]🎉 [THUMBSUP]👍️<br>[HEART]❤️'],
  [':tada: yes', '[tada]🎉 yes'],
  [':tada: `x`', expect.stringMatching(/^\[tada]/)],
  ['12:30:tada::Tada: :none:', '12:30[tada]🎉:Tada: :none:'],
  [':wave_tone2: 👋🏼 👩‍🚀 🇦🇹 1️⃣', '[WAVE_TONE2]👋🏼 [WAVE_TONE2]👋🏼 [WOMAN_ASTRONAUT]👩‍🚀 [FLAG_AT]🇦🇹 [ONE]1️⃣'],
  ['0\uFE0F 0 © ™ 1 * #', '[digit_zero]0\uFE0F 0 © ™ 1 * #'],
  ["hi :) ;-), :'(", 'hi [:)]🙂 [;-)]😉, [:&#39;(]😢'],
  [':p\n:b', '[:P]😛<br>[:B]😛'],
  ['> :) so\n# :)\n>:)', expect.stringMatching(/^<blockquote>\[:\)]🙂 so<\/blockquote><h1>\[.*<blockquote>\[/)],
  ['a:) (plan b) http://x <3', expect.not.stringContaining('emoji')],
  ['`D`:\\ and :)`D` #fff:) or word:)', expect.not.stringContaining('emoji')],
  ['`:tada:` [:tada:](https://a.example/:tada:)', expect.not.stringContaining('🎉')],
])('%j', (typed, drawn) => expect(read(typed)).toEqual(drawn))

test('every emoticon is converted', () => {
  // A new face must also get past the quick test `likely`, as "\o/" does by its leading backslash;
  // otherwise the text comes back untouched.
  expect([...emoticons].filter(([face, character]) => !read(`so ${face}`).endsWith(`]${character}`))).toEqual([])
})

test('with emoji and emoticons switched off, the text stays as typed', () => {
  setSettings({ Accounts_Default_User_Preferences_convertAsciiEmoji: false })
  expect(read(':) :tada: x')).toBe(':) [tada]🎉 x')
  setSettings({ Accounts_Default_User_Preferences_useEmojis: false })
  expect(read(':) :tada:')).toBe(':) :tada:')
})

test('the picker finds each section, and every name is listed', () => {
  const { emojisByCategory, toneList, emojiCategories } = emoji.packages.emojiStandard
  for (const { key } of emojiCategories) expect(emojisByCategory[key].length).toBeGreaterThan(90)
  expect(emojisByCategory.people[0]).toBe('grinning')
  const shownNames = Object.values(emojisByCategory).flat()
  // toneList holds names without a tone. Tone 5 is the last one added for a name and stands for
  // all five.
  const tones = Object.keys(toneList).map((name) => `${name}_tone5`)
  expect([...shownNames, ...tones].filter((name) => !emoji.list[`:${name}:`])).toEqual([])
  expect(new Set(shownNames).size).toBe(shownNames.length)
})

test("the server's own emoji stand beside the others", () => {
  const place = draw(() => <Emoji emoji=":blob:" />)
  expect(place.textContent).toBe('')
  const toMarkup = (html: string) => html.replaceAll(':blob:', '<span class="emoji" title=":blob:">:blob:</span>')
  emoji.packages.emojiCustom = { ...emoji.packages.base, render: toMarkup, renderPicker: toMarkup }
  emoji.list[':blob:'] = { emojiPackage: 'emojiCustom' }
  // Entry and package go in first, since this announcement is what makes the component above
  // redraw.
  emoji.changed.changed()
  flush()
  expect(place.querySelector('.emoji')?.textContent).toBe(':blob:')
  expect(shown(':blob: :tada:')).toMatch(/class="emoji big".*class="emoji-sprite big"/)
})

test('what is newer than Unicode 11 is drawn, but not offered', () => {
  const { emojisByCategory, toneList } = emoji.packages.emojiStandard
  // Later emoji enter neither table, so these totals don't include them.
  expect(Object.values(emojisByCategory).flat()).toHaveLength(1687)
  expect(Object.keys(toneList)).toHaveLength(228)
  expect(read(':melting_face: :handshake_tone2: x')).toBe('[melting_face]🫠 [handshake_tone2]🤝🏼 x')
  expect(emojis.find('melting')).toEqual([])
  // The plain handshake is offered, while its tones are drawn but not suggested.
  expect(emojis.find('handshake').map(({ text }) => text)).toEqual([':handshake:'])
  for (const name of ['person_in_bed_tone1', 'ghost', 'tools', 'curly_haired', 'regional_indicator_z', 'tone5']) {
    expect(emojis.find(name)[0]?.text).toBe(`:${name}:`)
  }
})

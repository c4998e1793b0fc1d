/*
 * Drives the suggestions through a real text field: typed text fires `input`, which runs `look`,
 * and key events go straight to `press`. Most tests use small lists fed by one reactive variable,
 * so that changing it imitates results arriving late. The last ones check the emoji list and
 * command previews directly.
 */
import { createRoot } from 'solid-js'
import { beforeEach, expect, test } from 'vitest'
import { setSettings } from '../../../../testing/given'
import { emoji } from '../../../foundation/chat/emoji'
import { slashCommands } from '../../../foundation/chat/slashCommands'
import { ReactiveVar, session } from '../../../platform/reactivity'
import { ChatMessages } from '../ChatMessages'
import { previewedCommand } from './commands'
import { emojis } from './emoji'
import { createSuggestions, type SuggestionList } from './suggestions'

const known = new ReactiveVar(['ruben', 'benno'])
/**
 * Matches by substring and keeps the order of `known`, so any reordering seen in a test comes from
 * `createSuggestions`.
 */
const list = (trigger: string, more: Partial<SuggestionList> = {}): SuggestionList => ({
  title: trigger,
  trigger,
  template: 'messagePopupUser',
  find: (word) =>
    known
      .get()
      .filter((name) => name.includes(word))
      .map((name) => ({ text: trigger + name })),
  ...more,
})

/**
 * The field has to be in the document to take focus and receive `execCommand`.
 */
const input = document.body.appendChild(document.createElement('textarea'))
const composer = new ChatMessages('general')
composer.initializeInput(input)
/**
 * No component owns the reactive computations here, so a root does.
 */
const suggestions = createRoot(() =>
  createSuggestions(composer, [list('@'), list('/', { onlyFirst: true }), list(':', { isTextToo: (word) => !word })]),
)
input.addEventListener('input', suggestions.look)

/**
 * Inserts at the caret as typing would and fires `input`. Assigning `value` would not.
 */
const type = (text: string) => {
  input.focus()
  document.execCommand('insertText', false, text)
}
const press = (key: string) => suggestions.press(new KeyboardEvent('keydown', { key }))
const offered = () => suggestions.items().map(({ text }) => text)

// Assigning `value` fires no event, so `look` is called by hand. With no word left it closes the
// list and forgets a dismissal from the test before.
beforeEach(() => {
  known.set(['ruben', 'benno'])
  input.value = ''
  suggestions.look()
})

// A word begins after a space or a line break, so the "@" in "a@be" opens nothing, and a trailing
// space ends the word. The "/" list counts only at position 0.
test.each([
  ['@', ['@ruben', '@benno']],
  ['see\n@be', ['@ruben', '@benno']],
  ['a@be', []],
  ['@be ', []],
  ['/rub', ['/ruben']],
  ['see /rub', []],
])('after "%s" it offers %j', (text, texts) => {
  type(text)
  expect(offered()).toEqual(texts)
})

test.each([
  [[], '@ruben'],
  [['ArrowDown'], '@benno'],
])('late results change neither the order nor which entry Enter picks after the keys %j', (keys, picked) => {
  type('hi @be')
  keys.forEach(press)
  known.set(['benno', 'ben', 'ruben'])
  expect(offered()).toEqual(['@ben', '@ruben', '@benno'])
  expect(offered()[suggestions.place()]).toBe(picked)
  expect(press('Enter')).toBe(true)
  expect(input.value).toBe(`hi ${picked} `)
  expect(press('Enter')).toBe(false)
})

// With ":" alone nothing is preselected (place -1), so Enter is left to the composer. ArrowUp then
// wraps round to the last entry. After ":r" the word is no longer plain text, and the first entry
// is picked at once.
test('after a trigger that may end a text, Enter picks only what the arrow keys have selected', () => {
  type('voici :')
  expect(offered()).toEqual([':ruben', ':benno'])
  expect(press('Enter')).toBe(false)
  press('ArrowUp')
  expect(press('Enter')).toBe(true)
  expect(input.value).toBe('voici :benno ')
  type(':r')
  expect(press('Enter')).toBe(true)
  expect(input.value).toBe('voici :benno :ruben ')
})

// "3" and "wave" both occur in `:wave_tone3:`, yet it is offered only when the underscore has been
// typed.
test.each([
  ['3', [':clock3:']],
  ['wave', [':wave:']],
  ['wave_', [':wave_tone3:']],
])('after ":%s" the emoji %j are offered, and tones only once they are typed', (word, codes) => {
  setSettings({ Accounts_Default_User_Preferences_useEmojis: true })
  emoji.packages.emojiStandard = emoji.packages.base
  emoji.list = {
    ':wave_tone3:': { emojiPackage: '' },
    ':wave:': { emojiPackage: '' },
    ':clock3:': { emojiPackage: '' },
  }
  expect(emojis.find(word).map(({ text }) => text)).toEqual(codes)
})

// Escape remembers the start of the word, 0. Typing "be" keeps that start, so the list stays
// closed. The second "@" starts at 4, which lifts the dismissal.
test('a list that was closed stays away until another word begins', () => {
  type('@')
  expect(press('Escape')).toBe(true)
  type('be')
  expect(press('Enter')).toBe(false)
  type(' @')
  expect(offered()).toEqual(['@ruben', '@benno'])
})

// The same text gives a command before the session value is set and none after it, so the room's
// state decides.
test('what is written off the record is not sent to the server for previews', () => {
  slashCommands.commands.sticker = { command: 'sticker', providesPreview: true }
  expect(previewedCommand('/sticker walrus', 'general')).toEqual({ cmd: 'sticker', params: 'walrus' })
  session.set('offTheRecord_general', 'established')
  expect(previewedCommand('/sticker walrus', 'general')).toBeUndefined()
})

/*
 * Checks the way of a system message from its type and translation to escaped markup. Texts are
 * loaded and types registered once, before the tests, and the registry is shared: a type replaced
 * in one test stays replaced for those after it.
 */
import { expect, test, vi } from 'vitest'
import type { MessageRecord } from '../data/records'
import { loadAllTexts } from '../language/texts'
import { MessageTypes, registerMessageTypes, typesOfKeys } from './messageTypes'
import { MessageTypesValues } from './messageTypesValues'

const texts = {
  User_added_by: '<em>__user_added__</em> added by <em>__user_by__</em>',
  __username__was_set__role__by__user_by_: '__username__: __role__ (__user_by__)',
  This_room_has_been_archived_by__username_: 'Archived by __username__',
  Welcome: 'Welcome <em>%s</em>',
}
// Has to come before `loadAllTexts`, so that the translations are the ones above.
vi.stubGlobal('fetch', async () => Response.json(texts))
await loadAllTexts()
registerMessageTypes()

const message = (fields: Partial<MessageRecord>) =>
  ({ msg: '', u: { _id: 'a', username: 'ann' }, ...fields }) as MessageRecord

// User text comes out escaped, and a `__user_by__` typed into a name stays as typed instead of
// turning into the sender.
test.each([
  [{ t: 'au', msg: 'ben' }, '<em>ben</em> added by <em>ann</em>'],
  [{ t: 'au', msg: '<b>&__user_by__' }, '<em>&lt;b&gt;&amp;__user_by__</em> added by <em>ann</em>'],
  [{ t: 'subscription-role-added', msg: 'ben', role: 'owner' }, 'ben: owner (ann)'],
  [{ t: 'room-archived', msg: 'general' }, 'Archived by ann'],
  [{ t: 'wm', u: { _id: 'a', username: '<i>' } }, 'Welcome <em>&lt;i&gt;</em>'],
  [{ t: 'unknown', msg: 'Hello' }, undefined],
  [{ msg: 'Hello' }, undefined],
])('%o', (fields, markup) => {
  expect(MessageTypes.markupOf(message(fields))).toBe(markup)
})

test('a type’s own markup takes precedence over its text, and a later type replaces an earlier one', () => {
  // Has to follow the table above, whose `au` rows need the built-in type. The new type lacks
  // `system`, so its messages no longer count as system messages.
  MessageTypes.registerType({ id: 'au', message: 'Welcome', render: ({ msg }) => `<b>${msg}</b>` })
  expect(MessageTypes.markupOf(message({ t: 'au', msg: 'ben' }))).toBe('<b>ben</b>')
  expect(MessageTypes.isSystemMessage({ t: 'au' })).toBe(false)
})

test('every kind that can be hidden stands for system messages', () => {
  // `mute_unmute` stands for two types and any other key for one, so the length counts types and
  // not keys.
  const hidden = typesOfKeys(MessageTypesValues.map(({ key }) => key))
  expect(hidden).toHaveLength(14)
  expect(hidden.filter((t) => !MessageTypes.getType({ t }))).toEqual([])
})

test('an endless name or page title in a system message is cut', () => {
  // The bound applies to the whole markup, including the sentence around the name.
  const markup = MessageTypes.markupOf(message({ t: 'r', msg: 'a'.repeat(60_000) }))
  expect(markup!.length).toBeLessThan(6000)
})

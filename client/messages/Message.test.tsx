/*
 * Checks how messages are drawn, without a server: `draw` lists the given records, and the tests
 * then change the collections and look at the elements. Reactive updates wait until `flush`, so a
 * change made directly needs one before the next check. The tests cover hostile markup, elements
 * that survive a change, thread quotes, ignored users, roles and message types.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../testing/given'
import { ben, draw, find, list, message } from '../../testing/messageList'
import '../../testing/messageText'
import { MessageTypes } from '../foundation/chat/messageTypes'
import { ChatMessage, ChatSubscription, Roles, RoomRoles } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { loadPurifier } from '../platform/markup'
import { flush } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { template } from '../platform/templates'
import type { MessageData } from '../rooms/list/Messages'
import { Layout } from '../shell/layoutSwitch'
import './actionLinks/ActionLinkList'

/**
 * Updates a message and flushes at once, so that the next line can already check the result.
 */
const change = (id: string, fields: Partial<MessageRecord>) => {
  ChatMessage.update(id, { $set: fields })
  flush()
}

/**
 * Gives itself away twice if it is taken for HTML: the broken image calls `caught`, and the `<b>`
 * becomes an element.
 */
const trap = '<img src="x" onerror="caught()"><b>bold</b>'

// Each row names the place, the fields to draw and, where the trap itself is not the visible text,
// what to expect instead. A picture's address, for one, never shows as text.
test.each<[string, Partial<MessageRecord>, string?]>([
  ['a text', { msg: trap }],
  ['code', { msg: `\`${trap}\`` }],
  ['a name', { u: { ...ben, name: trap } }],
  ['an alias', { alias: trap }],
  ['a username', { u: { _id: 'ben', username: trap } }],
  ['a picture', { avatar: `x" onerror="caught()"${trap}` }, 'Hello'],
  ['a notice', { t: 'r', msg: trap }],
  ['the author of a notice', { t: 'r', u: { _id: 'ben', username: trap } }],
  [
    'fields that only the client writes',
    { msg: '=!=1=!=', tokens: [{ token: '=!=1=!=', text: trap }], html: trap } as object,
    '=!=1=!=',
  ],
  ['a link', { msg: '[there](javascript:caught())' }, 'there'],
])('markup in %s shows as it was written, and runs nothing', async (_, fields, text = trap) => {
  const caught = vi.fn()
  // An inline handler looks its names up on `window`, so without this a handler that ran would not
  // be counted.
  Object.assign(window, { caught })
  await loadPurifier()
  draw(fields)
  flush()
  expect(find('.message')!.textContent).toContain(text)
  expect(find('b, script, [onerror], [href^="javascript"]')).toBeNull()
  // An image reports its error later, not while it is drawn. Without the pause the last check
  // would come too early to notice.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(caught).not.toHaveBeenCalled()
})

test('an embedding page that hears of a followed link gets no decrypted text', () => {
  vi.spyOn(Layout, 'isEmbedded').mockReturnValueOnce(true)
  const told = vi.fn()
  addEventListener('click-action-link', (event) => told((event as CustomEvent).detail.message), { once: true })
  // `msg` is the decrypted text here, and the event must carry 'cipher' in its place.
  draw({ t: 'e2e', msg: 'walrus', cipherText: 'cipher', actionLinks: { yes: { label: 'Yes' } } })
  find('.action-link')!.click()
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ msg: 'cipher' }))
})

test('only the one named user may write HTML, and it is sanitised', async () => {
  await loadPurifier()
  // The first author has only the id 'bot', the second also the username. The setting goes by
  // username, so only message 'two' may show bold text.
  draw({ msg: trap, u: { _id: 'bot' } }, { _id: 'two', msg: trap, u: { _id: 'bot', username: 'bot' } })
  expect(list.querySelectorAll('.body b')).toHaveLength(0)
  setSettings({ Chatops_Username: 'bot' })
  expect([...list.querySelectorAll('.message:has(b)')].map(({ id }) => id)).toEqual(['two'])
  expect(find('[onerror]')).toBeNull()
})

test('a changed message keeps its elements, and with them selection and focus', () => {
  draw({ msg: 'Some *bold* words' }, { _id: 'two' }, { _id: 'last' })
  const [body, item] = [find('.body')!, find('.message')!]
  getSelection()!.selectAllChildren(body.querySelector('strong')!)
  item.focus()
  // The callback can stay empty because the test never awaits: the records are still queued when
  // `takeRecords` collects them at the end.
  const others = new MutationObserver(() => {})
  others.observe(document.getElementById('two')!, { childList: true, subtree: true, attributes: true })
  // None of these fields is part of the text, so the selected word must survive.
  change('one', { reactions: { ':tada:': { usernames: ['ben'] } }, pinned: true, editedAt: new Date() })
  expect(getSelection()!.toString()).toBe('bold')
  expect(document.activeElement).toBe(item)
  expect(find('.edited')).not.toBeNull()
  change('one', { msg: 'Others' })
  expect(body.textContent).toBe('Others')
  // A fourth message must not touch the elements of 'two' either.
  ChatMessage.insert(message({ _id: 'three' }, 3))
  flush()
  expect(list.children).toHaveLength(4)
  expect(others.takeRecords()).toEqual([])
})

test('all replies of a thread quote the message that it began with, fetched once and followed from then on', async () => {
  const parent = message({ _id: 'parent', msg: 'First\nline', ts: new Date(2026, 0, 1) })
  const call = vi.spyOn(realtime, 'apply').mockResolvedValue([parent])
  draw({ tmid: 'parent' }, { _id: 'between', u: { _id: 'cy', username: 'cy' } }, { _id: 'two', tmid: 'parent' })
  const quotes = () => [...list.querySelectorAll('.thread-quote__message')].map(({ textContent }) => textContent)
  await vi.waitFor(() => expect(quotes()).toEqual(['First line', 'First line']))
  // Two replies with the same parent lead to a single call with a single id.
  expect(call.mock.calls.map(([method, args]) => [method, args])).toEqual([['getMessages', [['parent']]]])
  // The parent is now known to the client but does not become a row of the list.
  expect(find('#parent')).toBeNull()
  change('one', { msg: 'Changed' })
  change('parent', { msg: 'Second' })
  expect(quotes()).toEqual(['Second', 'Second'])
  // With no text, the title of the attachment is quoted. Its underscores must stay and not turn
  // into emphasis.
  change('parent', { msg: '', attachments: [{ title: '__init__.py' }] })
  expect(quotes()).toEqual(['__init__.py', '__init__.py'])
  change('parent', { msg: 'https://parlonet.example' })
  // A link inside a button is invalid HTML, so a quote that contains a link must not sit in one.
  expect(find('.thread-quote a')!.closest('button')).toBeNull()
})

test('an ignored user’s message shows only on request', () => {
  draw({ msg: 'Words' })
  // The list holds user ids, and ben's id is 'ben'.
  ChatSubscription.update('sub', { $set: { ignored: ['ben'] } })
  flush()
  expect(find('.message--ignored')).not.toBeNull()
  find('.toggle-hidden')!.click()
  flush()
  expect(find('.message--ignored')).toBeNull()
  // Once the user is no longer ignored, the button must go too, although the message had been
  // revealed.
  ChatSubscription.update('sub', { $set: { ignored: [] } })
  flush()
  expect(find('.toggle-hidden')).toBeNull()
})

test('roles show beside the name as they are given and taken', () => {
  Roles.replaceAll([
    { _id: 'owner', name: 'owner', description: 'Owner' },
    { _id: 'user', name: 'user', description: '' },
  ])
  draw({})
  const tags = () => [...list.querySelectorAll('.role-tag')].map(({ textContent }) => textContent)
  expect(tags()).toEqual([])
  // Both roles are given, but 'user' has an empty description and so gets no tag.
  RoomRoles.insert({ rid: 'room', u: ben, roles: ['user', 'owner'] })
  flush()
  expect(tags()).toEqual(['Owner'])
  setSettings({ UI_DisplayRoles: false })
  expect(tags()).toEqual([])
})

test('an unknown type gives a message none of our classes', () => {
  // Taken over as it stands, this type would give the message two classes that the app uses
  // elsewhere.
  draw({ t: 'pn-modal-wrapper sidebar' })
  expect(find('.message')!.matches('.pn-modal-wrapper, .sidebar')).toBe(false)
})

test('a type may name a template, which follows the message', () => {
  const Poll = template('testPoll', { view: (_, data: MessageData) => <output>{data.msg.msg}</output> })
  MessageTypes.registerType({ id: 'poll', template: Poll.templateName })
  draw({ t: 'poll', msg: 'Soup?' })
  // Keeps the element from before the change. If the template were drawn anew, it would no longer
  // be connected.
  const drawn = find('.body output')!
  change('one', { msg: 'Salad?' })
  expect([drawn.isConnected, drawn.textContent]).toEqual([true, 'Salad?'])
})

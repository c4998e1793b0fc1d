/*
 * Drives a composer with key events, typed text and refused sends, and checks what its textarea
 * shows and what is left in localStorage. Before each test the stored drafts are cleared and a new
 * composer is made for the room 'general', with 'ann' signed in. A refusal is played by passing
 * what `take()` returned to `giveBack()`, without a server. A second ChatMessages on the same
 * storage plays a later page or another tab.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { ChatMessage, ChatRoom } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { storeDraft } from '../../foundation/users/drafts'
import { accounts } from '../../platform/accounts'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { modal } from '../../shell/overlays/modal'
import { ChatMessages } from './ChatMessages'
import { composerFor, leaveThread } from './composers'
import { Pending } from './outbox'
import { recover } from './recover'

signInAs('ann')
setSettings({ Message_AllowEditing: true })

const minutes = 60_000
/**
 * The text doubles as the id, so a test can name a message by what it says, as in
 * `composer.edit('last')`. The author is 'ann' unless the fields say otherwise.
 */
const said = (msg: string, fields: Partial<MessageRecord> = {}): MessageRecord => ({
  _id: msg,
  rid: 'general',
  msg,
  ts: new Date(),
  u: { _id: 'ann' },
  ...fields,
})
/**
 * The arrow keys step through 'last', 'file' and 'first', since 'of ben' has another author. For
 * 'file' the box shows the description, 'a picture'.
 */
const messages = [
  said('first'),
  said('of ben', { u: { _id: 'ben' } }),
  said('file', { attachments: [{ description: 'a picture' }] }),
  said('last'),
]
/**
 * One textarea serves all the tests. It has to be in the document, because some of them check
 * where the focus is.
 */
const input = document.body.appendChild(document.createElement('textarea'))
let composer: ChatMessages

/** Presses keys in order and returns the text in the box. */
const press = (...keys: string[]) => {
  // The events go straight to the composer, so a letter is not inserted as a browser would do it.
  // The returned text shows only what the composer itself has changed.
  for (const key of keys) composer.keydown(new KeyboardEvent('keydown', { key }))
  return input.value
}
const type = (text: string) => composer.set(text)
const toStart = () => input.setSelectionRange(0, 0)
const draft = () => localStorage.getItem('messagebox_general')

/** Sends a text and returns a function that rejects the send. */
const send = (text: string) => {
  // The order matters: `take()` empties the box, `Pending.keep` stores the text apart from the
  // draft, and `save()` then stores the emptied draft. The returned function also carries the id
  // and the pending entry, for tests that need to reach the sent message.
  type(text)
  const written = composer.take()
  const pending = Pending.keep(written, composer)
  composer.save()
  return Object.assign(() => composer.giveBack(written, pending), { id: pending.entry._id, pending })
}

beforeEach(() => {
  // This has to come before the new composer, whose constructor loads the stored draft.
  for (const key of Object.keys(localStorage)) if (key.startsWith('messagebox_')) localStorage.removeItem(key)
  setSettings({ Message_AllowEditing_BlockEditInMinutes: 0 })
  ChatMessage.replaceAll(messages)
  composer = new ChatMessages('general')
  // The arrow keys walk through this fixed array, but `edit` looks in ChatMessage first. A test
  // therefore changes a message with `ChatMessage.update` to decide whether it may be edited.
  composer.list = { messages: () => messages, sendToBottom: () => {} }
  composer.initializeInput(input)
})

test('the arrows step through the user’s messages, and unfinished edits are kept', () => {
  type('a thought')
  // Away from the start of the text, ArrowUp is left to the browser, which would move the caret.
  // Only from position 0 does it step to a message.
  input.setSelectionRange(1, 1)
  expect(press('ArrowUp')).toBe('a thought')
  toStart()
  expect(press('ArrowUp')).toBe('last')
  type('last, changed')
  toStart()
  expect(press('ArrowUp')).toBe('a picture')
  toStart()
  expect(press('ArrowUp')).toBe('first')
  // The edit was kept when ArrowUp left it, so it appears again. The first Escape puts the
  // original text back, and the second ends the edit and brings back the draft behind it.
  composer.edit('last')
  expect(input.value).toBe('last, changed')
  expect(press('Escape')).toBe('last')
  expect(press('Escape')).toBe('a thought')
  toStart()
  press('ArrowUp')
  expect(press('ArrowDown')).toBe('a thought')
})

test('an edit that was begun in a thread can be taken up in the room once the thread is deleted', () => {
  const thread = new ChatMessages('general', 'first')
  thread.edit('last')
  thread.set('last, changed')
  // Leaving ends the thread's edit and copies its changed text to the room's composer, which
  // offers it when the same message is edited there.
  thread.leaveTo(composer)
  composer.edit('last')
  expect([input.value, press('Escape', 'Escape')]).toEqual(['last, changed', ''])
})

test.each([
  [5.5, true],
  [6, false],
])('with a limit of 5 minutes a message of %s minutes can be edited: %s', (age, isEdited) => {
  setSettings({ Message_AllowEditing_BlockEditInMinutes: 5 })
  ChatMessage.update('last', { $set: { ts: new Date(Date.now() - age * minutes) } })
  // Half a minute over the limit is still accepted, a whole minute is not. In the second case
  // `edit` returns before it touches the box, which stays empty.
  expect(press('ArrowUp')).toBe(isEdited ? 'last' : '')
})

test('the box of a room that opens takes no keys from an open dialog', () => {
  const dialog = modal.open({ title: 'Upload file?' })
  // The textarea may have kept the focus from an earlier test, which would make the first check
  // meaningless.
  input.blur()
  composer.requestInputFocus()
  expect(document.activeElement).not.toBe(input)
  dialog.close()
  composer.requestInputFocus()
  expect(document.activeElement).toBe(input)
})

test('a message that cannot be read yet cannot be edited', () => {
  ChatMessage.update('last', { $set: { e2e: 'pending' } })
  expect(press('ArrowUp')).toBe('')
})

test.each([
  ['stays with its thread', async () => said('thread'), ''],
  ['stays while the server cannot say whether the thread is left', () => Promise.reject(new Error('cut')), ''],
  ['comes to the room once the thread is deleted', async () => undefined, 'a reply'],
])('the unsent reply of a closed page %s', async (_, askForThread, text) => {
  const ask = vi.spyOn(realtime, 'apply')
  // The mock looks at the first argument and ignores the method. A message means that the thread
  // exists, undefined that it is gone, and a rejection that nothing is known, so the reply must
  // stay where it is.
  ask.mockImplementation(async (_method, [id]) => (id === 'thread' ? askForThread() : undefined))
  onTestFinished(() => ask.mockRestore())
  const entry = { _id: 'reply', rid: 'general', tmid: 'thread', text: 'a reply', isEdit: false, at: 0 }
  // The entry is written to the storage directly, as a page that has since closed would have left
  // it.
  localStorage.setItem('messagebox_pending_reply', JSON.stringify(entry))
  await recover(composer, Pending.of('general', undefined)[0])
  expect(input.value).toBe(text)
})

test('what closed pages have not sent comes back in its order, and to the thread that it was meant for', async () => {
  const ask = vi.spyOn(realtime, 'apply').mockResolvedValue(undefined)
  onTestFinished(() => ask.mockRestore())
  const answers = { reply: [messages[1]], mentionUser: true }
  for (const [at, _id] of ['one', 'two', 'three'].entries()) {
    const entry = { _id, rid: 'general', text: _id, isEdit: false, at, ...(_id === 'two' && answers) }
    localStorage.setItem(`messagebox_pending_${_id}`, JSON.stringify(entry))
  }
  // Recovering in reverse shows that the order comes from `at` and not from who is first. The
  // answer of 'two' must also survive the merging: a text meant for a thread makes the joined text
  // go there too, whichever part arrives last.
  await Promise.all(
    Pending.of('general', undefined)
      .toReversed()
      .map((pending) => recover(composer, pending)),
  )
  expect(input.value).toBe('one\ntwo\nthree')
  expect(composer.reply.get().map(({ _id }) => _id)).toEqual(['of ben'])
  expect(composer.mentionUser.get()).toBe(true)

  // So does a draft, once it has been touched.
  type(`${input.value}!`)
  composer.save()
  const answersKey = 'messagebox_answers_general'
  const { reply, mentionUser } = JSON.parse(localStorage.getItem(answersKey)!)
  // A null in front of the stored quotes must not keep the next composer from loading the valid
  // one behind it.
  localStorage.setItem(answersKey, JSON.stringify({ reply: [null, ...reply], mentionUser }))
  const next = new ChatMessages('general')
  expect([next.text.get(), next.reply.get()[0]._id, next.mentionUser.get()]).toEqual([input.value, 'of ben', true])
})

test('a thread that is deleted during an edit leaves the draft behind it to the room', async () => {
  const thread = composerFor('general', 'thread')
  thread.set('a reply')
  thread.edit('last')
  leaveThread('general', 'thread')
  // The thread hands its text over through the asynchronous `giveBack`, so the room's box has to
  // be polled. The unchanged edit leaves nothing behind.
  await expect.poll(() => composerFor('general').text.get()).toBe('a reply')
})

test('what is typed while a refused text comes back gets a line of its own, and a command waits until it is sent', async () => {
  // Only `performance` is faked, because the composer measures its reaction time of 1000 ms with
  // it. The real `setTimeout` must go on, since a text that steps aside comes back through it.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  /** Types a letter as the browser does: behind the key's own event. */
  const typeOn = (letter: string) => type(press(letter) + letter)
  const refuseOne = send('one')
  vi.advanceTimersByTime(100)
  const refuseNext = send('next')
  vi.advanceTimersByTime(100)
  composer.answer([said('of ben')])
  await refuseOne()
  composer.save()
  typeOn('t')
  await expect.poll(() => input.value).toBe('one\nt')
  // The quote was on the text that stepped aside and also stayed in the box. Merging compares the
  // ids and keeps one.
  expect(composer.reply.get()).toHaveLength(1)
  // 'one' was stored again under its first `at` when it stepped aside. That is why 'next', which
  // was sent later, goes behind it and still in front of the typed 't'.
  await refuseNext()
  expect(input.value).toBe('one\nnext\nt')
  composer.answer([])
  type('')
  await send('two')()
  // After 2000 ms the user is taken to have seen the text, so the key leaves it in the box.
  vi.advanceTimersByTime(2000)
  expect(press('t')).toBe('two')

  type('')
  composer.answer([said('of ben')], true)
  await send('/join #halp')()
  // The quote 'of ben' belongs to the command and goes away with it. 'first' was chosen after the
  // command came back, so it stays for the message that begins with 'H'.
  composer.answer([...composer.reply.get(), said('first')])
  typeOn('H')
  // The command would be back by now if it could be joined with other text. It has to wait as long
  // as 'H' is in the box.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(input.value).toBe('H')
  expect(composer.reply.get().map(({ _id }) => _id)).toEqual(['first'])
  composer.answer([])
  const refuse = send('+:tada:')
  await expect.poll(() => input.value).toBe('/join #halp')
  // Awaiting this would hang, as a reaction can't join the command in the box. It resolves after
  // `take()` below has emptied the box.
  refuse()
  composer.take()
  await expect.poll(() => input.value).toBe('+:tada:')
})

test('restored texts keep their order, in front of newer text', async () => {
  const refusals = [send('one'), send('two')]
  type('three')
  input.setSelectionRange(2, 2)
  for (const refuse of refusals) await refuse()
  expect(input.value).toBe('one\ntwo\nthree')
  // The caret moves by the length of what was put in front: it was behind 'th' in 'three' and is
  // there still.
  expect(input.value.slice(input.selectionEnd)).toBe('ree')

  // A sentence that the user has gone on with stays whole.
  type('')
  const refuseNext = [send('one'), send('two')]
  await refuseNext[0]()
  // 'one more' no longer begins with the line 'one', so it counts as typed as a whole and 'two'
  // goes in front of it.
  type('one more')
  await refuseNext[1]()
  expect(input.value).toBe('two\none more')
  type('')

  // During an edit, refused texts go into the saved draft.
  const refuseLate = send('four')
  composer.edit('first')
  await refuseLate()
  expect(press('Escape')).toBe('four')

  // Changing the text during IME composition would duplicate the unfinished word.
  const refuse = send('four')
  composer.isComposing.set(true)
  const back = refuse()
  await Promise.resolve()
  expect(input.value).toBe('')
  composer.isComposing.set(false)
  await back
  expect(input.value).toBe('four')

  // A box that is removed meanwhile doesn't tell of the end.
  type('')
  const refuseLast = send('five')
  composer.isComposing.set(true)
  // Removing the input resets `isComposing`, without which the refusal would wait forever. The
  // text then goes into the composer's state, with no textarea to show it.
  composer.initializeInput(undefined)
  await refuseLast()
  expect(composer.text.get()).toBe('five')
})

test('an edit that came back stays stored until it is sent or discarded, and interrupts no other text', async () => {
  const search = document.body.appendChild(document.createElement('input'))
  search.focus()
  composer.edit('last')
  type('last, changed')
  const written = composer.take()
  const refuse = () => composer.giveBack(written, Pending.keep(written, composer))
  await refuse()
  expect([input.value, document.activeElement]).toEqual(['last, changed', search])
  search.remove()
  const kept = () => Pending.of('general', undefined).map(({ entry }) => entry.text)
  // ArrowDown leaves the edit but keeps it stored, because it was sent once and refused. The two
  // Escapes that follow discard it, and its entry goes from the storage.
  expect([press('ArrowDown'), kept()]).toEqual(['', ['last, changed']])
  expect([press('ArrowUp', 'Escape', 'Escape'), kept()]).toEqual(['', []])

  type('a thought')
  composer.save()
  // A box with text typed in this tab is not replaced. The edit waits until that message is edited
  // again.
  await refuse()
  expect(input.value).toBe('a thought')
})

test('a quote stays with its text after a reload, and with the next message when an older one is edited first', () => {
  const afterReload = () => {
    composer.save()
    return new ChatMessages('general').reply.get()
  }
  composer.answer([messages[1]])
  expect(afterReload()).toEqual([])
  // Stored quotes without a stored text must not be taken over either.
  localStorage.setItem('messagebox_answers_general', JSON.stringify({ reply: [messages[1]], mentionUser: true }))
  expect(afterReload()).toEqual([])
  type('indeed')
  expect(afterReload()).toMatchObject([{ _id: 'of ben' }])
  toStart()
  press('ArrowUp')
  // The first `take()` returns the edit, which has no quotes, and puts the draft behind it back
  // into the box. The second returns that draft with its quote.
  expect(composer.take().reply).toEqual([])
  expect(composer.take().reply).toEqual([messages[1]])
})

test('pending and restored texts stay out of the draft that another tab is writing', async () => {
  const refuse = send('on its way')
  expect(draft()).toBeNull()
  const otherTabWrites = (text: string) => {
    localStorage.setItem('messagebox_general', text)
    composer.follow()
  }
  otherTabWrites('else')
  await refuse()
  // The refused text has its own entry, and coming back is no change by the user. So this stores
  // nothing, and the other tab's 'else' remains.
  composer.save()
  expect(draft()).toBe('else')
  otherTabWrites('elsewhere')
  expect(input.value).toBe('on its way\nelsewhere')
  expect(Pending.of('general', undefined)).toHaveLength(1)

  // Once the user changes the joined text, all of it becomes the draft and the separate entry is
  // released. This also holds when an edit is open at the time of saving.
  type(`${input.value}!`)
  composer.edit('first')
  composer.save()
  expect(draft()).toBe('on its way\nelsewhere!')
  expect(Pending.of('general', undefined)).toEqual([])
})

test('what is typed in one tab goes on in the other, and what is typed in both at once is kept apart', () => {
  const other = new ChatMessages('general')
  /** Types in a tab and leaves it. The browser tells the other one. */
  const write = (tab: ChatMessages, text: string) => {
    tab.set(text)
    tab.save()
    const reader = tab === other ? composer : other
    reader.follow()
    return reader.text.get()
  }
  const keptApart = () => Pending.of('general', undefined).map(({ entry }) => entry.text)
  for (const text of ['helo', 'hello', 'hell']) expect(write(composer, text)).toBe(text)
  for (const text of ['heaven', 'heaven above', '']) expect(write(other, text)).toBe(text)
  expect([draft(), keptApart()]).toEqual([null, []])

  composer.edit('last')
  type('last, changed')
  write(other, 'hello')
  // The other tab's text went into the draft behind the edit, so it shows up once the edit is
  // over.
  expect(press('Escape', 'Escape')).toBe('hello')

  // Neither has been told of the other's words yet.
  for (const [tab, text] of [
    [composer, 'mine'],
    [other, 'theirs'],
  ] as const)
    tab.set(text)
  // Each step runs for both tabs before the next begins. The first to save gets the shared draft,
  // and the second must store its words as an entry of its own instead of overwriting it.
  for (const tab of [composer, other]) tab.save()
  for (const tab of [composer, other]) tab.follow()
  for (const tab of [composer, other]) tab.save()
  expect([composer.text.get(), other.text.get()]).toEqual(['mine', 'theirs'])
  expect([draft(), keptApart()]).toEqual(['mine', ['theirs']])
  other.take()
  other.save()
  expect([draft(), keptApart()]).toEqual(['mine', []])
})

test('a text stays with its tab, though WebKit takes the locks from a page that it keeps in memory', async () => {
  send('first')
  const [pending] = Pending.of('general', undefined)
  const request = vi.spyOn(navigator.locks, 'request').mockRejectedValueOnce(new DOMException('', 'AbortError'))
  onTestFinished(() => request.mockRestore())
  // A rejected lock request has to count as a claim that failed, and not as an error that reaches
  // the caller.
  expect(await pending.claim({ ifAvailable: true })).toBe(false)
})

test('what is stored right before the login ends is free for its next page or tab', async () => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'a' }))
  accounts.start()
  // A composer takes the signal for the end of the login when it is constructed, so a new one is
  // needed after the login has started.
  composer = new ChatMessages('general')
  send('first')
  accounts.refuse()
  const [pending] = Pending.of('general', undefined)
  await expect.poll(() => pending.claim({ ifAvailable: true })).toBe(true)
})

test('a page that comes back from memory has the quote and the caret where they were', () => {
  type('a word')
  toStart()
  composer.save()
  composer.follow()
  // Loading the draft anew would put the caret at the end. As nothing in the storage has changed,
  // `follow()` must leave the box alone, and with it the quote below, which isn't stored while it
  // has no text.
  expect(input.selectionEnd).toBe(0)
  type('')
  composer.answer([messages[0]])
  composer.save()
  composer.follow()
  expect(composer.reply.get()).toEqual([messages[0]])
})

test('the draft of somebody who types without a pause is stored too', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The texts come 500 ms apart, half the delay of the throttled save. A delay that began again
  // with each change would never run out here.
  for (const text of ['a', 'a wal', 'a walrus', 'a walrus s', 'a walrus si']) {
    type(text)
    vi.advanceTimersByTime(500)
  }
  expect(draft()).toMatch('a walrus')
})

test('nothing is stored for the next user once the login has ended', () => {
  // The field that tells of the logout receives a signal that is already aborted, so `save()`
  // returns at once.
  vi.spyOn(accounts, 'duringLogin').mockImplementationOnce((work) => work(AbortSignal.abort()))
  composer = new ChatMessages('general')
  type('a thought')
  composer.save()
  expect(draft()).toBeNull()
})

test('what was written off the record is never stored, even after the session has ended', async () => {
  type('before')
  composer.save()
  session.set('offTheRecord_general', 'established')
  type('before, walrus')
  composer.save()
  composer.edit('first')
  // The session ends while the secret text is behind an edit. The marks must come back with the
  // text, since the session itself can no longer tell that it was off the record.
  session.delete('offTheRecord_general')
  press('Escape', 'Escape')
  expect([input.value, composer.isSecret]).toEqual(['before, walrus', true])
  type(`${input.value}!`)
  composer.save()
  await send(input.value)()
  type(`${input.value}!`)
  composer.save()
  expect(input.value).toBe('before, walrus!!')
  expect(JSON.stringify(localStorage)).not.toContain('walrus')

  // Emptying the box clears both marks, so what is typed next is stored again.
  type('')
  type('in the open')
  composer.save()
  expect(draft()).toBe('in the open')
})

test('what was typed before a session but sent in it comes back as written off the record', async () => {
  type('walrus')
  composer.save()
  session.set('offTheRecord_general', 'established')
  const written = composer.take()
  const pending = Pending.keep(written, composer)
  // 'walrus' was stored before the session. Emptying the box cleared the marks, so this save is
  // not skipped and replaces the stored text.
  composer.save()
  session.delete('offTheRecord_general')
  await composer.giveBack(written, pending)
  composer.save()
  expect([input.value, composer.isSecret, composer.endsWithPage()]).toEqual(['walrus', true, true])
  expect(JSON.stringify(localStorage)).not.toContain('walrus')
})

test('a newer client need not wait for the draft of an encrypted room, which stays secret on a later page', () => {
  setSettings({ E2E_Enable: true })
  ChatRoom.replaceAll([{ _id: 'general', t: 'p', encrypted: true }])
  type('walrus')
  composer.save()
  // The room no longer says that it is encrypted, so the later composer can know this only from
  // what was stored.
  ChatRoom.replaceAll([])
  const later = new ChatMessages('general')
  expect([composer.endsWithPage(), later.text.get(), later.isSecret]).toEqual([false, 'walrus', true])
})

test('what was sent in vain while the room was encrypted comes back as secret on a later page', async () => {
  const ask = vi.spyOn(realtime, 'apply').mockResolvedValue(undefined)
  onTestFinished(() => ask.mockRestore())
  const decrypt = async (message: MessageRecord): Promise<MessageRecord> => ({
    ...message,
    msg: 'tusk',
    e2e: 'done',
    cipherText: message.msg,
  })
  promises.add('onClientMessageReceived', decrypt, promises.priority.HIGH, 'test')
  onTestFinished(() => promises.remove('onClientMessageReceived', 'test'))
  // One entry holds readable text and the other a ciphertext, which the hook above turns into
  // 'tusk'. Both must end up marked as secret, though neither entry says so in a field of its own.
  for (const [written, text] of [[{ text: 'walrus' }, 'walrus'] as const, [{ cipherText: 'eyJ' }, 'tusk'] as const]) {
    composer = new ChatMessages('general')
    const entry = { _id: text, rid: 'general', isEdit: false, at: 0, ...written }
    storeDraft(`messagebox_pending_${text}`, JSON.stringify(entry), 'text' in written)
    await recover(composer, Pending.of('general')[0])
    expect([composer.text.get(), composer.isSecret]).toEqual([text, true])
    localStorage.removeItem(`messagebox_pending_${text}`)
  }
})

test.each([
  ['in vain', false],
  ['in vain once it was encrypted', true],
])('what was sent %s stays secret when another tab has written more', async (_, isSealed) => {
  setSettings({ E2E_Enable: true })
  ChatRoom.replaceAll([{ _id: 'general', t: 'p', encrypted: true }])
  const refuse = send('walrus')
  if (isSealed) refuse.pending.seal('cipher')
  await refuse()
  // The room is open again before the other tab's draft arrives. Loading that draft must not drop
  // the mark that the returned text had.
  ChatRoom.replaceAll([{ _id: 'general', t: 'p' }])
  localStorage.setItem('messagebox_general', 'tusk')
  composer.follow()
  expect([composer.text.get(), composer.isSecret]).toEqual(['walrus\ntusk', true])
})

test('an edit is stored while it is open, and where it may not be, the user is asked before the page goes', () => {
  const edited = (text: string) => {
    type(text)
    composer.save()
    return [Pending.of().map(({ entry }) => entry.text), composer.endsWithPage()]
  }
  composer.edit('last')
  expect(edited('last')).toEqual([[], false])
  expect(edited('last, changed')).toEqual([['last, changed'], false])
  expect(edited('last, changed again')).toEqual([['last, changed again'], false])
  // This edit was never sent, so leaving it releases the stored entry. The changed text remains in
  // the composer's memory.
  press('ArrowDown')
  expect(Pending.of()).toEqual([])

  setSettings({ E2E_Enable: true })
  ChatRoom.replaceAll([{ _id: 'general', t: 'p', encrypted: true }])
  // The setup before each test replaces the messages but not the rooms.
  onTestFinished(() => ChatRoom.replaceAll([]))
  composer.edit('first')
  expect(composer.endsWithPage()).toBe(false)
  expect(edited('first, in secret')).toEqual([[], true])
})

test('an edit begun off the record stays secret when it is taken up after the session', () => {
  session.set('offTheRecord_general', 'established')
  composer.edit('last')
  type('walrus')
  // The marks are kept with each edit. 'first', begun after the session, is open, while 'last' is
  // secret again as soon as its kept text returns.
  press('ArrowDown')
  session.delete('offTheRecord_general')
  composer.edit('first')
  expect([composer.isSecret, composer.isOffTheRecord]).toEqual([false, false])
  composer.edit('last')
  expect([input.value, composer.isSecret, composer.isOffTheRecord]).toEqual(['walrus', true, true])
})

test('whoever is editing a message when it is refused goes on in the same place', async () => {
  for (const behind of ['', 'later']) {
    const refuse = send('helo')
    ChatMessage.insert(said('helo', { _id: refuse.id, temp: true }))
    type(behind)
    composer.edit(refuse.id)
    type('hel')
    ChatMessage.remove(refuse.id)
    await refuse()
    // The unfinished 'hel' takes the place of the refused 'helo', in front of any draft behind it.
    // The caret stays at 3, and the next key doesn't make the text step aside, as the user was
    // already writing in it.
    expect([press('l'), input.selectionEnd]).toEqual([behind ? 'hel\nlater' : 'hel', 3])
    type('')
  }
})

test.each(['sent', 'still in the box'])('of a refused message only the edit comes back that is %s', async (state) => {
  const refusals = [send('helo')]
  const [{ id }] = refusals
  ChatMessage.insert(said('helo', { _id: id, temp: true }))
  composer.edit(id)
  // A sent edit is refused after its message has gone, so it comes back as ordinary text. An edit
  // still in the box replaces the older text when the first send is refused. In both cases 'helo'
  // must not return beside 'hello'.
  if (state === 'sent') refusals.push(send('hello'))
  else type('hello')
  ChatMessage.remove(id)
  for (const refuse of refusals) await refuse()
  expect(input.value).toBe('hello')
  expect(composer.editing.get()).toBeUndefined()
})

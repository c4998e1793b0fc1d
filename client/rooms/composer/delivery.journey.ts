/*
 * Drives browser pages against a test server whose faults drop answers, refuse calls or cut the
 * line, and checks that what was written is delivered once or comes back to a box. A test
 * typically sets a fault, writes, lifts the fault and then polls the server's messages, the box or
 * the browser's storage until they agree. Tabs opened from one page share that storage, which is
 * how drafts and unsent texts pass between them. The last test mixes such events by chance and
 * compares the complete lists at the end.
 */
import type { Locator, Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { notAllowed, ServerError } from '../../../server/core/errors'
import type { Server } from '../../../server/core/server'
import { dice } from '../../../testing/dice'
import { startJourney } from '../../../testing/journey'
import { chooseMessageAction } from '../../../testing/messageMenu'
import { box, listOf, said, write } from '../../../testing/shownRoom'

const rid = 'id-general'
const patient = { timeout: 20_000 }

/**
 * The function runs inside the page, where the variables of the test do not exist, so the room id
 * is passed as an argument.
 */
const draftIn = (page: Page) => page.evaluate((rid) => localStorage.getItem(`messagebox_${rid}`), rid)

/**
 * Opens the same address in the same browser context, so both tabs share one localStorage and with
 * it the login. Waiting for a message makes sure that the room is drawn before the test goes on.
 */
const secondTab = async (page: Page) => {
  const tab = await page.context().newPage()
  await tab.goto(page.url())
  await said(tab).first().waitFor()
  return tab
}

test('a message whose answer was lost is delivered once, and one that waits is not the draft of another tab', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  // The server carries out the call but its answer is lost: the message is stored, yet the page
  // has to go on regarding it as unsent.
  server.faults.set({ method: 'sendMessage', drop: true })
  await write(ann, 'only once')
  await expect.poll(() => server.data.messages.find({ msg: 'only once' })).toHaveLength(1)
  const tab = await secondTab(ann)
  expect(await box(tab).inputValue()).toBe('')
  await box(tab).fill('typed elsewhere')

  server.faults.set({})
  // Cutting the line makes the page connect again and deal with the message it has no answer for.
  // The fault was lifted before, so this time an answer can arrive.
  server.faults.set({ disconnect: 0 })
  const kept = () => ann.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('messagebox_')))
  await expect.poll(kept, patient).toEqual([`messagebox_${rid}`])
  for (const page of [ann, tab]) await expect.poll(() => box(page).inputValue()).toBe('typed elsewhere')
  expect(await ann.locator('.pn-toast--error').count()).toBe(0)
})

test('a message is not taken for unsent because the server is too busy to look for it', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  server.faults.set({ method: 'sendMessage', drop: true })
  await write(ann, 'only once')
  await expect.poll(() => server.data.messages.find({ msg: 'only once' })).toHaveLength(1)
  let asked = 0
  // In place before the reload, so that the new page's first question about the message is refused
  // and its second finds it. The expected count of 2 shows that the refusal led to one retry and
  // not to giving the text back.
  server.replaceMethod('getSingleMessage', (id) => {
    if (++asked === 1) throw new ServerError('error-too-many-requests')
    return server.data.messages.findOne(id as string)
  })
  await ann.reload()
  const kept = () => ann.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('messagebox_')))
  await expect.poll(kept, patient).toEqual([])
  expect([asked, await box(ann).inputValue()]).toEqual([2, ''])
})

test('with the browser’s storage full a text is still sent, and comes back if it is refused', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await said(ann).first().waitFor()
  await ann.evaluate(() => {
    // Patched on the prototype because localStorage inherits setItem from it. The patch lasts
    // until the page is reloaded, so this test stays on one page, and the refused text can only
    // come back from memory.
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError')
    }
  })
  await write(ann, 'gets through')
  await expect.poll(() => server.data.messages.find({ msg: 'gets through' })).toHaveLength(1)
  server.replaceMethod('sendMessage', () => {
    throw notAllowed()
  })
  await write(ann, 'comes back')
  await ann.locator('.pn-toast--error').waitFor()
  await expect.poll(() => box(ann).inputValue()).toBe('comes back')
})

test('an edit made offline is in the box after a reload, and nothing written is left for the next user', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await write(ann, 'at nooon')
  await expect.poll(() => server.data.messages.find({ msg: 'at nooon' })).toHaveLength(1)
  server.faults.set({ disconnect: 60_000 })
  // ArrowUp in the empty box opens the user's last message for editing, so the next text is an
  // edit and the one after it a new message. Both are unsent at the reload, and come back one at a
  // time, the edit first.
  await box(ann).press('ArrowUp')
  await write(ann, 'at noon')
  await write(ann, 'a secret')
  await ann.reload()
  server.faults.set({})
  await expect.poll(() => box(ann).inputValue(), patient).toBe('at noon')
  await box(ann).press('Enter')
  await expect.poll(() => server.data.messages.find({ msg: 'at noon' })).toHaveLength(1)
  await expect.poll(() => box(ann).inputValue()).toBe('a secret')

  // The login changes while no page of the client is open.
  const room = ann.url()
  // An address of the same origin gives access to the same localStorage without running the
  // client.
  await ann.goto(new URL('/api/info', room).href)
  const login = JSON.stringify({ userId: 'id-eve', ...server.credentials.issue('id-eve') })
  await ann.evaluate((login) => localStorage.setItem('pn-login', login), login)
  await ann.goto(room)
  await said(ann, 'at noon').waitFor()
  expect(await box(ann).inputValue()).toBe('')
  expect(await ann.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain('secret')
})

/** Opens ben's thread and replies to it while the line is down. Returns the thread's box. */
const replyOffline = async (page: Page, server: Server, text: string) => {
  await page.getByRole('button', { name: '1 reply' }).last().click()
  const reply = page.locator('.thread .js-input-message')
  await reply.waitFor()
  server.faults.set({ disconnect: 60_000 })
  await reply.fill(text)
  await reply.press('Enter')
  return reply
}

test('a page leads to what the one before it has not sent in another room or in a thread', async () => {
  const { open, server } = await startJourney()
  const u = server.data.users.findOne('id-ben')!
  const thread = postMessage(server, { rid, msg: 'Who has the key?', u })
  postMessage(server, { rid, tmid: thread._id, msg: 'Not me', u })
  const ann = await open('ann', '/channel/general')
  const reply = await replyOffline(ann, server, 'I do')
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await write(ann, 'Soup')
  await ann.getByRole('link', { name: 'design', exact: true }).click()
  const address = ann.url()
  // The page must not get the line back, or it would send them.
  await ann.goto('about:blank')
  server.faults.set({})
  await ann.goto(address)
  const notices = ann.locator('.pn-toast--warning')
  await notices.getByRole('link', { name: 'general' }).waitFor(patient)
  await notices.getByRole('link', { name: 'lunch' }).click()
  await expect.poll(() => box(ann).inputValue()).toBe('Soup')
  await notices.filter({ hasText: 'in the box of its thread' }).getByRole('link', { name: 'general' }).click()
  await ann.getByRole('button', { name: '1 reply' }).last().click()
  await expect.poll(() => reply.inputValue()).toBe('I do')
  // The new page has only put the texts into their boxes; neither is sent unless the user presses
  // Enter again.
  expect(server.data.messages.find({ msg: { $in: ['Soup', 'I do'] } })).toEqual([])
})

test('a text that is refused leads back to its room or thread, if its writer has gone on', async () => {
  const { open, server } = await startJourney()
  const u = server.data.users.findOne('id-ben')!
  const thread = postMessage(server, { rid, msg: 'Who has the key?', u })
  postMessage(server, { rid, tmid: thread._id, msg: 'Not me', u })
  const refusals: (() => void)[] = []
  // A call stays unanswered until the test runs its stored function, so both texts are still
  // pending when the user moves to another room.
  server.replaceMethod('sendMessage', () => new Promise((_, reject) => refusals.push(() => reject(notAllowed()))))
  const ann = await open('ann', '/channel/general')
  await write(ann, 'Good night')
  await ann.getByRole('button', { name: '1 reply' }).last().click()
  const reply = ann.locator('.thread .js-input-message')
  await reply.fill('I do')
  await reply.press('Enter')
  await expect.poll(() => refusals.length).toBe(2)
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  for (const refuse of refusals) refuse()
  const notices = ann.locator('.pn-toast--warning')
  await notices.filter({ hasText: 'in the box of its thread' }).waitFor()
  await notices.filter({ hasText: 'in the box there' }).getByRole('link', { name: 'general' }).click()
  await expect.poll(() => box(ann).first().inputValue()).toBe('Good night')
})

test('what a closed tab has not sent comes to the one that is left, and a reply to a deleted thread to the room’s box', async () => {
  const { open, server } = await startJourney()
  const { messages, users } = server.data
  const u = users.findOne('id-ben')!
  const thread = postMessage(server, { rid, msg: 'Who has the key?', u })
  postMessage(server, { rid, tmid: thread._id, msg: 'Not me', u })
  const ann = await open('ann', '/channel/general')
  await said(ann).first().waitFor()
  for (const text of ['left behind', 'left again']) {
    const tab = await secondTab(ann)
    server.faults.set({ disconnect: 60_000 })
    await write(tab, text)
    await tab.close()
    server.faults.set({})
    // Here every page has the focus at all times.
    await ann.evaluate(() => dispatchEvent(new FocusEvent('focus')))
    // The takeover begins a second after the focus event, so the default timeout of a poll would
    // be too short.
    await expect.poll(() => box(ann).inputValue(), patient).toBe(text)
    await box(ann).fill('')
  }

  const reply = await replyOffline(ann, server, 'I do')
  await reply.fill('Or Eve')
  // Removed while the line is down, so the page learns of the deletion only later. The unsent
  // reply and the draft begun after it then move to the room's box together, the older one first.
  messages.remove(thread._id)
  server.faults.set({})
  await ann.reload()
  await expect.poll(() => box(ann).inputValue(), patient).toBe('I do\nOr Eve')
})

test('a long text that was posted as a file does not come back after a reload', async () => {
  const { open, server } = await startJourney()
  // The first text below has 29 characters and so exceeds the limit of 20, which brings up the
  // offer to post it as a file.
  server.data.setSetting('Message_MaxAllowedSize', 20)
  server.faults.set({ method: 'sendFileMessage', drop: true })
  const ann = await open('ann', '/channel/general')
  await write(ann, 'much too long for one message')
  await ann.getByRole('button', { name: 'Yes' }).click()
  await ann.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  // One is in the sample.
  await expect.poll(() => server.data.messages.find({ 'file.type': 'text/plain' })).toHaveLength(2)
  // With 28 characters this one is over the limit too, and its question is left unanswered, so it
  // is still unsent at the reload. The exact value expected below also rules out that the posted
  // text returns with it.
  await write(ann, 'this one has not been posted')
  await ann.reload()
  await expect.poll(() => box(ann).inputValue(), patient).toBe('this one has not been posted')
})

test('a reply in a thread stays one after a reload, and a sentence that loses its thread does not go on in the room', async () => {
  const { open, server } = await startJourney()
  const { messages, users } = server.data
  const thread = postMessage(server, { rid, msg: 'Who has the key?', u: users.findOne('id-ben')! })
  const ann = await open('ann', '/channel/general')
  const first = said(ann, 'Who has the key?')
  await first.hover()
  await first.getByRole('button', { name: 'Reply in thread' }).click()
  await ann.keyboard.type('Not me')
  // The reply was begun in the room's box. Its link to the thread has to survive the reload
  // together with the text, or Enter would post it to the room.
  await ann.reload()
  await ann.locator('.reply-preview').getByText('Who has the key?').waitFor()
  await box(ann).press('Enter')
  await expect.poll(() => messages.findOne({ msg: 'Not me' })?.tmid).toBe(thread._id)

  await first.getByRole('button', { name: '1 reply' }).click()
  const reply = ann.locator('.thread .js-input-message')
  // Replaced when sendMessage is called, so that the test can refuse the reply after its thread
  // has gone.
  let refuse = () => {}
  server.replaceMethod('sendMessage', () => new Promise((_, reject) => (refuse = () => reject(notAllowed()))))
  // These keys leave three things in the thread's box at the moment of deletion: an unfinished
  // edit, a text that is being sent and a sentence just begun.
  await reply.press('ArrowUp')
  await ann.keyboard.type(' either')
  await reply.press('ArrowDown')
  await ann.keyboard.type('Ask Cy')
  await ann.keyboard.press('Enter')
  await ann.keyboard.type('Maybe it is')
  messages.remove(thread._id)
  await reply.waitFor({ state: 'detached' })
  await ann.keyboard.type(' with Eve')
  expect(await box(ann).inputValue()).toBe('Maybe it is')
  refuse()
  await expect.poll(() => box(ann).inputValue()).toBe('Ask Cy\nMaybe it is')
  // ArrowUp is pressed with the cursor at the very start, and opens the last own message with the
  // unfinished edit from the thread still in it.
  await box(ann).press('Control+Home')
  await box(ann).press('ArrowUp')
  expect(await box(ann).inputValue()).toBe('Not me either')
})

test('a text goes without a quote that was deleted, and to the room only at a second try if its thread was', async () => {
  const { open, server } = await startJourney()
  const { messages, users } = server.data
  const ann = await open('ann', '/channel/general')
  const answer = async (choose: (message: Locator) => Promise<void>, text: string) => {
    const { _id } = postMessage(server, { rid, msg: `Before ${text}`, u: users.findOne('id-ben')! })
    await choose(said(ann, `Before ${text}`))
    await ann.keyboard.type(text)
    // The message goes after the answer was begun, and the page must have seen this before Enter
    // is pressed; otherwise it would send the text with the reference still in place.
    messages.remove(_id)
    await said(ann, `Before ${text}`).waitFor({ state: 'detached' })
    await ann.keyboard.press('Enter')
  }
  await answer((message) => chooseMessageAction(message, 'Quote'), 'indeed')
  await ann.getByText('Your message goes without it').waitFor()
  await expect.poll(() => messages.findOne({ msg: 'indeed' })).toBeDefined()

  await answer(async (message) => {
    await message.hover()
    await message.getByRole('button', { name: 'Reply in thread' }).click()
  }, 'not me')
  await ann.getByText('This thread has been deleted').waitFor()
  await expect.poll(() => box(ann).inputValue()).toBe('not me')
  expect(messages.findOne({ msg: 'not me' })).toBeUndefined()
  await box(ann).press('Enter')
  await expect.poll(() => messages.findOne({ msg: 'not me' })).toMatchObject({ u: { _id: 'id-ann' } })
})

test('a message stays deleted for its author too if the answer is lost', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await write(ann, 'a slip')
  await expect.poll(() => server.data.messages.findOne({ msg: 'a slip' })).toBeDefined()
  // The server deletes the message, but the page gets no answer and reports a broken connection
  // instead; the row still has to go.
  server.faults.set({ method: 'deleteMessage', drop: true })
  await chooseMessageAction(said(ann, 'a slip'), 'Delete')
  await ann.getByRole('button', { name: 'Yes, delete it!' }).click()
  await expect.poll(() => server.data.messages.findOne({ msg: 'a slip' })).toBeUndefined()
  server.faults.set({})
  server.faults.set({ disconnect: 0 })
  await ann.getByText('The connection broke').waitFor()
  await expect.poll(() => said(ann, 'a slip').count(), patient).toBe(0)
  // Nothing that is still under way brings it back.
  await write(ann, 'later')
  await expect.poll(() => server.data.messages.findOne({ msg: 'later' })).toBeDefined()
  expect(await said(ann, 'a slip').count()).toBe(0)
})

test('whatever happens in two tabs, each word is delivered once or back in the box, and the lists are the server’s', async () => {
  const { open, server } = await startJourney({ messages: 260 })
  const { messages, users } = server.data
  const { pick } = dice(10)
  const first = await open('ann', '/channel/general')
  const tabs = [first, await secondTab(first)]
  const words: string[] = []
  // push returns the new length, so the index is that of the word just added: the first call adds
  // and returns w0x. The closing x keeps w1 from being found within w12.
  const newWord = () => words[words.push(`w${words.length}x`) - 1]
  const stored = () => messages.find({ rid }, { sort: { ts: 1 } })
  // Messages of ann are left out, so her words are never changed or removed by others; so are
  // system messages and replies in threads.
  const ofOthers = () => pick(...stored().filter(({ u, t, tmid }) => u._id !== 'id-ann' && !t && !tmid))._id
  let tab = first

  /** The words that were delivered twice or lost. */
  const misplaced = async () => {
    const boxes = await Promise.all(tabs.map((page) => box(page).inputValue()))
    // A refused edit, and the draft behind an edit, wait until the user gets back to them.
    const isEditing = (await first.locator('.pn-message-box__editing').count()) > 0
    // Reading the storage through one tab is enough, as both share it. While an edit is open in
    // the first tab all stored values count as waiting; otherwise only unsent edits do.
    const kept: string[] = await first.evaluate(() => Object.values({ ...localStorage }))
    const waiting = kept.filter((text) => isEditing || text.includes('"isEdit":true'))
    const delivered = stored().map(({ msg }) => msg)
    return words.filter((word) => {
      // Splitting at a word gives one part more than it has occurrences: "w0x w1x w0x" split at
      // w0x leaves three parts, so that word was delivered twice. A word that was not delivered
      // must be in a box or waiting.
      const times = delivered.join(' ').split(word).length - 1
      return times > 1 || (times === 0 && ![...boxes, ...waiting].some((text) => text.includes(word)))
    })
  }

  // Any restored text is sent too.
  const send = async () => {
    await box(tab).press('Control+End')
    await tab.keyboard.insertText(` ${newWord()}`)
    await tab.keyboard.press('Enter')
  }
  /** Waits until the tab has heard what the server has told so far. */
  const catchUp = async () => {
    const name = `typist-${words.length}`
    const tell = (typing: boolean) => server.notifyRoom(rid, 'typing', name, typing)
    const line = tab.locator('.shown .pn-message-box__typing', { hasText: name })
    const look = () => {
      // Told again at each try, since a notice sent while the line is down is not heard. Its
      // arrival shows that the tab is connected and has received what was told before it.
      tell(true)
      return line.count()
    }
    await expect.poll(look, patient).toBe(1)
    tell(false)
  }
  const edit = async () => {
    // Of two edits the later one wins, and rightly drops a word that it has not seen, as that of the other tab.
    if (tab === first && !(await box(tab).inputValue())) {
      await catchUp()
      await box(tab).press('ArrowUp')
    }
    await send()
  }
  const switchTabs = async () => {
    await box(tab).blur()
    // Typing in the other tab has to wait until it reads the same draft from the shared storage,
    // or an older one could overwrite it.
    const left = await draftIn(tab)
    tab = tabs[1 - tabs.indexOf(tab)]
    await expect.poll(() => draftIn(tab)).toBe(left)
  }
  const reload = async () => {
    await tab.reload()
    // The other tab resends its pending messages.
    server.faults.set({})
    server.faults.set({ disconnect: 0 })
    await said(tab).first().waitFor()
    await expect.poll(misplaced, patient).toEqual([])
  }
  const scroll = () =>
    listOf(tab).evaluate((list, share) => list.scrollTo(0, share * list.scrollHeight), pick(0, 0, 0.5, 1))
  const othersAct = () => {
    postMessage(server, { rid, msg: 'Meanwhile', u: users.findOne('id-ben')! })
    messages.update(ofOthers(), { $set: { msg: `Changed after ${words.length} words` } })
    messages.remove(ofOthers())
  }
  const cut = () => {
    // The others act while the line is down, so the tabs miss the news and have to catch up after
    // connecting again.
    server.faults.set({ disconnect: 50 })
    othersAct()
  }
  const fail = () =>
    server.faults.set({
      method: pick('sendMessage', 'sendMessage', 'updateMessage'),
      ...pick<object>({ error: 'error-not-allowed' }, { error: 'error-not-allowed', delay: 100 }, { drop: true }, {}),
    })

  await send()
  const acts = [send, send, send, send, edit, edit, switchTabs, switchTabs, scroll, scroll, othersAct, cut, fail, fail]
  // Steps 25, 50 and 75 reload, which also checks the words midway; the other 77 draw an act, and
  // repeated entries in the list make an act more frequent.
  for (let step = 1; step <= 80; step++) await (step % 25 === 0 ? reload : pick<() => unknown>(...acts))()

  server.faults.set({})
  cut()
  await box(tab).blur()
  await expect.poll(misplaced, patient).toEqual([])

  // Keeps only the id and the marks, as a drawn text may differ in form from the stored one. For "
  // w3x w4x" the marks are w3x and w4x; a text without any gives null on both sides.
  const ours = ({ _id, msg }: { _id: string; msg: string }) => [_id, msg.match(/w\d+x|Changed after \d+/g)]
  for (const page of tabs)
    await expect.poll(async () => (await readAll(page)).map(ours), patient).toEqual(stored().map(ours))
})

/** Scrolls from the end of a room to its start, and returns the id and text of each row. */
const readAll = (page: Page) =>
  listOf(page).evaluate(async (list) => {
    const frame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    // A loader behind the messages means that newer ones are not loaded yet; the walk back may
    // only begin at the true end.
    while (list.querySelector('.message ~ .load-more')) {
      list.scrollTop = list.scrollHeight
      await frame()
    }
    let rows: { _id: string; msg: string }[] = []
    for (;;) {
      // Rows still marked as temporary share an id that no stored message has, so the comparison
      // keeps failing until they are confirmed.
      const drawn = [...list.querySelectorAll('.message')].map((row) => ({
        _id: row.matches('.temp') ? 'temporary' : row.id,
        msg: row.querySelector('.body')?.textContent ?? '',
      }))
      // Scrolling goes towards older messages, so what is drawn now belongs before what was
      // collected, and a row drawn again replaces its earlier copy. With c and d collected and b
      // and c drawn, the result is b, c, d.
      rows = [...drawn, ...rows.filter(({ _id }) => !drawn.some((other) => other._id === _id))]
      if (list.querySelector('.start')) return rows
      list.scrollTop = 0
      await frame()
    }
  })

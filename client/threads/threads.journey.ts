/*
 * Drives threads through browser pages against a test server whose data the tests read and change
 * directly. A test sets up messages on the server, acts in the pages of one or two users, and then
 * polls the server's records or the drawn rows, since each change needs time to travel.
 * `server.faults` makes single methods fail or cuts the connection, and `set({})` ends the
 * failures before the next step. The steps of a test build on each other: drafts, unread marks and
 * reply counts left by one are what the next expects.
 */
import type { Locator, Page } from 'playwright'
import { expect, test, vi } from 'vitest'
import { actionLinkHandlers } from '../../server/chat/actionLinks'
import { postMessage } from '../../server/chat/messages'
import type { Server } from '../../server/core/server'
import { accessibilityFaults } from '../../testing/accessibility'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction } from '../../testing/messageMenu'
import { pressTabButton } from '../../testing/tabButtons'

/**
 * The helpers post to this room and the tests open it, so a record and the page that shows it
 * always belong together.
 */
const rid = 'id-general'
const roomOf = (page: Page) => page.locator('.shown .room')
const threadOf = (page: Page) => page.locator('.shown .thread')
const boxOf = (place: Locator) => place.locator('.js-input-message')
/**
 * The same message is drawn in several places under different ids: plain in the room, with
 * `thread-` before it in the open thread, and with `threads-` in the list of threads.
 */
const row = (page: Page, id: string) => page.locator(`[id="${id}"]`)
const textsOf = (place: Locator) => place.locator('.message .body').allTextContents()

/**
 * Posts on the server without a browser. The key `tmid` is left out altogether for a message
 * outside threads, and the user must exist as `id-` plus the name.
 */
const says = (server: Server, who: string, msg: string, tmid?: string) =>
  postMessage(server, { rid, msg, u: server.data.users.findOne(`id-${who}`)!, ...(tmid && { tmid }) })

/**
 * `fill` replaces what the box holds, so a draft or a text being edited is overwritten and not
 * added to.
 */
const write = async (place: Locator, text: string) => {
  await boxOf(place).fill(text)
  await boxOf(place).press('Enter')
}

/** A thread by ann whose replies are too old to come with the room's first page. */
const oldThread = (server: Server, count: number) => {
  const u = { _id: 'id-ann', username: 'ann' }
  // Seconds past 59 run over into minutes: `at(300)` is 12:05:00 and `at(2000)` is 12:33:20. So
  // the order of replies holds for any count.
  const at = (second: number) => new Date(Date.UTC(2020, 0, 1, 12, 0, second))
  // These records go into the collection directly, past `postMessage`, so the count, the time of
  // the last reply and the followers have to be given here and must agree with the loop below.
  server.data.messages.insert({
    _id: 'old',
    rid,
    msg: 'Old',
    ts: at(0),
    u,
    tcount: count,
    tlm: at(count),
    replies: [u._id],
  })
  // Starts at 1 because second 0 belongs to the parent. The last reply then has exactly the time
  // that the parent gives as `tlm`.
  for (let n = 1; n <= count; n++) {
    server.data.messages.insert({ _id: `old-${n}`, rid, tmid: 'old', msg: `Reply ${n}`, ts: at(n), u })
  }
}

test('a reply reaches the others with its count and badge, and the drafts of room and thread stay apart', async () => {
  const { open, server } = await startJourney()
  const question = says(server, 'ben', 'Who has the key?')
  const other = says(server, 'cy', 'Something else')
  const [ann, ben] = await Promise.all([open('ann', '/channel/general'), open('ben', '/channel/general')])
  const replyInThread = async (id: string, text: string) => {
    await boxOf(roomOf(ann)).press('ArrowUp')
    await row(ann, id).hover()
    await row(ann, id).getByRole('button', { name: 'Reply in thread' }).click()
    await ann.locator('.reply-preview').getByText('Reply in thread').waitFor()
    await write(roomOf(ann), text)
    // Both rounds expect the question's id, also the one that starts from a reply: threads don't
    // nest.
    await expect.poll(() => server.data.messages.findOne({ msg: text })?.tmid).toBe(question._id)
    return server.data.messages.findOne({ msg: text })!._id
  }

  // No earlier quote, no message that is being edited and not the choice of a reply leads elsewhere.
  await chooseMessageAction(row(ann, other._id), 'Quote')
  await replyInThread(await replyInThread(question._id, 'I do'), 'In my coat')
  const badge = ben.locator('.shown [data-id="thread"] .badge')
  // The badge counts threads and not replies: two replies have arrived in one thread, and it says
  // 1.
  await expect.poll(() => badge.textContent()).toBe('1')
  // The room has the first message, so the thread can do without another copy.
  server.faults.set({ method: 'getMessages', error: 'error-not-allowed' })
  await row(ben, question._id).getByRole('button', { name: '2 replies' }).click()
  // With `getMessages` refused, `threadMessages` falls back on the parent that it already knows,
  // while the replies still come from `getThreadMessages`.
  await expect.poll(() => textsOf(threadOf(ben))).toEqual(['Who has the key?', 'I do', 'In my coat'])
  await badge.waitFor({ state: 'detached' })
  expect(await accessibilityFaults(ben, '.thread')).toEqual([])

  await chooseMessageAction(row(ben, `thread-${question._id}`), 'Unfollow message')
  // `replies` holds the ids of followers, not of messages. Ann stays because only ben has stopped
  // following.
  await expect.poll(() => server.data.messages.findOne(question._id)?.replies).toEqual(['id-ann'])

  await chooseMessageAction(row(ben, `thread-${question._id}`), 'Quote')
  // A quote chosen in the thread shows at the room's box. It is dismissed here, before the
  // thread's box is tried.
  await roomOf(ben).locator('.reply-preview').getByRole('button').click()

  server.faults.set({ method: 'sendMessage', error: 'error-not-allowed' })
  await write(threadOf(ben), 'For the thread')
  // A refused message gives its text back to the box, and the thread is left with the question and
  // two replies, three rows in all.
  await expect.poll(() => boxOf(threadOf(ben)).inputValue()).toBe('For the thread')
  await expect.poll(() => textsOf(threadOf(ben))).toHaveLength(3)
  server.faults.set({})
  await write(threadOf(ben), '/nothing')
  // The answer to an unknown command has to appear in the thread where it was typed, not in the
  // room.
  await threadOf(ben).getByText('No such command').waitFor()

  await boxOf(threadOf(ben)).fill('@an')
  await threadOf(ben).getByRole('option', { name: 'ann' }).waitFor()
  // The suggestions cover nothing of the text.
  await boxOf(threadOf(ben)).click({ trial: true, position: { x: 9, y: 3 }, timeout: 5000 })

  // Both boxes hold a text at once, and both must survive the closing of the panel and a reload of
  // the page without changing places.
  await boxOf(threadOf(ben)).fill('For the thread only')
  await boxOf(roomOf(ben)).fill('For the room')
  await threadOf(ben).getByRole('button', { name: 'Close' }).click()
  await ben.locator('.contextual-bar').waitFor({ state: 'detached' })
  await ben.reload()
  // The second reply in a row has no quote to click.
  await roomOf(ben).getByText('In my coat').click()
  expect(await boxOf(threadOf(ben)).inputValue()).toBe('For the thread only')
  expect(await boxOf(roomOf(ben)).inputValue()).toBe('For the room')
  // The restored draft is sent as it is, which makes the third reply that ann's button counts.
  await boxOf(threadOf(ben)).press('Enter')
  await row(ann, question._id).getByRole('button', { name: '3 replies' }).waitFor()

  // Removed on the server while the panel is open: a reply only loses its row, but without the
  // parent the whole panel closes.
  server.data.messages.remove({ msg: 'I do' })
  await expect.poll(() => textsOf(threadOf(ben))).toEqual(['Who has the key?', 'In my coat', 'For the thread only'])
  server.data.messages.remove(question._id)
  await ben.locator('.contextual-bar').waitFor({ state: 'detached' })
})

test('what is typed after copying or selecting in a thread goes to its box, also where it covers the room', async () => {
  const { open, server } = await startJourney()
  const question = says(server, 'ben', 'Who has the key?')
  says(server, 'ben', 'I do', question._id)
  // In both widths the box must end with "ab", so nothing typed in the first round may carry over
  // to the second.
  for (const width of [1280, 390]) {
    const ann = await open('ann', '/channel/general', { viewport: { width, height: 800 } })
    await row(ann, question._id).getByRole('button', { name: '1 reply' }).click()
    const reply = threadOf(ann).locator('.message', { hasText: 'I do' })
    await chooseMessageAction(reply, 'Copy')
    // Goes to whatever has the focus. The box is never clicked here, so the letters arrive only if
    // the page itself leads them there.
    await ann.keyboard.type('a')
    // A double click selects a word and takes the focus to the text, which is a second way to
    // leave the box.
    await reply.getByText('I do').dblclick()
    await ann.keyboard.type('b')
    expect(await boxOf(threadOf(ann)).inputValue()).toBe('ab')
    expect(await boxOf(roomOf(ann)).inputValue()).toBe('')
    await ann.context().close()
  }
})

test('a quote opens a long thread at its reply, with few rows drawn, and the thread outlasts a jump and a cut', async () => {
  const { open, server } = await startJourney({ messages: 300 })
  oldThread(server, 2000)
  const last = says(server, 'ben', 'Still open?', 'old')
  const ann = await open('ann', '/channel/general')
  const rows = threadOf(ann).locator('.message')
  // True only if the whole height of the row lies within the visible part of the list. A row that
  // is drawn but scrolled away does not count.
  const isInSight = (id: string) =>
    row(ann, `thread-${id}`).evaluate((element) => {
      const list = element.closest('.thread__rows')!.getBoundingClientRect()
      const { top, bottom } = element.getBoundingClientRect()
      return top >= list.top && bottom <= list.bottom
    })

  // The first load fails, so the panel shows an alert and no rows. After the retry it must still
  // open at the reply whose quote was clicked.
  server.faults.set({ method: 'getThreadMessages', error: 'error-not-allowed' })
  await row(ann, last._id).locator('.thread-quote__message').click()
  await threadOf(ann).getByRole('alert').waitFor()
  expect(await rows.count()).toBe(0)
  server.faults.set({})
  await threadOf(ann).getByRole('button', { name: 'Retry' }).click()
  await expect.poll(() => isInSight(last._id)).toBe(true)
  // The thread has 2002 messages by now: the parent, 2000 old replies and the last one. Only a
  // part of them may be in the document.
  expect(await rows.count()).toBeLessThanOrEqual(200)

  // `pushState` fires no event by itself, so one is sent by hand to make the page follow the new
  // address without a reload, which would load the thread anew.
  await ann.evaluate(() => {
    history.pushState(null, '', '/channel/general?msg=id-general-20')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await row(ann, 'id-general-20').waitFor()
  const next = says(server, 'cy', 'Yes', 'old')
  // The room now shows an old stretch of its history, yet the thread stays at its end and follows
  // what comes.
  await expect.poll(() => isInSight(next._id)).toBe(true)
  expect((await textsOf(threadOf(ann))).slice(-3)).toEqual(['Reply 2000', 'Still open?', 'Yes'])
  // It is read as it comes, without loading the long thread again.
  const unread = () => server.data.subscriptions.findOne({ rid, 'u._id': 'id-ann' })!.tunread!
  // The server is told only when the thread leaves the view, so its record still lists the thread
  // here.
  expect(unread()).toContain('old')
  // The button leaves out the thread in view. With one unread thread on the server, 1 - 1 is 0,
  // and the badge is expected to be empty instead of showing a zero.
  await expect
    .poll(() => ann.locator('.shown .tab-button[data-id="thread"]').textContent())
    .toBe(String(unread().length - 1 || ''))

  // The room holds none of these replies.
  await boxOf(threadOf(ann)).press('ArrowUp')
  // The later replies are by ben and cy, so ann's latest message is the last of the old ones.
  expect(await boxOf(threadOf(ann)).inputValue()).toBe('Reply 2000')
  await write(threadOf(ann), 'Corrected')
  await row(ann, 'thread-old-2000').getByText('Corrected').waitFor()
  // Becomes a reaction to the latest message of the thread, and not a reply of its own.
  await write(threadOf(ann), '+:tada:')
  await expect.poll(() => server.data.messages.findOne(next._id)?.reactions).toHaveProperty([':tada:'])
  const followed = vi.fn()
  // The handler's name matches the `method_id` in the link that is put on the message next, so the
  // click in the page ends in this function on the server.
  actionLinkHandlers(server).add('accept', followed)
  server.data.messages.update(next._id, { $set: { actionLinks: { yes: { label: 'Me too', method_id: 'accept' } } } })
  await threadOf(ann).getByRole('button', { name: 'Me too' }).click()
  await expect.poll(() => followed).toHaveBeenCalledOnce()

  await threadOf(ann)
    .locator('.thread__rows')
    .evaluate((list) => {
      // The drop is built inside the page, as a `DataTransfer` with a file has to exist there. It
      // bubbles so that a listener further up also gets it.
      const dataTransfer = new DataTransfer()
      dataTransfer.items.add(new File(['Key'], 'notes.txt'))
      list.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
    })
  await ann.locator('.pn-modal .js-confirm').click()
  await threadOf(ann).getByRole('link', { name: 'notes.txt', exact: true }).waitFor()

  // One reply goes and another comes while the connection is cut, so neither reaches the page as a
  // live change.
  server.faults.set({ disconnect: 200 })
  server.data.messages.remove(last._id)
  const missed = says(server, 'ben', 'Said during the cut', 'old')
  await row(ann, `thread-${missed._id}`).waitFor()
  // Asked once and without polling: when the missed reply appears, the removed one must already be
  // gone.
  expect(await row(ann, `thread-${last._id}`).count()).toBe(0)
  says(server, 'ben', 'And after it', 'old')
  await threadOf(ann).getByText('And after it').waitFor()
  // Closing ends the view, and `leaveView` then loads the thread once more to have the server mark
  // it as read.
  await threadOf(ann).getByRole('button', { name: 'Close' }).click()
  await expect.poll(unread).not.toContain('old')
})

test('the list pages, marks unread threads and keeps its place under an open thread', async () => {
  const { open, server } = await startJourney()
  oldThread(server, 300)
  const subscription = { rid, 'u._id': 'id-ann' }
  // The replies were inserted without `postMessage`, so the unread mark is set by hand.
  server.data.subscriptions.update(subscription, { $set: { tunread: ['old'] } })
  const ann = await open('ann', '/channel/general?threadsListSize=2', { viewport: { width: 1280, height: 500 } })
  await pressTabButton(ann, 'thread')
  const scroller = ann.locator('.thread-list .pn-list__scroll')
  const old = row(ann, 'threads-old')
  // Each round scrolls to the end, which brings the next page of two. The old thread has its last
  // reply in 2020 and comes last, so all pages before it must have loaded.
  await expect
    .poll(async () => {
      await scroller.evaluate((list) => list.scrollTo(0, list.scrollHeight))
      return old.count()
    })
    .toBe(1)
  expect(await ann.locator('.thread-list .message-unread').count()).toBe(1)
  await old.getByRole('img', { name: 'Unread' }).waitFor()

  const { messages } = server.data
  const limits: number[] = []
  // Answers with the threads sorted by their latest reply, and notes the size of each page that
  // the client asks for.
  server.replaceMethod('getThreadsList', (page) => {
    const { skip, limit } = page as { skip: number; limit: number }
    limits.push(limit)
    return messages.find({ rid, tcount: { $exists: true } }, { sort: { tlm: -1 }, skip, limit })
  })
  server.faults.set({ disconnect: 200 })
  await expect.poll(() => limits.length).toBeGreaterThan(1)
  // After the cut the list is fetched again in several calls, each for two threads, and not in one
  // call for everything shown so far.
  expect(new Set(limits)).toEqual(new Set([2]))
  expect(await old.count()).toBe(1)

  await old.locator('.js-open-thread').click()
  await row(ann, 'thread-old-1').waitFor()
  const position = await scroller.evaluate((list) => list.scrollTop)
  // Opened from the list, with no reply to go to, a thread starts at its top.
  expect(
    await threadOf(ann)
      .locator('.thread__rows')
      .evaluate((list) => list.scrollTop),
  ).toBe(0)
  // Only the panel holds the parent, and so the followers.
  await chooseMessageAction(row(ann, 'thread-old-1'), 'Unfollow message')
  await expect.poll(() => server.data.messages.findOne('old')?.replies).toEqual([])
  await threadOf(ann).getByRole('button', { name: 'Close' }).click()
  await old.waitFor()
  // Had the list not been scrolled at all, the comparison below would prove nothing.
  expect(position).toBeGreaterThan(0)
  // Rows above may have grown meanwhile, as their attachments arrived.
  expect(await scroller.evaluate((list) => list.scrollTop)).toBeGreaterThanOrEqual(position)
  // Opening the thread has read it, so the list has lost its one unread mark.
  expect(await ann.locator('.thread-list .message-unread').count()).toBe(0)

  says(server, 'ben', 'Back on top', 'old')
  // The new reply makes this the thread with the latest activity, which moves it from the end of
  // the list to its top.
  await expect.poll(() => ann.locator('.thread-message').first().getAttribute('data-id')).toBe('old')

  const button = ann.locator('.shown .tab-button[data-id="thread"]')
  for (const [length, body] of [
    [99, '99'],
    [100, '99+'],
  ] as const) {
    // The badge only counts ids, so these need not belong to real threads. From 100 on it stops at
    // "99+".
    server.data.subscriptions.update(subscription, { $set: { tunread: Array.from({ length }, (_, n) => `id-${n}`) } })
    await expect.poll(() => button.textContent()).toBe(body)
  }
  // Switching threads off takes the button away from a page that is already open.
  server.data.settings.update('Threads_enabled', { $set: { value: false } })
  await button.waitFor({ state: 'detached' })
})

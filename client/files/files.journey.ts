/*
 * Plays a user who sends files, recordings, long texts and places from a real browser, and
 * compares what the page shows with what the server holds. start opens the room general as ann and
 * returns readers of the server's state; drop, choose and confirmFile act on the page. Uploads go
 * on after the click that starts them, so results are mostly polled. The server's faults and
 * intercepted requests bring about delays, refusals and broken lines at a chosen step.
 */
import { randomBytes } from 'node:crypto'
import type { BrowserContextOptions, Locator, Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { uploads } from '../../server/areas/uploads'
import { accessibilityFaults } from '../../testing/accessibility'
import { button } from '../../testing/controls'
import { watchTracks } from '../../testing/devices'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction } from '../../testing/messageMenu'
import { box, write } from '../../testing/shownRoom'

/**
 * The width is what tells one picture from another, and the lightbox test measures it once the
 * picture is drawn.
 */
const picture = (width: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="100"><rect width="100%" height="100%" fill="teal"/></svg>`

/** One page, filled with red. */
const pdf = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 400 200]/Contents 4 0 R>> endobj
4 0 obj <</Length 25>> stream
1 0 0 rg 0 0 400 200 re f
endstream endobj
trailer <</Root 1 0 R>>`

const nameField = (page: Page) => page.getByLabel('File name')

/**
 * Files and texts cross into the page as plain strings, because a File or DataTransfer made in
 * Node could not. The keys of files are names and those of texts are media types.
 */
const drop = (page: Page, files: Record<string, string>, texts: Record<string, string> = {}) =>
  box(page).evaluate(
    (input, [files, texts]) => {
      const dataTransfer = new DataTransfer()
      for (const [name, content] of Object.entries(files)) dataTransfer.items.add(new File([content], name))
      for (const [type, text] of Object.entries(texts)) dataTransfer.setData(type, text)
      // It has to bubble to reach a listener further up, and be cancelable so that a handler can
      // keep the browser from its own drop.
      input.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
    },
    [files, texts],
  )

/** As the system's file manager does it. */
const dropPaths = async (page: Page, ...files: string[]) => {
  // A File made by script can't be a folder, so real paths go in through the browser's debugging
  // protocol. That works in Chromium alone.
  const session = await page.context().newCDPSession(page)
  const data = { items: [], files, dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, x: 600, y: 300, data })
}

/**
 * Waits for the name before it clicks: several files may be queued, and the dialog of the previous
 * one would otherwise be confirmed in its place. A string needs to be just a part of the name.
 */
const confirmFile = async (page: Page, name: string | RegExp) => {
  await expect.poll(() => nameField(page).inputValue()).toMatch(name)
  await page.locator('.pn-modal .js-confirm').click()
}

/**
 * Rooms that were left can stay in the page, so the menu is looked up in the shown one.
 */
const choose = async (page: Page, action: string) => {
  await page.locator('.room-container.shown .pn-message-box__action-menu').click()
  await page.getByRole('menuitem', { name: action }).click()
}

const start = async (options?: BrowserContextOptions) => {
  const { open, server, url } = await startJourney()
  const { data } = server
  const ann = await open('ann', '/channel/general', options)
  await ann.locator('.pn-message-box__action-menu').waitFor()
  // Taken once the room is on screen, so that posted leaves out the messages that were there from
  // the start.
  const since = new Date()
  // Queries anew at each call, which lets it be handed to expect.poll. The order is that of
  // sending, so posted()[1] is ann's second message in this test.
  const posted = () => data.messages.find({ 'u.username': 'ann', ts: { $gte: since } }, { sort: { ts: 1 } })
  // Throws while no upload has that name, so wait for the message or the record before calling it.
  const stored = (name: string | RegExp) => server.files.get(uploads(server).findOne({ name })!.path)!
  const set = (id: string, value: unknown) => data.settings.update(id, { $set: { value } })
  return { ann, server, url, posted, stored, set, names: () => posted().map(({ file }) => file?.name) }
}

test('dropped files are offered in turn; one is stopped, the others arrive and can be looked at', async () => {
  const { ann, server, names, posted, stored } = await start()
  // The folder of the tests themselves serves as the folder that is refused.
  await dropPaths(ann, import.meta.dirname)
  await ann.getByText("A folder can't be sent").waitFor()
  let release = () => {}
  await ann.route(/\/ufs\//, async (route) => {
    // Requests that carry a file to its end pass. One with less progress gets no answer, which
    // holds long.txt at 0% while the smaller files overtake it.
    if (route.request().url().endsWith('progress=1')) return route.continue()
    // The page may have given up the request by the time it is released, and abort then rejects.
    release = () => route.abort().catch(() => {})
  })
  // The last file is offered first: the dialogs below come as four.svg, long.txt, two.pdf and
  // one.svg.
  await drop(ann, { 'one.svg': picture(300), 'two.pdf': pdf, 'long.txt': 'x'.repeat(20_000), 'four.svg': picture(400) })
  await ann.locator('.upload-preview-file').waitFor()
  expect(await accessibilityFaults(ann, '.pn-modal')).toEqual([])
  await ann.getByLabel('File description').fill('The <b>wide</b> one')
  await confirmFile(ann, 'four.svg')
  await ann.getByText('long.txt - 20 KB').waitFor()
  await confirmFile(ann, 'long.txt')
  await confirmFile(ann, 'two.pdf')
  // Three files are confirmed by now, but long.txt is held, so two messages are all there can be.
  await expect.poll(names).toHaveLength(2)
  // This is the dialog for one.svg. A name left empty falls back to the file's own, as the list of
  // names below shows.
  await nameField(ann).fill('')
  await ann.keyboard.press('Enter')
  await ann.locator('.upload-progress', { hasText: '[0%] long.txt' }).getByRole('button').click()
  release()
  // Stopping an upload must also take back the record that was created for it on the server.
  await expect.poll(() => uploads(server).findOne({ name: 'long.txt' })).toBeUndefined()
  await expect.poll(() => names().sort()).toEqual(['four.svg', 'one.svg', 'two.pdf'])
  expect(stored('two.pdf')).toMatchObject({ type: 'application/pdf', bytes: Buffer.from(pdf) })
  expect(posted()[0].attachments).toMatchObject([{ description: 'The <b>wide</b> one' }])

  // PdfPreview hides the canvas until the page is drawn, so waiting for a visible one keeps the
  // pixel from being read too early.
  const corner = await ann
    .locator('.attachment-canvas:visible')
    .evaluate((canvas: HTMLCanvasElement) => [canvas.width, ...canvas.getContext('2d')!.getImageData(5, 5, 1, 1).data])
  // The page of 400 by 200 is drawn 200 wide, and the pixel at 5, 5 is opaque red like the whole
  // page.
  expect(corner).toEqual([200, 255, 0, 0, 255])

  const waiting = ann.locator('.shown').getByRole('button', { name: 'Click to load' })
  await waiting.first().click()
  // A locator without first() accepts a single match, so this click also relies on the first
  // button having gone.
  await waiting.click()
  await ann.locator('.gallery-item[data-title="four.svg"]').dblclick()
  const caption = () => ann.locator('.pswp__caption').innerText()
  // The tags must show as typed. Were the description taken as HTML, the caption would read
  // without them.
  await expect.poll(caption).toBe('four.svg\nThe <b>wide</b> one')
  await ann.getByTitle('Next (arrow right)').click()
  await expect.poll(caption).toContain('one.svg')
  await ann.keyboard.press('Escape')
  await ann.locator('.pswp').waitFor({ state: 'detached' })
})

test('the lightbox loads only the neighbours of its picture, and leaves out other rooms', async () => {
  const { ann } = await start()
  const loaded = new Set<string>()
  await ann.route('**/picture-*', (route) => {
    // The last character of the address is the picture's number, so the set tells which ones were
    // asked for.
    loaded.add(route.request().url().at(-1)!)
    return route.fulfill({ contentType: 'image/svg+xml', body: picture(320) })
  })
  await ann.locator('.room-container.shown').evaluate((room) => {
    const link = (name: number) =>
      Object.assign(document.createElement('a'), {
        className: 'room-files-image',
        href: `/picture-${name}`,
        title: `No. ${name}`,
      })
    // Link 0 lies in another room placed before this one, and link 6 is marked as waiting. Neither
    // may count as a neighbour.
    const other = Object.assign(document.createElement('div'), { className: 'room-container' })
    other.append(link(0))
    room.before(other)
    const drawing = link(6)
    drawing.className += ' room-files-image--waits'
    room.append(...[1, 2, 3, 4, 5].map(link), drawing)
    room.querySelector<HTMLElement>('.room-files-image')!.click()
  })
  await expect.poll(async () => (await ann.getByAltText('No. 1').boundingBox())?.width).toBe(320)
  // The row is a ring of 1 to 5: the neighbours of 1 are 2 and, backwards, 5.
  await expect.poll(() => [...loaded].sort()).toEqual(['1', '2', '5'])
  await ann.keyboard.press('ArrowRight')
  // Moving on to 2 adds its other neighbour, 3. Number 4 is still not loaded.
  await expect.poll(() => [...loaded].sort()).toEqual(['1', '2', '3', '5'])

  // The lightbox lies over the sidebar and would catch a real click, so the event goes straight to
  // the link.
  await ann.getByRole('link', { name: 'lunch', exact: true }).dispatchEvent('click')
  await ann.waitForURL(/lunch/)
  await ann.goBack()
  await ann.locator('.pswp').waitFor({ state: 'detached' })
})

test('a chosen file arrives byte for byte with its quote, which no later text has, and only a login can fetch it', async () => {
  const { ann, url, server, posted } = await start()
  // Random bytes show any part of the file that is lost, repeated or out of place.
  const buffer = randomBytes(700_000)
  await chooseMessageAction(ann.locator('.message').last(), 'Quote')
  // Listening starts before the click, or the event could pass unnoticed.
  const chooser = ann.waitForEvent('filechooser')
  await choose(ann, 'Computer')
  // The type given here is wrong on purpose: the message must say application/zip, as the ending
  // does. The # would cut off the address if it were not escaped.
  await (await chooser).setFiles({ name: 'all #1.zip', mimeType: 'text/plain', buffer })
  // Creating the upload takes two seconds, time enough for the typed text to be posted first. It
  // must not pick up the quote that belongs to the file.
  server.faults.set({ method: 'ufsCreate', delay: 2000 })
  await confirmFile(ann, 'all #1.zip')
  await write(ann, 'typed meanwhile')
  await expect
    .poll(posted)
    .toMatchObject([
      { msg: 'typed meanwhile' },
      { file: { type: 'application/zip' }, msg: expect.stringMatching(/^\[ \]\(.+\) $/) },
    ])

  const address = url + posted()[1].attachments![0].title_link
  // This request shares the cookies of ann's browser. The plain fetch below comes from Node
  // without them and is refused.
  expect((await (await ann.request.get(address)).body()).equals(buffer)).toBe(true)
  expect((await fetch(address)).status).toBe(403)
  // A browser reports a change of storage to other tabs, not to the one that made it. Sending the
  // event by hand makes this page act as if the login had ended in another tab.
  await ann.evaluate(() => {
    localStorage.removeItem('pn-login')
    dispatchEvent(new StorageEvent('storage'))
  })
  expect(await ann.context().cookies()).toEqual([])
})

test('a file is offered without its quote if the quoted message was deleted meanwhile', async () => {
  const { ann, server, posted } = await start()
  const quoted = ann.locator('.message').last()
  await chooseMessageAction(quoted, 'Quote')
  // Removed on the server after the quote was chosen, so the client finds out when it prepares the
  // file. The message then has an empty text instead of a link to nothing.
  server.data.messages.remove((await quoted.getAttribute('data-id'))!)
  await drop(ann, { 'plan.txt': 'some text' })
  await confirmFile(ann, 'plan.txt')
  await expect.poll(posted).toMatchObject([{ msg: '', file: { name: 'plan.txt' } }])
})

test('what is refused says so: before anything is sent, or in its entry', async () => {
  const { ann, server, set, posted } = await start()
  await drop(ann, { 'left.txt': 'text', 'empty.txt': '' })
  await ann.getByRole('dialog', { name: 'File empty' }).getByText('empty.txt').waitFor()
  // empty.txt was last in the list and is refused first. left.txt must follow without a click,
  // hence the longer wait.
  await expect.poll(() => nameField(ann).inputValue(), { timeout: 10_000 }).toBe('left.txt')
  await ann.keyboard.press('Escape')
  set('FileUpload_MediaTypeWhiteList', 'text/*')
  // Recordings are not text, so the button goes once the new setting has reached the page.
  // Dropping a file earlier would test the old list.
  await ann.locator('.js-audio-message-record').waitFor({ state: 'hidden' })
  await drop(ann, { 'a.b.unheard': 'text' })
  await ann.getByText('*.unheard').waitFor()
  set('FileUpload_MaxFileSize', 5)
  // The text has 9 bytes, over the limit of 5.
  await drop(ann, { 'large.txt': 'some text' })
  await ann.getByText('Files of up to 5 Bytes').waitFor()
  await ann.keyboard.press('Escape')
  // Lifts the limit again, since the files of 9 bytes below have to get through.
  set('FileUpload_MaxFileSize', -1)
  // None of the four has left a record on the server, so they were refused before the upload
  // began.
  expect(uploads(server).find({ name: /left|empty|unheard|large/ })).toEqual([])

  const fails = async (name: string, reason: string) => {
    await drop(ann, { [name]: 'some text' })
    await confirmFile(ann, name)
    await ann.locator('.upload-progress', { hasText: name }).getByText(reason).waitFor()
  }
  // Here the bytes arrive and the posting fails, whereas the next fault stops the transfer itself.
  // The entry has to name the reason in both cases.
  server.faults.set({ method: 'sendFileMessage', error: 'error-not-allowed' })
  await fails('unposted.txt', 'Not allowed')
  server.faults.set({ route: '/ufs/:store/:fileId', error: 500 })
  await fails('broken.txt', 'The file could not be transferred.')
  // A failed transfer leaves no half-finished record behind.
  await expect.poll(() => uploads(server).findOne({ name: 'broken.txt' })).toBeUndefined()
  expect(posted()).toEqual([])

  // Beside the sidebar there is no width for both: a thread covers the room and its list of uploads.
  await ann.setViewportSize({ width: 1000, height: 800 })
  await ann.getByText('3 replies').last().click()
  await ann.locator('.contextual-bar .upload-progress').first().waitFor()
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  const [unposted, broken] = ['unposted', 'broken'].map((name) =>
    ann.locator('.shown .upload-progress', { hasText: name }),
  )
  // The entries follow the user into lunch, so they have to say which room the file is meant for.
  await unposted.getByText('The file goes to general.').waitFor()
  expect(await accessibilityFaults(ann, '.shown .upload-list')).toEqual([])
  await button(unposted, 'Try again').click()
  await unposted.getByText('Not allowed').waitFor()
  server.faults.set({})
  await button(unposted, 'Try again').click()
  // Tried again from lunch, the file still goes to general, where it was dropped.
  await expect.poll(posted).toMatchObject([{ rid: 'id-general', file: { name: 'unposted.txt' } }])
  await button(broken, 'Close').click()
  await expect.poll(() => ann.locator('.upload-progress').count()).toBe(0)
  expect(posted()).toHaveLength(1)
})

test('the browser asks before the page ends with an upload or a recording, and about nothing else', async () => {
  const { ann } = await start()
  let asked = 0
  ann.on('dialog', (dialog) => {
    asked++
    // Dismissing keeps the page open, so the test can go on after each question.
    dialog.dismiss().catch(() => {})
  })
  // With this option close returns without waiting for the page to end, and a question from the
  // page can keep it open.
  const leave = () => ann.close({ runBeforeUnload: true })
  await button(ann, 'Audio message').click()
  await ann
    .getByRole('timer')
    .getByText(/00:0[1-9]/)
    .waitFor()
  await leave()
  await expect.poll(() => asked).toBe(1)
  await ann.locator('.js-audio-message-cancel').click()

  // A handler that does nothing leaves the request unanswered, so the upload stays under way as
  // long as the test needs it.
  await ann.route(/\/ufs\//, () => {})
  await drop(ann, { 'plan.txt': 'some text' })
  await Promise.all([ann.waitForRequest(/\/ufs\//), confirmFile(ann, 'plan.txt')])
  await leave()
  await expect.poll(() => asked).toBe(2)
  await ann
    .locator('.shown .message')
    .first()
    .evaluate((message) => {
      // Following a mailto link doesn't end the page, so there must be no question although the
      // upload is still running.
      const link = Object.assign(document.createElement('a'), { href: 'mailto:ben@example.org', textContent: 'Write' })
      message.before(link)
    })
  await ann.getByText('Write', { exact: true }).click()
  await ann.locator('.upload-progress').getByRole('button', { name: 'Cancel' }).click()
  // With the upload cancelled, a draft alone is no reason to ask: the count stays at 2 through the
  // reload.
  await box(ann).fill('A draft')
  await ann.reload()
  await box(ann).waitFor()
  expect(asked).toBe(2)
})

test('a recording in a thread ends with the thread only if its speaker agrees', async () => {
  const { ann, server } = await start()
  await ann.getByText('3 replies').last().click()
  const thread = ann.locator('.contextual-bar .thread')
  await button(thread, 'Audio message').click()
  await thread.getByRole('timer').waitFor()
  const close = () => button(thread, 'Close').click()
  await close()
  await ann.getByRole('dialog').getByText('Your recording will be lost.').waitFor()
  await button(ann, 'Cancel').last().click()
  await thread.getByRole('timer').waitFor()
  // A call that is accepted meanwhile doesn't take its place.
  server.notifyUser('id-ann', 'webrtc', 'call', { from: 'id-ben', room: 'id-general' })
  // This answers the call. The next Close must bring up the question once more, which shows that
  // the recording outlived the call.
  await button(ann, 'Yes').click()
  await ann.locator('.pn-running').waitFor()
  await close()
  await button(ann, 'Yes').click()
  await thread.waitFor({ state: 'detached' })
})

test.each([
  { method: 'ufsCreate', drop: true },
  { method: 'ufsComplete', drop: true },
  { method: 'sendFileMessage', drop: true },
  { method: 'sendFileMessage', error: 'never arrived', drop: true },
] as const)('a file is posted once if the line breaks during $method', async (fault) => {
  const { ann, server, names, posted } = await start()
  const entries = ann.locator('.upload-progress')
  // For each method, the sign that its step has been reached. Cutting the line before that would
  // test an earlier step.
  const isUnderWay = {
    ufsCreate: () => uploads(server).findOne({ name: 'plan.txt' }),
    ufsComplete: () => uploads(server).findOne({ name: 'plan.txt', complete: true }),
    // Its button goes once the file is uploaded.
    sendFileMessage: () => entries.filter({ hasNot: ann.getByRole('button') }).count(),
  }
  server.faults.set(fault)
  // A chunk whose answer is lost must not be stored twice.
  const loseAnswer = async (route: Route) => {
    // fetch carries the chunk to the server, and abort then hides the answer from the page. This
    // happens once, so the repeated request goes through.
    await route.fetch()
    await route.abort()
  }
  await ann.route(/\/ufs\//, loseAnswer, { times: 1 })
  await drop(ann, { 'plan.txt': 'some text' })
  await confirmFile(ann, 'plan.txt')
  await expect.poll(async () => isUnderWay[fault.method](), { timeout: 20_000 }).toBeTruthy()
  // The fault is lifted before the line is cut, so that what the client repeats over the new
  // connection can succeed.
  server.faults.set({})
  server.faults.set({ disconnect: 0 })
  await expect.poll(names, { timeout: 20_000 }).toEqual(['plan.txt'])
  await expect.poll(() => entries.count()).toBe(0)
  // Checked again after the entry has gone: the poll above is content as soon as there is one
  // message, and a second might have followed.
  expect(names()).toEqual(['plan.txt'])
  // A chunk stored twice would show here as the text repeated.
  expect(String(server.files.get(`/file-upload/${posted()[0].file!._id}/plan.txt`)?.bytes)).toBe('some text')
})

test('a hand that slips on a picture, a link or a word uploads and writes nothing, and a word moves within its text', async () => {
  const { ann } = await start()
  // Presses 8 pixels inside the left edge and lets go a little further on. The steps in between
  // are needed for the browser to take the movement for a drag.
  const slip = async (target: Locator, by = 8) => {
    const { x, y, height } = (await target.boundingBox())!
    await ann.mouse.move(x + 8, y + height / 2)
    await ann.mouse.down()
    await ann.mouse.move(x + 8 + by, y + height / 2, { steps: 5 })
    await ann.mouse.up()
  }
  await write(ann, 'https://example.org/a')
  await slip(ann.locator('.message a[href="https://example.org/a"]'))
  await slip(ann.locator('.shown .message .gallery-item').last())
  await box(ann).fill('one two ')
  await box(ann).dblclick({ position: { x: 8, y: 8 } })
  // The double click selected "one". Taken out of "one two " it leaves " two ", and dropped at the
  // end it gives " two one".
  await slip(box(ann), 200)
  await expect.poll(() => box(ann).inputValue()).toBe(' two one')
  expect(await ann.getByRole('dialog').count()).toBe(0)

  // Dragging things within the page must not have switched off the drop of real files.
  await drop(ann, { 'plan.txt': 'some text' })
  await confirmFile(ann, 'plan.txt')
})

test('a dropped link, a pasted picture, a long text and a place', async () => {
  const geolocation = { latitude: 48.1, longitude: 11.5 }
  const { ann, server, set, posted, stored } = await start({ geolocation, permissions: ['geolocation'] })
  // Nothing may depend on the network: neither the linked pages nor the picture of the map is
  // fetched.
  await ann.route(/^https:/, (route) => route.abort())
  // The two forms differ on purpose. The address inside the HTML is the one that must end up in
  // the box.
  await drop(ann, {}, { 'text/uri-list': 'https://example.org/', 'text/html': '<a href="https://example.org/a">A</a>' })
  await expect.poll(() => box(ann).inputValue()).toBe('https://example.org/a')

  await box(ann).evaluate((input, svg) => {
    const clipboardData = new DataTransfer()
    clipboardData.items.add(new File([svg], 'image.svg', { type: 'image/svg+xml' }))
    input.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }, picture(100))
  // The selector asks for focus, so the dialog must have put it on the name by itself, ready for
  // Enter.
  await ann.locator('[name=file-name]:focus').press('Enter')
  await expect.poll(posted).toHaveLength(1)

  // Too long for one message. Each ü takes two bytes in UTF-8, so comparing the stored text also
  // checks its encoding.
  const long = 'ü'.repeat(5001)
  const sendLong = async () => {
    await box(ann).fill(long)
    await box(ann).press('Enter')
  }
  const sendAsFile = async () => {
    await sendLong()
    await button(ann, 'Yes').click()
    await confirmFile(ann, /^ann - .*\.txt$/)
  }
  server.faults.set({ method: 'ufsCreate', error: 'error-not-allowed' })
  await sendAsFile()
  await button(ann, 'Close').click()
  // Closing the failed entry gives the text back to the box; it would be lost otherwise.
  await expect.poll(() => box(ann).inputValue()).toBe(long)
  server.faults.set({})
  await sendAsFile()
  await expect.poll(posted).toHaveLength(2)
  expect(String(stored(/^ann - /).bytes)).toBe(long)

  set('E2E_Enable', true)
  server.data.rooms.update({ name: 'general' }, { $set: { encrypted: true } })
  set('MapView_GMapsAPIKey', 'key')
  set('MapView_Enabled', true)
  await ann.locator('[data-id=share-location]').waitFor({ state: 'attached' })
  await choose(ann, 'My location')
  await ann.locator('.pn-modal img[src*="48.1,11.5"]').waitFor({ state: 'attached' })
  await ann.getByText('Only the texts of this conversation are encrypted').waitFor()
  await ann.locator('.pn-modal .js-confirm').click()
  // The map's address has the latitude first, 48.1,11.5, while a GeoJSON point is stored with the
  // longitude first.
  await expect
    .poll(() => posted()[2])
    .toMatchObject({ msg: '', location: { type: 'Point', coordinates: [11.5, 48.1] } })

  // In the encrypted room a long text is not offered as a file, since a file would leave
  // unencrypted. It stays in the box with an error.
  await sendLong()
  await expect.poll(() => box(ann).inputValue()).toBe(long)
  await ann.locator('.pn-toast--error', { hasText: 'Message too long' }).last().waitFor()
  expect(await button(ann, 'Yes').count()).toBe(0)
})

test('the question about a file waits for the end of a cut, and goes when the user is removed from the room', async () => {
  const { ann, server } = await start()
  await ann.context().setOffline(true)
  // Some of the code behind the question is loaded on demand. Waiting for that request to fail
  // proves that the cut came in its way.
  const failing = ann.waitForEvent('requestfailed', (request) => request.url().endsWith('.js'))
  await drop(ann, { 'plan.txt': 'Soup' })
  await failing
  await ann.context().setOffline(false)
  // Nobody drops the file again: the question has to appear by itself once the line is back.
  await nameField(ann).waitFor()
  server.data.subscriptions.remove({ rid: 'id-general', 'u._id': 'id-ann' })
  await nameField(ann).waitFor({ state: 'detached' })
})

test('a spoken reply goes to the thread that was chosen for it or takes its quote along, and the next text has neither', async () => {
  const { ann, posted } = await start()
  const first = ann.locator('.message').last()
  const tmid = await first.getAttribute('data-id')
  await first.hover()
  await first.getByRole('button', { name: 'Reply in thread' }).click()
  // The second click neither ends the recording nor begins the next.
  const speak = async () => {
    await button(ann, 'Audio message').dblclick()
    await ann.getByRole('timer').getByText('00:01').waitFor()
    await button(ann, 'Done').dblclick()
  }
  await speak()
  // The recording goes to the thread whose reply button was clicked, not to the room at large.
  await expect.poll(posted).toMatchObject([{ file: { name: 'Audio record.mp3' }, tmid }])
  // By now the reply may be the last row.
  await chooseMessageAction(ann.locator(`[id="${tmid}"]`), 'Quote')
  await speak()
  await expect.poll(() => posted()[1]?.msg).toContain('?msg=')
  expect(await ann.getByRole('timer').count()).toBe(0)
  await write(ann, 'for all')
  await expect.poll(() => posted()[2]).toMatchObject({ msg: 'for all' })
  // The spoken quote and the text after it both belong to the room: the thread chosen for the
  // first recording is used up.
  expect([posted()[1].tmid, posted()[2].tmid]).toEqual([undefined, undefined])
})

test('voice and video messages are recorded whole, and the devices are off afterwards', async () => {
  const { ann, server, url, set, names, stored } = await start()
  // A recording that called itself anything but these two types would be refused.
  set('FileUpload_MediaTypeWhiteList', 'audio/mp3, video/webm')
  await ann.goto(`${url}/channel/general?maxRoomsOpen=1`)
  const states = await watchTracks(ann)
  // Counts the tracks that still hold a device: one for a voice message, two for a video with its
  // sound.
  const live = async () => (await states()).filter((state) => state === 'live').length

  await button(ann, 'Audio message').click()
  await expect.poll(live).toBe(1)
  await ann.locator('.js-audio-message-cancel').press('Enter')
  await expect.poll(live).toBe(0)
  // Cancelled from the keyboard, the recording hands the focus back to the box, so typing can go
  // on.
  expect(await box(ann).evaluate((input) => input.matches(':focus'))).toBe(true)

  const before = Date.now()
  await button(ann, 'Audio message').click()
  await box(ann).fill('typing meanwhile')
  // The recording has to survive the change of room, and its region names the room it belongs to.
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await ann.waitForURL(/lunch/)
  await ann.getByRole('region', { name: 'Audio message' }).getByText('general').waitFor()
  await ann.goBack()
  await ann
    .getByRole('timer')
    .getByText(/00:0[2-9]/)
    .waitFor()
  await button(ann, 'Done').click()
  await expect.poll(names).toEqual(['Audio record.mp3'])
  expect(await live()).toBe(0)
  const { bytes } = stored('Audio record.mp3')
  const sound = await ann.evaluate(
    async (mp3) => {
      // The browser decodes the file, and the context of a single sample exists for that alone.
      // The bytes travel as a list of numbers and become a buffer again here.
      const decoded = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(new Uint8Array(mp3).buffer)
      return { duration: decoded.duration, isSilent: decoded.getChannelData(0).every((sample) => sample === 0) }
    },
    [...bytes],
  )
  expect([bytes[0], sound.isSilent]).toEqual([0xff, false])
  // The timer showed at least two seconds, so 1.5 leaves some room for a late start. No recording
  // can outlast the time since before the click, unless parts of it are doubled.
  expect(sound.duration).toBeGreaterThan(1.5)
  expect(sound.duration).toBeLessThan((Date.now() - before) / 1000)

  await box(ann).fill('')
  // As in Chrome on a machine that encodes H.264 by itself.
  await ann.evaluate(() => {
    window.MediaRecorder = class extends MediaRecorder {
      constructor(stream: MediaStream, { mimeType }: MediaRecorderOptions = {}) {
        // A recorder that is given no type now chooses H.264. The file is expected to hold VP8
        // below, so the client has to ask for it.
        super(stream, { mimeType: mimeType || 'video/webm;codecs=h264' })
      }
    }
  })
  await choose(ann, 'Video message')
  await button(ann, 'Start recording').click()
  expect(await button(ann, 'Ok').isDisabled()).toBe(true)
  await button(ann, 'Stop recording').click()
  // Starting anew after a stop must give a whole file again, not a continuation of the first.
  await button(ann, 'Start recording').click()
  await ann.locator('.vrec-dialog video').evaluate(async (video: HTMLVideoElement) => {
    // Ten frames have to be shown first, so that the file holds more than its header.
    for (let frame = 0; frame < 10; frame++) await new Promise((next) => video.requestVideoFrameCallback(next))
  })
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await ann.waitForURL(/lunch/)
  await ann.context().setOffline(true)
  // The second click meets the question that the first one opens.
  await button(ann, 'Ok').dblclick()
  await ann.getByRole('dialog').getByText('The file goes to general.').waitFor()
  await ann.goBack()
  // Confirmed while offline, the file has to wait and arrive after the line is back.
  await confirmFile(ann, 'Video record.webm')
  await ann.context().setOffline(false)
  await expect.poll(names).toHaveLength(2)
  expect(await live()).toBe(0)
  expect(stored('Video record.webm').bytes.toString('hex', 0, 4)).toBe('1a45dfa3')
  expect(stored('Video record.webm').bytes.includes('V_VP8')).toBe(true)
  expect(stored('Video record.webm').bytes.length).toBeGreaterThan(2000)

  await choose(ann, 'Video message')
  await expect.poll(live).toBe(2)
  // Archiving the room ends the right to post there, so camera and microphone must be let go at
  // once. Removal from the room, further down, has to do the same.
  server.data.rooms.update('id-general', { $set: { archived: true } })
  await expect.poll(live).toBe(0)
  server.data.rooms.update('id-general', { $set: { archived: false } })
  await choose(ann, 'Video message')
  await expect.poll(live).toBe(2)
  server.data.subscriptions.remove({ rid: 'id-general', 'u._id': 'id-ann' })
  await expect.poll(live).toBe(0)
  await ann.getByRole('link', { name: 'design', exact: true }).click()

  // A microphone that is busy once is offered again in the next room.
  await ann.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('Busy', 'NotReadableError'))
  })
  await button(ann, 'Audio message').click()
  await ann.getByText('The microphone is not available.').waitFor()
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await button(ann, 'Audio message').waitFor()

  // Who goes on while the browser asks for the microphone has given up the recording.
  await ann.evaluate(() => {
    // A promise that never settles is what the page sees while the browser's question stays
    // unanswered.
    navigator.mediaDevices.getUserMedia = () => new Promise(() => {})
  })
  await button(ann, 'Audio message').click()
  await ann.locator('.js-audio-message-cancel').waitFor()
  await ann.getByRole('link', { name: 'design', exact: true }).click()
  // The unanswered request must not keep the button of the next room disabled.
  await expect.poll(() => button(ann, 'Audio message').isEnabled()).toBe(true)
})

/*
 * Drives the built client in WebKit against a server of the test's own, and skips where there is
 * no WebKit. One test follows a user from login to reload, two hold up or refuse files on their
 * way, and one leaves pages and returns to them. Functions given to evaluate run in the page and
 * see nothing of the test's variables, so selectors and ids go in as arguments. What takes time is
 * polled, both in the page and in the server's data.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../server/chat/messages'
import { samplePassword } from '../server/sample/users'
import { press } from './controls'
import { startJourney } from './journey'
import { openPanel } from './tabButtons'
import { hasWebKit, openWebKit } from './webkit'

declare global {
  interface Window {
    errors: string[]
  }
}

/**
 * Typed like other characters, so a key can follow a text in the same call.
 */
const [enterKey, escapeKey, upKey] = ['\uE007', '\uE00C', '\uE013']
const list = '.room-container.shown .messages-box > .wrapper'

type Page = Awaited<ReturnType<typeof openWebKit>>

/**
 * 0 when the list is scrolled to its very end.
 */
const distanceToEnd = ({ evaluate }: Page) =>
  evaluate((selector) => {
    const { scrollHeight, scrollTop, clientHeight } = document.querySelector(selector)!
    return scrollHeight - scrollTop - clientHeight
  }, list)

/** Leaves a login in the browser. */
const signIn = async ({ evaluate, goto }: Page, { server, url }: Awaited<ReturnType<typeof startJourney>>) => {
  // Storage belongs to an origin, so a page of the server must be open before the login can be
  // written. A plain language file does, without starting the client.
  await goto(`${url}/languages/en.json`)
  const login = JSON.stringify({ userId: 'id-ann', ...server.credentials.issue('id-ann') })
  await evaluate((login) => localStorage.setItem('pn-login', login), login)
}

test.skipIf(!hasWebKit)('in WebKit one signs in, writes, points at messages, reads back and comes again', async () => {
  const { server, url } = await startJourney({ messages: 300 })
  const page = await openWebKit()
  const { evaluate, goto, reload, click, hover, type } = page
  await goto(`${url}/channel/general`)
  await evaluate(() => {
    // Belongs to this document only: it has to be set after the page has opened, and is gone with
    // the next load.
    window.errors = []
    addEventListener('error', ({ message }) => window.errors.push(message))
  })
  await click('[name=emailOrUsername]')
  await type('ann')
  await click('[name=pass]')
  await type(samplePassword + enterKey)
  await click('.js-input-message')
  await type(`From an iPhone${enterKey}`)
  await expect.poll(() => server.data.messages.findOne({ msg: 'From an iPhone' })).toBeDefined()

  /** The messages whose toolbar shows. */
  const pointedAt = () =>
    evaluate(() =>
      [...document.querySelectorAll('.message-actions')]
        .filter((toolbar) => getComputedStyle(toolbar).opacity === '1')
        .map((toolbar) => toolbar.closest('.message')!.id),
    )
  const ids = await evaluate(() => [...document.querySelectorAll('.message')].slice(-3).map(({ id }) => id))
  // The menu of the middle message is opened and closed first. If its toolbar stayed behind, the
  // loop would find two ids instead of one.
  await hover(`[id="${ids[1]}"]`)
  await click(`[id="${ids[1]}"] .message-actions__menu`)
  await type(escapeKey)
  for (const id of ids) {
    await hover(`[id="${id}"]`)
    await expect.poll(pointedAt).toEqual([id])
  }

  // Whoever touches nothing goes on seeing what is new, also when rows go or are drawn anew.
  const benSays = async (msg: string, tmid?: string) => {
    // Posts directly on the server, then waits until the page has drawn the message, so that the
    // next step starts from a settled list.
    const { _id } = postMessage(server, { rid: 'id-general', msg, tmid, u: server.data.users.findOne('id-ben')! })
    await expect.poll(() => evaluate((id) => Boolean(document.getElementById(id)), _id)).toBe(true)
    return _id
  }
  const story = await benSays('long\n'.repeat(30))
  const question = await benSays('Who has read it?')
  // Thirty lines vanish from above the question, and the replies to it follow. After all this the
  // list must stand at its end again.
  server.data.messages.remove(story)
  for (const reply of ['Not I', 'Nor I']) await benSays(reply, question)
  await expect.poll(() => distanceToEnd(page)).toBe(0)

  /** How many messages are drawn above one, and where it ends. */
  const place = (id: string) =>
    evaluate((id) => {
      const row = document.getElementById(id)!
      return { above: [...document.querySelectorAll('.message')].indexOf(row), end: row.getBoundingClientRect().bottom }
    }, id)
  // Scrolls near the top and takes the first row that ends below the list's upper edge, the
  // topmost one still in sight. Both happen in one call, so the position is measured before the
  // page can draw older messages.
  const { id, end } = await evaluate((selector) => {
    const list = document.querySelector(selector)!
    list.scrollTop = 100
    const rows = [...list.querySelectorAll('.message')].map((row) => ({
      id: row.id,
      end: row.getBoundingClientRect().bottom,
    }))
    return rows.find(({ end }) => end > list.getBoundingClientRect().top)!
  }, list)
  // Waits until older messages stand above the row. Then its lower edge may have moved by less
  // than 2 pixels: from 140, say, 141 passes and 142 doesn't.
  await expect.poll(async () => (await place(id)).above).toBeGreaterThan(20)
  expect(Math.abs((await place(id)).end - end)).toBeLessThan(2)

  // Must come before the reload, which would throw the collected errors away.
  expect(await evaluate(() => window.errors)).toEqual([])
  await reload()
  await expect.poll(() => evaluate(() => document.body.textContent)).toContain('From an iPhone')

  await goto(`${url}/languages/en.json`)
  // evaluate returns before the database has answered, so the success is left as a mark on the
  // body, which is polled. The count itself doesn't matter, only that the store can be read.
  await evaluate(() => {
    const opening = indexedDB.open('parlonet')
    opening.onsuccess = () => {
      const reading = opening.result.transaction('values').objectStore('values').count()
      reading.onsuccess = () => (document.body.id = 'read')
    }
  })
  await expect.poll(() => evaluate(() => document.body.id)).toBe('read')
})

test.skipIf(!hasWebKit)('in WebKit a room opens at its end also while style sheets are on their way', async () => {
  const stage = await startJourney({
    // Style sheets with "after-room" in their address are held back for two seconds, and
    // everything else goes on at once.
    middleware: ({ url }, _response, next) => void setTimeout(next, /after-room.*css$/.test(url!) ? 2000 : 0),
  })
  const page = await openWebKit()
  await signIn(page, stage)
  await page.goto(`${stage.url}/channel/general`)
  const hasAttachments = () =>
    page.evaluate((list) => document.querySelectorAll(`${list} .attachment`).length > 0, list)
  await expect.poll(hasAttachments).toBe(true)
  const hasLateSheet = () =>
    page.evaluate(() => [...document.styleSheets].some(({ href }) => href?.includes('after-room')))
  // The end is checked only after the late sheet has been applied, because new styles can change
  // the height of rows that are already drawn.
  await expect.poll(hasLateSheet).toBe(true)
  await expect.poll(() => distanceToEnd(page)).toBe(0)
})

test.skipIf(!hasWebKit)('in WebKit a room comes whole though each of its later files fails once', async () => {
  const failed = new Set<string>()
  const stage = await startJourney({
    middleware({ url }, response, next) {
      // Files whose names begin with "index" pass. Any other asset gets a 503 at its first request
      // and is served from the second on, so the room appears only if the client asks again.
      if (!/assets\/(?!index)/.test(url!) || failed.has(url!)) return next()
      failed.add(url!)
      response.writeHead(503).end()
    },
  })
  const page = await openWebKit()
  await signIn(page, stage)
  await page.goto(`${stage.url}/channel/general`)
  const count = () => page.evaluate((list) => document.querySelectorAll(`${list} .attachment`).length, list)
  // Leaves time for the repeated requests.
  await expect.poll(count, { timeout: 20_000 }).toBeGreaterThan(0)
})

test.skipIf(!hasWebKit)('in WebKit a page that comes back from memory knows what has ended meanwhile', async () => {
  const stage = await startJourney()
  const { open, server, url } = stage
  server.data.setSetting('OTR_Enable', true)
  const page = await openWebKit()
  const { evaluate, goto, back, click, type } = page
  await signIn(page, stage)
  const elsewhere = `${url}/languages/en.json`
  await goto(`${url}/channel/general`)
  // The listener lives in the page that is left, so it can only run again if the browser has kept
  // that page. The old mark is removed first, or a former return could pass for this one.
  const leaveFor = async (address: string) => {
    await evaluate(() => {
      sessionStorage.removeItem('kept')
      addEventListener('pageshow', ({ persisted }) => sessionStorage.setItem('kept', String(persisted)))
    })
    await goto(address)
  }
  // "true" proves that the page came from memory. If it were loaded anew, the listener would be
  // gone and the mark missing.
  const comeBack = async () => {
    await back()
    await expect.poll(() => evaluate(() => sessionStorage.getItem('kept'))).toBe('true')
  }

  const box = '.room-container.shown .js-input-message'
  const written = () => evaluate((box) => document.querySelector<HTMLTextAreaElement>(box)?.value, box)
  const stored = (msg: string) => expect.poll(() => server.data.messages.findOne({ msg })).toBeDefined()
  /** Finishes on a later page what stands in the box, and comes back. */
  const finishLater = async (half: string, rest: string) => {
    await expect.poll(written).toBe(half)
    // The query makes this another document with the same room, so the half sentence has to come
    // out of storage there.
    await leaveFor(`${url}/channel/general?later`)
    await expect.poll(written).toBe(half)
    await click(box)
    await type(rest + enterKey)
    await stored(half + rest)
    await comeBack()
    // The kept page still had the unfinished text when it was left, and has to notice that it was
    // sent meanwhile.
    await expect.poll(written).toBe('')
  }
  await click(box)
  await type('Half a')
  await finishLater('Half a', ' sentence')
  // The key pressed next takes up the sent message, so it must have arrived in the list.
  await expect.poll(() => evaluate((list) => document.querySelector(list)!.textContent, list)).toContain('a sentence')
  // The up key in the empty box brings back "Half a sentence" for editing. The later page
  // completes it, and the server then holds "Half a sentence, or two".
  await type(`${upKey}, or`)
  await finishLater('Half a sentence, or', ' two')

  const ben = await open('ben', '/direct/ann')
  await openPanel(ben, 'otr')
  await press(ben, 'Start OTR')
  await click('dialog .pn-button--primary')
  // The conversation must have begun on both sides before she leaves, or there would be nothing to
  // end.
  await ben.locator('.shown .otr-icon').first().waitFor()
  await leaveFor(elsewhere)
  await comeBack()
  const asked = () => evaluate(() => document.querySelector('dialog')?.textContent)
  await expect.poll(asked).toContain('conversation with ben has ended')

  // Her private rooms must not show again, even while no server can say so.
  await leaveFor(elsewhere)
  // The login is removed while another page is open, so the kept page can learn of it only on its
  // return. With the server disconnected, it has to go by the browser's storage alone and show the
  // login form.
  await evaluate(() => localStorage.removeItem('pn-login'))
  server.faults.set({ disconnect: 60_000 })
  await comeBack()
  await expect.poll(() => evaluate(() => document.querySelectorAll('[name=emailOrUsername]').length)).toBe(1)
})

import { expect, test } from 'vitest'
import { samplePassword } from '../server/sample/users'
import { startJourney } from './journey'
import { hasWebKit, openWebKit } from './webkit'

declare global {
  interface Window {
    errors: string[]
  }
}

const [enterKey, escapeKey] = ['\uE007', '\uE00C']
const list = '.room-container.shown .messages-box > .wrapper'

test.skipIf(!hasWebKit)('in WebKit one signs in, writes, points at messages, reads back and comes again', async () => {
  const { server, url } = await startJourney({ messages: 300 })
  const { evaluate, goto, reload, click, hover, type } = await openWebKit()
  await goto(`${url}/channel/general`)
  await evaluate(() => {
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
  await hover(`[id="${ids[1]}"]`)
  await click(`[id="${ids[1]}"] .message-actions__menu`)
  await type(escapeKey)
  for (const id of ids) {
    await hover(`[id="${id}"]`)
    await expect.poll(pointedAt).toEqual([id])
  }

  /** How many messages are drawn above one, and where it ends. */
  const place = (id: string) =>
    evaluate((id) => {
      const row = document.getElementById(id)!
      return { above: [...document.querySelectorAll('.message')].indexOf(row), end: row.getBoundingClientRect().bottom }
    }, id)
  const { id, end } = await evaluate((selector) => {
    const list = document.querySelector(selector)!
    list.scrollTop = 100
    const rows = [...list.querySelectorAll('.message')].map((row) => ({
      id: row.id,
      end: row.getBoundingClientRect().bottom,
    }))
    return rows.find(({ end }) => end > list.getBoundingClientRect().top)!
  }, list)
  await expect.poll(async () => (await place(id)).above).toBeGreaterThan(20)
  expect(Math.abs((await place(id)).end - end)).toBeLessThan(2)

  expect(await evaluate(() => window.errors)).toEqual([])
  await reload()
  await expect.poll(() => evaluate(() => document.body.textContent)).toContain('From an iPhone')

  await goto(`${url}/languages/en.json`)
  await evaluate(() => {
    const opening = indexedDB.open('parlonet')
    opening.onsuccess = () => {
      const reading = opening.result.transaction('values').objectStore('values').count()
      reading.onsuccess = () => (document.body.id = 'read')
    }
  })
  await expect.poll(() => evaluate(() => document.body.id)).toBe('read')
})

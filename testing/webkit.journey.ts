import { expect, test } from 'vitest'
import { samplePassword } from '../server/sample/users'
import { startJourney } from './journey'
import { hasWebKit, openWebKit } from './webkit'

const [enterKey, escapeKey] = ['\uE007', '\uE00C']
const list = '.room-container.shown .messages-box > .wrapper'

test.skipIf(!hasWebKit)('in WebKit one signs in, writes, points at messages, reads back and comes again', async () => {
  const { server, url, port } = await startJourney({ messages: 300 })
  const { evaluate, goto, reload, click, hover, type } = await openWebKit(port + 1)
  await goto(`${url}/channel/general`)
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
    expect(await pointedAt()).toEqual([id])
  }

  /** Where the first message in sight ends, and how many are drawn above it. */
  const place = (id?: string) =>
    evaluate(
      (list, id) => {
        const rows = [...document.querySelectorAll(`${list} .message`)]
        const top = document.querySelector(list)!.getBoundingClientRect().top
        const row = rows.findIndex((row) => (id ? row.id === id : row.getBoundingClientRect().top > top))
        return { id: rows[row].id, above: row, end: rows[row].getBoundingClientRect().bottom }
      },
      list,
      id,
    )
  await evaluate((list) => void (document.querySelector(list)!.scrollTop = 100), list)
  const before = await place()
  await expect.poll(async () => (await place(before.id)).above).toBeGreaterThan(before.above)
  expect(Math.abs((await place(before.id)).end - before.end)).toBeLessThan(2)

  await reload()
  await expect.poll(() => evaluate(() => document.body.textContent)).toContain('From an iPhone')
})

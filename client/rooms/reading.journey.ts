import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../../server/journey'

const shown = '.room-container:not([inert])'
const listOf = (page: Page) => page.locator(`${shown} .messages-box > .wrapper`)
const messagesOf = (page: Page) => page.locator(`${shown} .message`)

const scrollTo = (page: Page, top: number) =>
  listOf(page).evaluate((list, top) => {
    list.scrollTop = top
  }, top)

const distanceToEnd = (page: Page) =>
  listOf(page).evaluate((list) => Math.round(list.scrollHeight - list.clientHeight - list.scrollTop))

/** Where a message stands on the screen in each frame, until the list holds so many of them. */
const placesUntil = (page: Page, id: string, count: number) =>
  listOf(page).evaluate(
    async (list, { id, count }) => {
      const places = new Set<number>()
      for (let frames = 2; frames > 0; ) {
        await new Promise(requestAnimationFrame)
        places.add(document.getElementById(id)!.getBoundingClientRect().top)
        if (list.querySelectorAll('.message').length >= count) frames--
      }
      return [...places]
    },
    { id, count },
  )

test('a room opens at its end, and scrolling up brings its history without moving what one reads', async () => {
  const { open, server } = await startJourney()
  server.faults.set({ method: 'loadHistory', delay: 200 })
  const ann = await open('ann', '/channel/general')
  await expect.poll(() => messagesOf(ann).count()).toBe(50)
  await expect.poll(() => distanceToEnd(ann)).toBe(0)

  const all = server.data.messages.find({ rid: 'id-general' }).length
  for (const count of [100, all]) {
    const read = (await messagesOf(ann).nth(3).getAttribute('id'))!
    await scrollTo(ann, count === 100 ? 77 : 0)
    expect(await placesUntil(ann, read, count)).toHaveLength(1)
    expect(await messagesOf(ann).count()).toBe(count)
  }
  await ann.getByText('Start of conversation').waitFor()
})

/*
 * Follows one reader of the log in a browser. The queue fails while live lines still arrive, the
 * view sticks to its end, holds still once scrolled up, and recovers after a retry and a cut
 * connection. The steps share one page, so its scroll position carries over.
 */
import { expect, test } from 'vitest'
import { log } from '../../../server/areas/logs'
import { startJourney } from '../../../testing/journey'

test('the log shows live lines without its queue, and follows its end only for a reader who is there', async () => {
  const { open, server } = await startJourney()
  server.faults.set({ rest: 'stdout.queue', error: 'error-no-queue' })
  const admin = await open('admin', '/admin/view-logs')
  await admin.getByText('No queue').waitFor()
  const terminal = admin.getByRole('log', { name: 'View Logs' })
  // The distance to the end in pixels, 0 when fully scrolled down. It is rounded because scrollTop
  // can be a fraction.
  const toEnd = () => terminal.evaluate((it) => Math.round(it.scrollHeight - it.clientHeight - it.scrollTop))

  // Enough lines to overflow the terminal, which gives it an end to follow and room to scroll.
  for (let line = 0; line < 200; line++) log(server, `line ${line}`)
  // Code 31 opens red and 39 closes it, while the tag between them has to come out as text.
  log(server, '\x1b[31m<b>\x1b[39m')
  const red = terminal.getByText('<b>', { exact: true })
  expect(await red.evaluate((it) => getComputedStyle(it).color)).toBe('rgb(255, 0, 0)')
  expect(await toEnd()).toBe(0)

  await terminal.evaluate((it) => {
    it.scrollTop = 500
    // Waits for a frame, so that the page has noticed the scrolling before the next line arrives.
    return new Promise(requestAnimationFrame)
  })
  log(server, 'one more')
  const news = admin.getByRole('button', { name: 'New logs' })
  await news.waitFor()
  expect(await terminal.evaluate((it) => it.scrollTop)).toBe(500)
  // The wheel acts on what lies under the pointer: even over the button it has to move the
  // terminal, from 500 to 600.
  await news.hover()
  await admin.mouse.wheel(0, 100)
  await expect.poll(() => terminal.evaluate((it) => it.scrollTop)).toBe(600)
  await news.click()
  await news.waitFor({ state: 'detached' })
  expect(await toEnd()).toBe(0)

  server.faults.set({})
  const queue = admin.waitForResponse(/stdout.queue/)
  await admin.getByRole('button', { name: 'Retry' }).click()
  expect([(await queue).ok(), await admin.getByText('No queue').count()]).toEqual([true, 0])

  server.faults.set({ disconnect: 0 })
  log(server, 'while cut off')
  await terminal.getByText('while cut off').waitFor()
  // A line that came live may come again with the queue, and must still show once.
  expect(await terminal.getByText('one more').count()).toBe(1)
})

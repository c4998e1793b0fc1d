/*
 * Checks with two tabs of one visitor that idling in one reports 'away' and a key pressed in the
 * other reports 'online' again.
 */
import { expect, test } from 'vitest'
import { startShopJourney, straightToChat } from '../../testing/shop'

test('a visitor is away after five idle minutes, and back as soon as they use any tab', async () => {
  const { startChat, enter, visitors } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const status = () => visitors.findOne({})?.status
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.sees('Hello')
  await otherTab.composer.press('Shift')

  // Only this tab's five minutes pass: the page clock would move both.
  const frame = visitor.page.frames()[1]
  // A timer that already runs keeps its delay, so the mousemove is needed to start one through the
  // replaced function. It fires at once, while other delays stay as they are.
  await frame.evaluate(() => {
    const { setTimeout: later } = window
    Object.assign(window, {
      setTimeout: (work: () => void, delay: number, ...args: unknown[]) =>
        later(work, delay === 300_000 ? 0 : delay, ...args),
    })
    dispatchEvent(new Event('mousemove'))
  })
  await expect.poll(status).toBe('away')
  // A tab reports nothing while it still believes the visitor to be online, so one early press
  // could be lost. Each poll presses again.
  await expect.poll(() => otherTab.composer.press('Shift').then(status)).toBe('online')
})

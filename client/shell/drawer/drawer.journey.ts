import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { fingerOn } from '../../../testing/finger'
import { startJourney } from '../../../testing/journey'

type Point = [x: number, y: number]

/** Simulates a swipe with real touch events. */
const swipe = async (page: Page, [x, y]: Point, [toX, toY]: Point, held = async () => {}) => {
  const touch = await fingerOn(page)
  await touch('touchStart', { x, y })
  for (const step of [0.2, 0.4, 0.6, 0.8, 1]) {
    await touch('touchMove', { x: x + (toX - x) * step, y: y + (toY - y) * step })
  }
  await held()
  await touch('touchEnd')
}

test.each([
  ['en', 0, (x: number) => x],
  ['ar', 110, (x: number) => 390 - x],
])('on a phone the sidebar opens and closes with a swipe (%s)', async (language, opened, from) => {
  const { open, server } = await startJourney()
  const value = '<p>Line</p>'.repeat(100)
  server.data.settings.update('Layout_Home_Body', { $set: { value } })
  server.data.users.update({ username: 'ann' }, { $set: { language } })
  const page = await open('ann', '/home', { viewport: { width: 390, height: 780 }, hasTouch: true, isMobile: true })
  await page.locator(`[lang=${language}] .pn-page p`).first().waitFor()
  const sidebar = page.locator('.sidebar')
  const left = () => sidebar.evaluate((element) => Math.round(element.getBoundingClientRect().left))

  await swipe(page, [200, 600], [from(250), 300])
  await expect.poll(() => page.locator('.pn-page').evaluate((element) => element.scrollTop)).toBeGreaterThan(200)
  expect(await sidebar.isVisible()).toBe(false)

  await swipe(page, [from(100), 300], [from(170), 310], async () => {
    await expect.poll(async () => Math.abs((await left()) - opened)).toBe(210)
  })
  await expect.poll(left).toBe(opened)
  await sidebar.and(page.locator(':focus-within')).waitFor()

  await swipe(page, [from(350), 300], [from(290), 300])
  await expect.poll(left).toBe(opened)
  await swipe(page, [from(350), 300], [from(280), 300])
  await expect.poll(() => sidebar.isVisible()).toBe(false)

  await page.locator('.burger').tap()
  await expect.poll(left).toBe(opened)
  await page.keyboard.press('Escape')
  await expect.poll(() => sidebar.isVisible()).toBe(false)
  await page.locator('.burger').tap()
  await expect.poll(left).toBe(opened)
  await page.touchscreen.tap(from(340), 400)
  await expect.poll(() => sidebar.isVisible()).toBe(false)

  await page.locator('.burger').tap()
  await page.locator('[href="/channel/help"]').tap()
  await page.waitForURL('**/help')
  await page.locator('.burger').tap()
  await expect.poll(left).toBe(opened)
  await page.goBack()
  await expect.poll(() => sidebar.isVisible()).toBe(false)
})

test('the sidebar is a drawer up to a width of 780 px', async () => {
  const page = await (await startJourney()).open('ann', '/home', { viewport: { width: 781, height: 600 } })
  const parts = () => Promise.all(['.sidebar', '.burger'].map((part) => page.locator(part).first().isVisible()))
  await expect.poll(parts).toEqual([true, false])
  await page.setViewportSize({ width: 780, height: 600 })
  await expect.poll(parts).toEqual([false, true])
})

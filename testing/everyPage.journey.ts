/*
 * Goes through the side menu as three different users and gathers faults instead of stopping at
 * the first. Console errors and names unknown to the server arrive through listeners at any time,
 * while accessibility and width are checked once a page has loaded. Both ways lead to one list,
 * where a fault carries the path that was open when it was reported, and the list must be empty at
 * the end.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { accessibilityFaults } from './accessibility'
import { startJourney } from './journey'

/** Collects what a page logs as an error, and the calls that the server doesn't know. */
const watchForFaults = (page: Page, report: (fault: string) => void) => {
  page.on('console', (message) => message.type() === 'error' && report(`${message.text()} ${message.location().url}`))
  page.on('websocket', (socket) =>
    socket.on('framereceived', ({ payload }) => {
      // Without a match exec gives null, so the empty array leaves unknown undefined. With one, it
      // is the whole matched text.
      const [unknown] = /(Method|Subscription) '[^']+' not found/.exec(String(payload)) ?? []
      if (unknown) report(unknown)
    }),
  )
}

/** Whether the page has to be scrolled sideways. */
const isTooWide = (page: Page) =>
  page
    .locator('main :is(.pn-page, .pn-list__scroll)')
    .evaluateAll((bodies) => bodies.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth))

test.each([
  ['account', 'ann', '/account/preferences', 3],
  ['administration', 'admin', '/admin/info', 40],
  ['customer service', 'mia', '/livechat-manager/dashboard', 12],
])(
  'every page in the menu of the %s opens on a tablet without an error, fits it, and is accessible',
  async (_, username, start, atLeast) => {
    const { open, url } = await startJourney()
    const viewport = { width: 820, height: 1180 }
    // The listeners are attached between this first address and the start page, because they don't
    // hear of sockets and messages from before.
    const page = await open(username, '/avatar/nobody', { viewport, reducedMotion: 'reduce' })
    const faults: string[] = []
    const report = (fault: string) => faults.push(`${new URL(page.url()).pathname}: ${fault}`)
    watchForFaults(page, report)
    await page.goto(url + start)

    const links = page.locator('a.side-menu__item')
    const heading = page.locator('main h1').first()
    const loading = page.locator('main :is(.loading-animation, [aria-busy=true]):visible')
    // links.all() takes the links that are there at that moment, so the menu has to be filled
    // first.
    await expect.poll(() => links.count()).toBeGreaterThanOrEqual(atLeast)
    for (const link of await links.all()) {
      const titleBefore = await heading.textContent()
      const isOpen = await link.getAttribute('aria-current')
      await link.press('Enter')
      // The link of the page that is already open changes no heading, and waiting for a change
      // would time out.
      if (!isOpen) await expect.poll(() => heading.textContent()).not.toBe(titleBefore)
      await loading.first().waitFor({ state: 'detached' })
      for (const fault of await accessibilityFaults(page, 'main')) report(fault)
      if (await isTooWide(page)) report('wider than the screen')
    }
    expect(faults).toEqual([])
  },
  120_000,
)

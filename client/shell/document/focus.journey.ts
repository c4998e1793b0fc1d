/*
 * Follows the keyboard focus through a real page while panels, pages and menus replace one
 * another, first at phone width and then in a wide window. It is one session: each step starts
 * from the view and the focus that the step before has left, so steps can't be reordered.
 */
import type { Locator } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'
import { openPanel } from '../../../testing/tabButtons'

/**
 * Polls, because the focus may move some time after the key press. The part itself counts as well
 * as what is inside it, since `contains` is true for the element itself.
 */
const expectFocusIn = (part: Locator) =>
  expect.poll(() => part.evaluate((element) => element.contains(document.activeElement))).toBe(true)

test('on a phone the focus is never lost, and never behind a panel', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/channel/general', { viewport: { width: 390, height: 780 } })
  await ann.locator('.message').first().waitFor()

  const panel = await openPanel(ann, 'channel-settings')
  await expectFocusIn(panel)
  const close = panel.getByRole('button', { name: 'Close' })
  // One step backwards from the panel's button would be the way into the room behind it.
  await close.press('Shift+Tab')
  expect(await ann.locator('.room:focus-within').count()).toBe(0)
  await close.press('Enter')
  await expectFocusIn(ann.locator('.shown .pn-room-actions'))

  // The page replaces the room, with the button that the drawer would give the focus back to.
  await ann.locator('.burger').press('Enter')
  await ann.getByRole('button', { name: 'Directory' }).press('Enter')
  await ann.getByRole('heading', { name: 'Directory' }).waitFor()
  await expectFocusIn(ann.locator('main'))

  await ann.setViewportSize({ width: 1280, height: 780 })
  await ann.getByRole('button', { name: 'Ann Adams,' }).press('Enter')
  await ann.getByRole('menuitem', { name: 'My Account' }).press('Enter')
  await ann.locator('.side-menu').waitFor()
  await expectFocusIn(ann.locator('.sidebar'))
})

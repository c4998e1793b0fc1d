/*
 * Draws the RoomsActionTab slot in a real browser with a tab bar of its own and follows the button
 * titles as buttons are added. The titles are joined into one string, so a single comparison
 * checks both choice and order. After that it clicks through the three kinds of button: one with
 * an action, one that opens a panel, and one of the embedding page.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { signInAs } from '../../../testing/given'
import { session } from '../../platform/reactivity'
import { Include } from '../../platform/templates'
import { ParlonetTabBar, TabBar } from '../../shell/TabBar'
import '../../shell/overlays/PopoverMenu'
import './RoomsActionTab'

afterEach(() => vi.restoreAllMocks())

test("the header shows the embedding page's buttons, then its group's first four, then More", async () => {
  await page.viewport(1000, 600)
  signInAs('ann')
  const tabBar = new ParlonetTabBar()
  tabBar.showGroup('kitchen')
  // Buttons registered for 'group' must now turn up in 'kitchen' as well, while x, registered for
  // 'channel', must not.
  TabBar.inheritGroup('kitchen', 'group')
  session.set('toolbarButtons', { buttons: { outer: { icon: 'phone', i18nTitle: 'Close' } } })
  const place = draw(() => <Include name="RoomsActionTab" data={{ tabBar }} />)
  const shown = () => [...place.querySelectorAll('button')].map(({ title }) => title).join()

  TabBar.addButton({ id: 'x', title: 'x', groups: ['channel'], order: 0 })
  // Added in reverse with falling order values: d gets 0 and a gets -3, so a comes first although
  // it was added last.
  for (const [order, id] of ['d', 'c', 'b', 'a'].entries()) {
    TabBar.addButton({ id, title: id, icon: 'user', groups: ['group'], order: -order, template: 'membersList' })
  }
  await expect.poll(shown).toBe('Close,a,b,c,d')
  const action = vi.fn()
  TabBar.addButton({ id: 'e', title: 'e', groups: ['group'], action })
  await expect.poll(shown).toBe('Close,a,b,c,d,More')

  await page.getByTitle('More').click()
  await page.getByRole('menuitem', { name: 'e' }).click()
  // An action button runs its action and leaves the tab bar closed.
  expect([action.mock.calls.length, tabBar.getState()]).toEqual([1, ''])
  await page.getByTitle('a', { exact: true }).click()
  expect(tabBar.getId()).toBe('a')
  await page.getByTitle('a', { exact: true }).click()
  expect(tabBar.getState()).toBe('')

  const heard = vi.fn()
  addEventListener('click-toolbar-button', heard, { once: true })
  await page.getByTitle('Close').click()
  expect(heard.mock.calls[0][0].detail).toEqual({ id: 'outer' })
})

/*
 * Opens panels of the shown room and menus of its messages the way a user does. A panel's button
 * may stand in the header or under More, so the path is chosen by what is visible.
 */
import type { Locator, Page } from 'playwright'

/** Opens a panel of the shown room, from its header or the header's menu, and returns the panel. */
export const openPanel = async (page: Page, name: string) => {
  const header = page.locator('.room-container.shown .pn-header')
  // isVisible below answers at once without waiting, so the header has to be drawn before.
  await header.getByRole('button', { name: 'More' }).waitFor()
  const button = header.getByRole('button', { name, exact: true })
  if (await button.isVisible()) await button.click()
  else {
    await header.getByRole('button', { name: 'More' }).click()
    await page.getByRole('menuitem', { name, exact: true }).click()
  }
  return page.locator('.room-container.shown .contextual-bar')
}

export const openMessageMenu = async (message: Locator) => {
  await message.hover()
  await message.getByRole('button', { name: 'More' }).click()
  return message.page().getByRole('menu')
}

export const chooseMessageAction = async (message: Locator, name: string) =>
  (await openMessageMenu(message)).getByRole('menuitem', { name, exact: true }).click()

/*
 * Opens a message's menu, after hovering over the message, and chooses from it by the exact name.
 */
import type { Locator } from 'playwright'

export const openMessageMenu = async (message: Locator) => {
  await message.hover()
  await message.getByRole('button', { name: 'More' }).click()
  return message.page().getByRole('menu')
}

export const chooseMessageAction = async (message: Locator, name: string) =>
  (await openMessageMenu(message)).getByRole('menuitem', { name, exact: true }).click()

import type { Page } from 'playwright'

/** Chooses from the menu of a room's row in the sidebar. */
export const chooseRoomAction = async (page: Page, room: string, name: string) => {
  const row = page.locator('.sidebar-item', { has: page.locator(`.sidebar-item__ellipsis:text-is("${room}")`) })
  await row.hover()
  await row.getByRole('button', { name: 'Options' }).click()
  await page.getByRole('menuitem', { name, exact: true }).click()
}

import type { Page } from 'playwright'

/** Opens a room's side panel by its title, whether its button stands in the header or under More. */
export const openPanel = async (page: Page, name: string) => {
  const actions = page.locator('.room-container.shown .pn-room-actions')
  await actions.getByRole('button').first().waitFor()
  const own = actions.getByRole('button', { name, exact: true })
  if (await own.isVisible()) await own.click()
  else {
    await actions.getByRole('button', { name: 'More' }).click()
    await page.getByRole('menuitem', { name }).click()
  }
  return page.getByRole('complementary', { name })
}

import type { Page } from 'playwright'

/** Presses one of the shown room's buttons, whether it is in the header or under More. */
export const pressTabButton = async (page: Page, id: string) => {
  const header = page.locator('.shown .pn-room-actions')
  const button = header.locator(`[data-id="${id}"]`)
  await button.or(header.locator('.js-more')).first().waitFor()
  if (await button.isVisible()) return button.click()
  await header.locator('.js-more').click()
  await page.locator(`[role=menuitem][data-id="${id.toLowerCase()}"]`).click()
}

/** Presses the button of a panel, and returns the panel. */
export const openPanel = async (page: Page, id: string) => {
  await pressTabButton(page, id)
  return page.locator('.shown .contextual-bar')
}

import type { Page } from 'playwright'

/** Other open rooms stay in the page, hidden. */
const shown = '.room-container.shown'

export const box = (page: Page) => page.locator(`${shown} .js-input-message`)

/** The element that scrolls. */
export const listOf = (page: Page) => page.locator(`${shown} .messages-box > .wrapper`)

export const messagesOf = (page: Page) => page.locator(`${shown} .message`)

export const said = (page: Page, text = '') => messagesOf(page).filter({ hasText: text })

/** Sends a message without waiting for the server. */
export const write = async (page: Page, text: string) => {
  await box(page).fill(text)
  await box(page).press('Enter')
}

/** Waits for the mark of a message that was jumped to. It lasts half a second, which a locator may miss. */
export const highlighted = (page: Page, message: string, text = '') =>
  page.waitForFunction(
    ([selector, text]) => [...document.querySelectorAll(selector)].some((row) => row.textContent!.includes(text)),
    [`${message}.highlight`, text],
  )

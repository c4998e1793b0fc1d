/*
 * Answers questions in a real browser, by button and by key, and checks both the promise and the
 * dialog underneath.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { confirm } from './confirm'
import { modal } from './modal'

test.each([
  ['Yes', true, () => page.getByRole('button', { name: 'Yes' }).click()],
  ['Cancel', false, () => page.getByRole('button', { name: 'Cancel' }).click()],
  ['Escape', false, () => userEvent.keyboard('{Escape}')],
])('%s resolves to %s, and the dialog that asked is back', async (_way, expected, answer) => {
  modal.open({ title: 'Editor' })
  // Without `dontAskAgain` the question is pushed, so the editor stays below it.
  const confirmed = confirm({ text: 'Delete it?' })
  await answer()
  expect(await confirmed).toBe(expected)
  await expect.element(page.getByText('Editor')).toBeVisible()
  modal.closeAll()
})

test('a question about an endless name is short enough to be laid out at once', () => {
  // 100,000 characters go in, and fewer than 10,000 may reach the whole dialog.
  modal.open({ text: 'W'.repeat(100_000) })
  expect(page.getByRole('dialog').element().textContent.length).toBeLessThan(10_000)
  modal.closeAll()
})

/*
 * Follows one reaction through the browser pages of two users and a test server: picked, typed,
 * read in the tooltip, taken back and refused. The steps build on each other, as each count
 * depends on the one before. The end covers marking as unread, and what a mere preview of a
 * channel offers.
 */
import { expect, test } from 'vitest'
import { notAllowed } from '../../../server/core/errors'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('two people react, read who did, take it back, and are refused', async () => {
  const { open, server } = await startJourney()
  const [ann, ben] = await Promise.all([open('ann', '/channel/lunch'), open('ben', '/channel/lunch')])
  const chip = (code: string, page = ann) => page.locator(`.reactions [data-emoji="${code}"] button`)
  const count = (code: string, page = ann) => chip(code, page).locator('.reaction-count').textContent()

  await ben.locator('.message').hover()
  await ben.getByRole('button', { name: 'Reactions' }).click()
  await ben.getByRole('combobox', { name: 'Search' }).fill('smile')
  await ben.locator('.emoji-picker-item[data-emoji="smile"]').click()
  // `chip` looks at Ann's page unless told otherwise, so this waits until Ben's reaction has
  // reached her.
  await chip(':smile:').filter({ hasText: '😄' }).waitFor()

  // Typed like this, the text is taken as a reaction: Ben's count goes from 1 to 2.
  await ann.locator('.js-input-message').fill('+:smile: ')
  await ann.keyboard.press('Enter')
  await expect.poll(() => count(':smile:', ben)).toBe('2')
  await chip(':smile:').hover()
  expect(await ann.getByRole('tooltip').textContent()).toBe('You and @ben reacted with :smile:')
  expect(await accessibilityFaults(ann, '.reactions')).toEqual([])

  await chip(':smile:').click()
  await expect.poll(() => count(':smile:', ben)).toBe('1')

  // Waiting starts before the click, and the server holds its refusal until Ann's page has shown
  // 2. That proves that the page changes before the answer comes, and then goes back to 1.
  const counted = chip(':smile:').filter({ hasText: '2' }).waitFor()
  server.replaceMethod('setReaction', async () => {
    await counted
    throw notAllowed()
  })
  await chip(':smile:').click()
  await counted
  await chip(':smile:').and(ann.locator('[aria-pressed=false]')).waitFor()
  expect(await count(':smile:')).toBe('1')

  // When two overlapping calls are refused, both reactions are rolled back.
  server.faults.set({ method: 'setReaction', error: 'error-not-allowed', delay: 1500 })
  // Both reactions start with Ben alone, and Ann's clicks raise them to 2. The delay makes the two
  // calls overlap before each is refused.
  const reactions = { ':smile:': { usernames: ['ben'] }, ':tada:': { usernames: ['ben'] } }
  server.data.messages.update('id-lunch-1', { $set: { reactions } })
  await chip(':tada:').click()
  await chip(':smile:').click()
  await expect.poll(() => ann.locator('.reaction-count').allTextContents(), { timeout: 10_000 }).toEqual(['1', '1'])

  await ann.getByRole('button', { name: 'More' }).last().click()
  await ann.getByRole('menuitem', { name: 'Mark Unread' }).click()
  await ann.getByRole('list', { name: 'Unread' }).getByRole('link', { name: 'lunch' }).waitFor()
  await ann.waitForURL('**/home')

  // Who only previews a channel can neither follow a message nor mark it as unread.
  await ann.goto(`${server.url}/channel/random`)
  const previewed = ann.locator('.message', { hasText: 'umbrella' })
  await previewed.hover()
  // The actions must be on the page before the menu is counted; otherwise 0 could just mean that
  // they were not drawn yet.
  await previewed.locator('.message-actions').waitFor({ state: 'attached' })
  expect(await previewed.locator('.message-actions__menu').count()).toBe(0)
})

/*
 * Opens the real picker on a button and uses it as a user would, by typing, clicking and pressing
 * keys, then checks what reaches `pick`, the list of recent emoji and the local storage. The tests
 * share one page and the module state of the picker, so the tone and the recent emoji of one test
 * still apply in the next ones.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { emoji } from '../../foundation/chat/emoji'
import '../../shell/look/look.css'
import '../../shell/overlays/PopoverMenu'
import { popover } from '../../shell/overlays/popover'
import { emojiCustom, updateEmojiCustom } from './customEmoji'
import { EmojiPicker } from './EmojiPicker'

const button = document.body.appendChild(document.createElement('button'))
const pick = vi.fn()
const recent = () => emoji.packages.base.emojisByCategory.recent
const open = () => EmojiPicker.open(button, pick)
/**
 * The button of the section that is scrolled to is the pressed one.
 */
const section = () => page.getByRole('button', { pressed: true })

beforeEach(async () => {
  pick.mockClear()
  // A fixed size keeps columns and scroll positions the same in each run.
  await page.viewport(1000, 600)
})

test('an emoji is found by part of its name and picked with the arrow keys in the chosen tone', async () => {
  await open()
  await expect.element(section()).toHaveAccessibleName('Smileys & People')
  // Neither the colon nor the capitals may matter.
  await page.getByRole('combobox').fill(':WAV')
  await page.getByRole('button', { name: '✋' }).click()
  await page.getByRole('button', { name: '✋🏽' }).click()
  const names = () =>
    page
      .getByRole('option')
      .elements()
      .map((cell) => (cell as HTMLElement).dataset.emoji)
  // Only names that exist in tones get the suffix, so the dash keeps its plain name.
  await expect.poll(names).toEqual(['wave_tone3', 'wavy_dash'])
  // Choosing a tone has moved the focus to the tone button, and the keys below need the search
  // field.
  await page.getByRole('combobox').click()
  await expect.element(page.getByRole('option', { selected: true })).toHaveAttribute('data-emoji', 'wave_tone3')
  // An input method's own, which ends what was being written.
  const enter = new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true })
  page.getByRole('combobox').element().dispatchEvent(enter)
  expect(pick).not.toHaveBeenCalled()
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}{Enter}')
  expect(pick.mock.calls).toEqual([['wave_tone3']])
  expect(document.querySelector('.emoji-picker')).toBeNull()
  expect(localStorage.getItem('emoji.tone')).toBe('3')
})

test('it may be closed while it scrolls', async () => {
  const failed = vi.fn()
  addEventListener('error', failed)
  await open()
  // The scroll event is sent later, when the picker is already gone.
  document.querySelector('.emojis')!.scrollTop += 500
  popover.close()
  await new Promise((resolve) => setTimeout(resolve, 100))
  removeEventListener('error', failed)
  expect(failed).not.toHaveBeenCalled()
})

test('a picked emoji is listed first the next time, without duplicates', async () => {
  for (const name of ['tada', 'wave_tone3', 'tada']) {
    await open()
    // Searching 'wave' leads to `wave_tone3`, because tone 3 is still chosen.
    await page.getByRole('combobox').fill(name.split('_')[0])
    await userEvent.keyboard('{Enter}')
  }
  expect(recent()).toEqual(['tada', 'wave_tone3'])
  expect(localStorage.getItem('emoji.recent')).toBe('tada,wave_tone3')
  await open()
  await expect.element(section()).toHaveAccessibleName('Frequently Used')
  await page.getByRole('button', { name: 'Food & Drink' }).click()
  await expect.element(section()).toHaveAccessibleName('Food & Drink')
  // The first arrow key selects the first emoji of the section just opened.
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByRole('option', { selected: true })).toHaveAttribute('data-emoji', 'grapes')
  await page.getByRole('option').first().click()
  expect(pick.mock.lastCall).toEqual(['tada'])
})

test('a custom emoji is one stop for the arrow keys', async () => {
  emoji.packages.emojiCustom = emojiCustom
  for (const name of ['logo_red', 'logo_blue']) updateEmojiCustom({ name, extension: 'gif' })
  await open()
  await page.getByRole('combobox').fill('logo_')
  // One step must lead from `logo_red` to `logo_blue`, not to the picture inside the first cell.
  await userEvent.keyboard('{ArrowRight}{Enter}')
  expect(pick.mock.lastCall).toEqual(['logo_blue'])
})

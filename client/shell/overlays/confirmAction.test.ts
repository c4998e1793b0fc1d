/*
 * Checks whether a success is told in a dialog or as a toast, depending on what the user did while
 * the action ran. The toast is mocked, so its arguments can be compared.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { confirmAction, showSuccess } from './confirmAction'
import { modal } from './modal'
import { toast } from './toasts'

const input = document.body.appendChild(document.createElement('input'))

beforeEach(() => modal.closeAll())

test.each([
  ['a dialog, to whoever waits for it', () => {}, 'Removed'],
  ['a toast, to whoever is in another dialog', () => modal.open({ title: 'Editor' }), 'Editor'],
  [
    'a toast, to whoever has closed the question',
    () => {
      modal.closeAll()
      input.focus()
    },
    undefined,
  ],
])('a late success is %s', async (_, goOn, dialog) => {
  const tell = vi.spyOn(toast, 'success').mockReturnValue(undefined)
  onTestFinished(() => tell.mockRestore())
  let answer = () => {}
  // Hands its resolver to `answer`, so each case can change the page between the confirmation and
  // the end of the action.
  const run = () => new Promise<void>((resolve) => (answer = resolve))
  confirmAction({ question: { title: 'Remove it?' }, run, success: { title: 'Removed', text: 'a < b' } })
  await page.getByRole('button', { name: 'Yes' }).click()
  goOn()
  answer()
  if (dialog) await expect.element(page.getByRole('heading', { name: dialog })).toBeVisible()
  // The toast takes the body first and the heading second, both escaped: "a < b" arrives as "a
  // &lt; b".
  await expect.poll(() => tell.mock.calls).toEqual(dialog === 'Removed' ? [] : [['a &lt; b', 'Removed']])
  expect(modal.isOpen()).toBe(dialog !== undefined)
})

test('a success that nobody waits for takes no keys from whoever is writing', async () => {
  const tell = vi.spyOn(toast, 'success').mockReturnValue(undefined)
  onTestFinished(() => tell.mockRestore())
  input.focus()
  await userEvent.keyboard('Half a sen')
  // No question is passed, so `isWriting` alone decides that this becomes a toast.
  showSuccess({ title: 'Closed' })
  expect([tell.mock.calls.length, modal.isOpen()]).toEqual([1, false])
})

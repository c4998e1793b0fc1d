/*
 * Opens two dialogs in turn on the one shared signal, keeping hold of the first to close it again
 * after it was replaced.
 */
import { expect, test } from 'vitest'
import { ModalManager, modal } from './dialogs'

test('a second dialog settles the first as declined, whose late closing leaves the second alone', async () => {
  const first = ModalManager.confirm(() => 'First')
  const replaced = modal()!
  const second = ModalManager.confirm(() => 'Second')
  expect(await first).toBe(false)
  replaced.close(true)
  expect(modal()?.text()).toBe('Second')
  modal()?.close(true)
  expect([await second, modal()]).toEqual([true, undefined])
})

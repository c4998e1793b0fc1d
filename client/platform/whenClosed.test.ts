/*
 * Checks when `untilBackFrom` resolves for a window that reads as closed from the start.
 */
import { expect, test, vi } from 'vitest'
import { untilBackFrom } from './whenClosed'

const closed = { closed: true } as Window

test('a user who has left the page for a sign-in window is back with the focus', async () => {
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const back = vi.fn()
  const waiting = untilBackFrom(closed).then(back)
  // Must follow the call above, which reads the focus at once; the poll every 100 ms then finds it
  // gone.
  hasFocus.mockReturnValue(false)
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(back).not.toHaveBeenCalled()
  dispatchEvent(new Event('focus'))
  await waiting
})

test('a frame whose outer page has asked for the sign-in, and keeps the focus, waits for none', async () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  await untilBackFrom(closed)
})

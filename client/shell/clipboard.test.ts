/*
 * Checks that `copyText` hands its text to the phone app's clipboard.
 */
import { expect, test, vi } from 'vitest'

test('in the phone app its own clipboard takes the text', async () => {
  const copy = vi.fn()
  // Set before the dynamic import, so that the modules it loads already find the app.
  window.parlonetShell = { server: 'https://chat.example/', clipboard: { copy } }
  const { copyText } = await import('./clipboard')
  await copyText('hello')
  expect(copy).toHaveBeenCalledWith('hello')
})

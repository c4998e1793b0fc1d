/*
 * Plays the desktop shell's part within the window, to check that `getSourceId` settles by an
 * answer from its own origin.
 */
import { expect, test } from 'vitest'
import { getSourceId } from './screenCapture'

test.each([
  [{ sourceId: 'window:7' }, 'window:7'],
  ['PermissionDeniedError', 'PermissionDeniedError'],
])('the desktop shell answers %j, and other origins are not heard', async (data, outcome) => {
  const answer = () => {
    // Comes first, because a promise settles once: heeding it would yield 'screen:0' and fail both
    // cases.
    dispatchEvent(new MessageEvent('message', { origin: 'https://other.example', data: { sourceId: 'screen:0' } }))
    dispatchEvent(new MessageEvent('message', { origin: location.origin, data }))
  }
  addEventListener('get-sourceId', answer, { once: true })
  expect(await getSourceId(new AbortController().signal).catch((error) => error.message)).toBe(outcome)
})

/*
 * Checks how `handleError` turns errors of server methods and REST requests into a message for the
 * user. The stubbed `fetch` supplies the texts, and a spy on `toast.error` catches the message and
 * its title.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { RequestError } from '../foundation/network/rest'
import { RealtimeError } from '../platform/realtime'
import { handleError } from './errors'
import { toast } from './overlays/toasts'

vi.stubGlobal('fetch', async () =>
  Response.json({
    'error-invalid-name': '<strong>__name__</strong> is no name for a __kind__',
    Room: 'room',
    Careful: 'Careful!',
  }),
)

afterEach(() => vi.restoreAllMocks())

const refused = (responseJSON: unknown) =>
  new RequestError('Bad Request', { status: 400, responseText: '', responseJSON })

// In the first row `kind` is a key and becomes `room`, while the name has no text and is only
// escaped. The markup of the text itself stays, and `errorTitle` becomes the toast's second
// argument.
test.each([
  [
    'names stay names, keys are translated, and neither is markup',
    new RealtimeError('error-invalid-name', 'Never shown', { name: 'my_<b>room', kind: 'Room', errorTitle: 'Careful' }),
    ['<strong>my_&lt;b&gt;room</strong> is no name for a room', 'Careful!'],
  ],
  ['a code without details', new RealtimeError('error-too-late', 'Never shown'), ['Too late', undefined]],
  ['a code without a text is no markup', new RealtimeError('<b>Oh</b>'), ['&lt;b&gt;Oh&lt;/b&gt;', undefined]],
  [
    'a refused request',
    refused({ errorType: 'error-invalid-name', details: { name: 'a', kind: 'b' } }),
    ['<strong>a</strong> is no name for a b', undefined],
  ],
  ['a request refused without a reason', refused(undefined), ['Bad Request', undefined]],
  ['a number alone', new RequestError('', { status: 502, responseText: '' }), ['Bad Gateway', undefined]],
])('%s', async (_name, error, shown) => {
  const show = vi.spyOn(toast, 'error').mockReturnValue(undefined)
  handleError(error)
  // Codes with details or without a known text are shown only after all texts have been requested,
  // so the toast may come later.
  await vi.waitFor(() => expect(show).toHaveBeenCalledWith(...shown))
})

// Here the finished text is escaped as a whole, including its own `<strong>`. Nothing is loaded on
// this path, so it counts on the texts that the cases above have loaded.
test('the returned text is safe to use in markup', () => {
  const error = new RealtimeError('error-invalid-name', '', { name: 'a', kind: 'Room' })
  expect(handleError(error, false)).toBe('&lt;strong&gt;a&lt;/strong&gt; is no name for a room')
})

test('an error caused by logging out is not shown', () => {
  const show = vi.spyOn(toast, 'error')
  handleError(new RealtimeError('login-ended'))
  expect(show).not.toHaveBeenCalled()
})

/*
 * Checks without a server how a loaded page is merged into the held messages, and that older ones
 * load in spite of another task.
 */
import { expect, test, vi } from 'vitest'
import { setState, state } from '../state/store'
import { loadMoreRoomMessages, mergeHistory } from './history'

/** One message for each letter, in the order of the alphabet. A capital is a message that the widget has made itself. */
const messages = (letters: string) =>
  [...letters].map((_id) => ({ _id, ts: _id.toLowerCase(), rid: _id === _id.toLowerCase() ? 'room' : undefined }))

// In the third case 'd' is not held, so 'a', which is older, goes, while 'B' stays because it is
// in no room. In the last, 'X' has no room either, so nothing is put before it.
test.each([
  ['keeps older messages that the page joins', 'abc', 'cde', 'abcde'],
  ['keeps what came live while the page was on its way', 'f', 'cde', 'cdef'],
  ['drops older messages rather than hide a gap', 'aB', 'def', 'Bdef'],
  ["follows a greeting also if the visitor's clock is ahead", 'X', 'abc', 'Xabc'],
])('the history %s', (_, held, page, merged) => {
  expect(mergeHistory(messages(held), messages(page))).toEqual(messages(merged))
})

test('older messages come also while a file is being downloaded', async () => {
  const older = { _id: 'older', ts: '2026-01-01T00:00:00.000Z' }
  // A response body can be read once, so this serves a single request.
  vi.spyOn(window, 'fetch').mockResolvedValue(Response.json({ messages: [older] }))
  setState({ room: { _id: 'room' }, loading: true })
  await loadMoreRoomMessages()
  expect(state.messages).toMatchObject([older])
})

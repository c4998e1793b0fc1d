import { expect, test } from 'vitest'
import { mergeHistory } from './history'

/** One message for each letter, in the order of the alphabet. A capital is a message that the widget has made itself. */
const messages = (letters: string) =>
  [...letters].map((_id) => ({ _id, ts: _id.toLowerCase(), rid: _id === _id.toLowerCase() ? 'room' : undefined }))

test.each([
  ['keeps older messages that the page joins', 'abc', 'cde', 'abcde'],
  ['keeps what came live while the page was on its way', 'f', 'cde', 'cdef'],
  ['drops older messages rather than hide a gap', 'aB', 'def', 'Bdef'],
])('the history %s', (_, held, page, merged) => {
  expect(mergeHistory(messages(held), messages(page))).toEqual(messages(merged))
})

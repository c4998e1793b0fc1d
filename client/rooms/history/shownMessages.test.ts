/*
 * Checks that a room's list puts unsent messages last, and that index lookup agrees with that
 * order.
 */
import { expect, test } from 'vitest'
import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { indexOf } from './byTime'
import { fetchShownMessages } from './shownMessages'

test('what waits for the server stands in its order below all that the server has, also what came later', () => {
  const message = (_id: string, time: number, temp?: boolean) =>
    ({ _id, rid: 'general', msg: _id, ts: new Date(time), u: { _id: 'ann' }, ...(temp && { temp }) }) as MessageRecord
  ChatMessage.replaceAll([message('waits', 1, true), message('waits too', 2, true), message('sent', 3)])
  // No history page has been loaded here, so the range runs from 0 to infinity and `within` drops
  // none of the three.
  const shown = fetchShownMessages('general')
  expect(shown.map(({ _id }) => _id)).toEqual(['sent', 'waits', 'waits too'])
  expect(shown.map((one) => indexOf(shown, one))).toEqual([0, 1, 2])
})

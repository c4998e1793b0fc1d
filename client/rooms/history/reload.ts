import { checkMessage, passing } from '../../foundation/data/checks'
import type { MessageRecord } from '../../foundation/data/records'
import { realtime } from '../../platform/realtime'

const largestPage = 500

/**
 * Loads again all that a room holds from one time to another, both in ms and included. Only an empty page
 * marks the room's start, since a server may send fewer messages than were asked for.
 */
export const reload = async (rid: string, from: number, to: number, expected: number) => {
  const limit = Math.min(largestPage, expected + 10)
  const found = new Map<string, MessageRecord>()
  for (let end = to; end >= from; ) {
    // Messages can share a timestamp, so pages overlap by one message.
    const page = await realtime.call('loadHistory', rid, new Date(end + 1), limit)
    const messages = passing(checkMessage, page.messages ?? [])
    if (messages.length === 0) break
    for (const message of messages) if (message.ts.getTime() >= from) found.set(message._id, message)
    const oldest = Math.min(...messages.map(({ ts }) => ts.getTime()))
    end = oldest < end ? oldest : end - 1
  }
  return [...found.values()]
}

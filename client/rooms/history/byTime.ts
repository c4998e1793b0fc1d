import type { MessageRecord } from '../../foundation/data/records'

/**
 * How to sort messages. What is still to be sent comes last, whenever it was written: the server will store it after all
 * that it has by now.
 */
export const byTime = { temp: 1, ts: 1 } as const

/** In ms, and for what is still to be sent later than any date. */
const timeOf = ({ ts, temp }: MessageRecord) => ts.getTime() + (temp ? 1e15 : 0)

/** How many of the messages, which are sorted by time, are older than `time`. */
export const countBefore = (messages: MessageRecord[], time: number) => {
  let low = 0
  let high = messages.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (timeOf(messages[middle]) < time) low = middle + 1
    else high = middle
  }
  return low
}

/** The index of a message among those sorted by time; if it is missing, of the first one that is not older. */
export const indexOf = (messages: MessageRecord[], wanted: MessageRecord) => {
  const first = countBefore(messages, timeOf(wanted))
  const tied = messages.slice(first, countBefore(messages, timeOf(wanted) + 1))
  const index = tied.findIndex(({ _id }) => _id === wanted._id)
  return first + Math.max(0, index)
}

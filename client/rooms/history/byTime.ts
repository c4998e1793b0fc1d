import type { MessageRecord } from '../../foundation/data/records'

/** How many of the messages, which are sorted by time, are older than `time`. */
export const countBefore = (messages: MessageRecord[], time: number) => {
  let low = 0
  let high = messages.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (messages[middle].ts.getTime() < time) low = middle + 1
    else high = middle
  }
  return low
}

/** The index of a message among those sorted by time; if it is missing, of the first one that is not older. */
export const indexOf = (messages: MessageRecord[], { _id, ts }: MessageRecord) => {
  const first = countBefore(messages, ts.getTime())
  const tied = messages.slice(first, countBefore(messages, ts.getTime() + 1))
  const index = tied.findIndex((message) => message._id === _id)
  return first + Math.max(0, index)
}

/*
 * Holds the rules of a poll apart from its templates: which duration may be sent, when the poll
 * ends, who has voted and how the votes are shared out. The functions work from their arguments
 * alone and store nothing.
 */
import type { MessageRecord } from '../../foundation/data/records'
import type { Choice } from './names'

export const MAX_CHOICES = 5
export const MAX_HOURS = 23
export const MAX_MINUTES = 60

const clamp = (value: number, max: number) => Math.min(Math.max(Math.trunc(value), 0), max)

/** What was typed, within its bounds and at least a minute. */
export const toDuration = (typedHours = 0, typedMinutes = 0) => {
  const hours = clamp(typedHours, MAX_HOURS)
  // Zero minutes become 1 only if the hours are zero too: 0 and 0 give one minute, while 2 and 0
  // stay two hours.
  return { hours, minutes: clamp(typedMinutes, MAX_MINUTES) || (hours ? 0 : 1) }
}

/** In ms. A poll without a duration has always been over. */
export const endOf = ({ ts, poll }: Pick<MessageRecord, 'ts' | 'poll'>) =>
  poll?.duration ? ts.getTime() + (poll.duration.hours * 60 + poll.duration.minutes) * 60_000 : 0

export const hasVoted = (choices: Choice[], username = '') =>
  choices.some(({ usernames }) => usernames?.includes(username))

export const tally = (choices: Choice[]) => {
  const counts = choices.map(({ usernames }) => usernames?.length ?? 0)
  const total = counts.reduce((sum, votes) => sum + votes, 0)
  const highest = Math.max(...counts)
  // Without votes the percentage stays 0 instead of NaN, and each choice leads, since 0 is then
  // the highest count.
  const results = counts.map((votes) => ({
    votes,
    percent: total && Math.round((votes * 100) / total),
    leads: votes === highest,
  }))
  return { total, results }
}

/*
 * Checks the arithmetic behind a poll without drawing a page: the bounds on a typed duration, the
 * rounded shares with their leaders, and the wording of a stretch of time.
 */
import { expect, test } from 'vitest'
import { timeBetween } from '../../foundation/language/timeBetween'
import { tally, toDuration } from './poll'

test.each([
  [0, 0, 0, 1],
  [undefined, undefined, 0, 1],
  [30, 75, 23, 60],
  [-2, 5.5, 0, 5],
  [2, undefined, 2, 0],
])('%s hours and %s minutes are sent as %i and %i', (typedHours, typedMinutes, hours, minutes) => {
  expect(toDuration(typedHours, typedMinutes)).toEqual({ hours, minutes })
})

// A star marks a leader, and a tie gives several. One vote of eight is 12.5%, shown as 13, and
// seven are 87.5%, shown as 88, so shares needn't add up to 100.
test.each([
  [[0, 0], '0* 0*'],
  [[1, 1, 1], '33* 33* 33*'],
  [[1, 7, 0], '13 88* 0'],
])('the votes %j have the shares %s', (counts, shares) => {
  const choices = counts.map((votes) => ({ id: '', value: '', usernames: votes ? Array(votes).fill('x') : undefined }))
  const shown = tally(choices).results.map(({ percent, leads }) => `${percent}${leads ? '*' : ''}`)
  expect(shown.join(' ')).toBe(shares)
})

test.each([
  [55, 'a few seconds'],
  [60, 'a minute'],
  [55 * 60, '55 minutes'],
  [60 * 60, 'an hour'],
])('%i seconds read as %s', (seconds, words) => {
  expect(timeBetween(0, seconds * 1000)).toBe(words)
})

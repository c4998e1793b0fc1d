/*
 * Checks `matching` on usernames and names: exact hits come before prefixes, prefixes before other
 * substrings.
 */
import { expect, test } from 'vitest'
import { matching } from './matches'

const people = [
  { username: 'ruben', name: 'Ruben Lee' },
  { username: 'benno', name: 'B. Hill' },
  { username: 'ben', name: 'Ben Brook' },
  { username: 'cy', name: 'Cy (be.' },
  { username: 'bot', name: undefined },
]

// The empty word is a prefix of each username, so all rank 1 and keep their order.
test.each([
  ['ben', ['ben', 'benno', 'ruben']],
  ['Brook', ['ben']],
  ['be.', ['cy']],
  ['', ['ruben', 'benno', 'ben', 'cy', 'bot']],
])('"%s" finds %j', (word, names) => {
  expect(matching(word, people, ({ username, name }) => [username, name]).map(({ username }) => username)).toEqual(
    names,
  )
})

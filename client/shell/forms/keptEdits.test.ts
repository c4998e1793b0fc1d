/*
 * Checks who gets back a text that an open form hands over only after its login has ended,
 * depending on how it ended and who logs in next.
 */
import { expect, test } from 'vitest'
import { accounts } from '../../platform/accounts'
import { keptEdits } from './keptEdits'

const hearOfRefusal = () => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann' }))
  dispatchEvent(new StorageEvent('storage'))
}

test.each([
  ['waits for the same user, if the server has ended the login', accounts.refuse, 'ann', 'Soup'],
  ['waits too, if the server has told another tab', hearOfRefusal, 'ann', 'Soup'],
  ['is gone for another user', accounts.refuse, 'ben', undefined],
  ['is gone after a logout', accounts.logout, 'ann', undefined],
])('what was written into an open form %s', (_, end, next, found) => {
  const logIn = (userId: string) => {
    localStorage.setItem('pn-login', JSON.stringify({ userId, token: userId }))
    accounts.start()
  }
  logIn('ann')
  // Must come before `end`: `keptEdits` binds to the map of that moment, and the end of a login
  // puts a new one in its place.
  const form = keptEdits()
  end()
  form.keep('Room lunch', 'Room', { topic: { value: 'Soup', before: '' } })
  logIn(next)
  expect(keptEdits().take('Room lunch').topic?.value).toBe(found)
  accounts.logout()
})

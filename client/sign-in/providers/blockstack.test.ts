/*
 * Checks that an answer from the authenticator logs in a visitor but leaves an existing login
 * alone, and that both end on the home page.
 */
import { expect, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { accounts } from '../../platform/accounts'
import { router } from '../../platform/router'
import { finishBlockstack } from './blockstack'

// Replaces the library, so the answer passed below can be any text that is not empty.
vi.mock('./blockstackLibrary', () => ({ completeSignIn: async () => ({ username: 'eve' }) }))

test.each([
  ['logs in a visitor', null, 1],
  ['never replaces the login of somebody else', 'ann', 0],
])('an answer of the authenticator %s', async (_, userId, logins) => {
  signInAs(userId)
  // Resetting clears the calls counted in the previous case, as the same object is spied on again.
  const login = vi.spyOn(accounts, 'login').mockReset().mockResolvedValue()
  const go = vi.spyOn(router, 'go').mockReset()
  await finishBlockstack('answer')
  expect([login.mock.calls.length, go.mock.lastCall?.[0]]).toEqual([logins, 'home'])
})

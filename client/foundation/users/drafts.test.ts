/*
 * Plays logins and logouts through `accounts` and checks which drafts remain in storage, and for
 * whom.
 */
import { beforeEach, expect, test } from 'vitest'
import { accounts } from '../../platform/accounts'
import { registerDrafts, storeDraft, storedDraft } from './drafts'

const draft = () => localStorage.getItem('messagebox_general')

/** Ann is logged in here, and another tab may have logged in somebody else since. */
const startWithDraftOf = (owner: string) => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'a' }))
  accounts.start()
  // Set after `start()`, because the login handler purges the drafts of another owner and writes
  // 'ann' here.
  localStorage.setItem('pn-drafts-of', owner)
  localStorage.setItem('messagebox_general', 'walrus')
}

registerDrafts()
beforeEach(() => accounts.logout())

test.each([
  ['ann', null],
  ['ben', 'walrus'],
])('after a logout of ann, the draft of %s is %s', (owner, left) => {
  startWithDraftOf(owner)
  // Ben's draft survives because the logout handler does nothing when the stored owner is not the
  // user who logs out.
  accounts.logout()
  expect(draft()).toBe(left)
})

test('nobody writes into the drafts of another user', () => {
  startWithDraftOf('ben')
  storeDraft('messagebox_general', 'tusk')
  expect(draft()).toBe('walrus')
})

test.each([
  ['the same user', 'ann', ['walrus', 'tusk']],
  ['another user', 'ben', [null, null]],
])('once the server has ended a login, what was written waits for %s, but no secret in storage', (_, next, found) => {
  startWithDraftOf('ann')
  storeDraft('messagebox_vault', 'tusk', true)
  accounts.refuse()
  expect(JSON.stringify([localStorage, sessionStorage])).not.toMatch(/tusk|vault/)
  // Nobody is logged in now, so the draft is withheld although it is still in storage.
  expect(storedDraft('messagebox_general')).toBeNull()
  localStorage.setItem('pn-login', JSON.stringify({ userId: next, token: 'n' }))
  accounts.start()
  // For Ann the secret text returns from memory, while Ben's login purges the plain draft and
  // discards the secret.
  expect([draft(), localStorage.getItem('messagebox_vault')]).toEqual(found)
})

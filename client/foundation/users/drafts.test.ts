import { beforeEach, expect, test } from 'vitest'
import { accounts } from '../../platform/accounts'
import { registerDrafts, storeDraft } from './drafts'

const draft = () => localStorage.getItem('messagebox_general')

/** Ann is logged in here, and another tab may have logged in somebody else since. */
const startWithDraftOf = (owner: string) => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'a' }))
  accounts.start()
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
  accounts.logout()
  expect(draft()).toBe(left)
})

test('nobody writes into the drafts of another user', () => {
  startWithDraftOf('ben')
  storeDraft('messagebox_general', 'tusk')
  expect(draft()).toBe('walrus')
})

test.each([
  ['the same user', 'ann', false, ['walrus', 'tusk']],
  ['the same user on a later page', 'ann', true, ['walrus', null]],
  ['another user', 'ben', false, [null, null]],
])(
  'once the server has ended a login, what was written waits outside the storage of all tabs for %s',
  (_, next, hasLeft, found) => {
    startWithDraftOf('ann')
    storeDraft('messagebox_vault', 'tusk', true)
    accounts.refuse()
    expect(localStorage).toHaveLength(0)
    expect(JSON.stringify(sessionStorage)).not.toContain('tusk')
    if (hasLeft) dispatchEvent(new Event('pagehide'))
    localStorage.setItem('pn-login', JSON.stringify({ userId: next, token: 'n' }))
    accounts.start()
    expect([draft(), localStorage.getItem('messagebox_vault')]).toEqual(found)
    expect(sessionStorage).toHaveLength(0)
  },
)

test('a page that starts without a login removes what is left of the last one', () => {
  localStorage.setItem('messagebox_general', 'walrus')
  registerDrafts()
  expect(draft()).toBeNull()
})

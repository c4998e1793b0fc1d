/*
 * Tests how the own record is put together from requests and events, and what of a login stays in
 * the browser. Before each test Ann is logged in through the stored login. Requests are faked, and
 * `event` sends a change through the dispatcher to the listener that `registerOwnUser` arranges at
 * login.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { indexedStore } from '../../platform/storage'
import { ownUser } from '../data/collections'
import { keptWithLogin } from '../data/keptWithLogin'
import type { UserRecord } from '../data/records'
import { APIClient } from '../network/rest'
import { StreamerCentral } from '../network/streams'
import { registerOwnUser, syncUserdata } from './ownUser'

const event = (diff?: Partial<UserRecord>, type = 'updated') =>
  StreamerCentral.dispatch({
    msg: 'changed',
    collection: 'stream-notify-user',
    fields: { eventName: 'ann/userData', args: [{ type, id: 'ann', diff }] },
  })

// Has to precede the first `accounts.start()`, whose login adds the listener for 'ann/userData'.
registerOwnUser()

beforeEach(() => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 't' }))
  accounts.start()
})

test('the user’s own record takes the newest data from responses and events', async () => {
  const answers: ((record: object) => void)[] = []
  vi.spyOn(APIClient.v1, 'get').mockImplementation(() => new Promise((answer) => answers.push(answer)))
  const record = { _id: 'ann', username: 'ann', _updatedAt: new Date(0).toISOString() }

  // Neither call waits for the listener without a connection, so both requests are already in
  // `answers` when the event comes.
  const first = syncUserdata('ann')
  const second = syncUserdata('ann')
  event({ statusText: 'back at five' })
  // The answers arrive in reverse order with equal dates. The last to arrive isn't newer than the
  // record held, so it only fills gaps, and 'Anna' doesn't replace 'Ann'.
  answers[1]({ ...record, name: 'Ann', statusText: 'lunch' })
  answers[0]({ ...record, name: 'Anna' })
  await Promise.all([first, second])
  expect(ownUser()).toMatchObject({ username: 'ann', name: 'Ann', statusText: 'back at five' })

  // A change of an unknown type, or an update without a diff, must leave the record as it is.
  event({ name: 'Nobody' }, 'renamed')
  event(undefined, 'renamed')
  event(undefined)
  expect(ownUser()).toMatchObject({ username: 'ann', name: 'Ann' })
})

test('no secret of the own record is kept in the browser', async () => {
  const services = { password: { bcrypt: 'secret' }, totp: { enabled: true, secret: 'secret' } }
  vi.spyOn(APIClient.v1, 'get').mockResolvedValue({ _id: 'ann', username: 'ann', services, e2e: { key: 'secret' } })
  await syncUserdata('ann')
  const kept = await indexedStore.get('user')
  // Within `services`, `totp.enabled` is kept while the secret beside it is not.
  expect(kept).toMatchObject({ value: { _id: 'ann', username: 'ann', services: { totp: { enabled: true } } } })
  expect(JSON.stringify(kept)).not.toContain('secret')
})

test('what is kept for a user reaches no other, and goes with the login', async () => {
  const kept = keptWithLogin<string>('note')
  await kept.set('walrus')
  expect(await kept.get()).toBe('walrus')
  // The login may change while no page is open.
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ben', token: 'b' }))
  // Changing the stored login is enough, as `accounts` has not been started again for Ben.
  expect(await kept.get()).toBeUndefined()
  accounts.logout()
  // Nothing here waits for the removal that the logout sets off, so the store is asked until the
  // note is gone.
  await expect.poll(() => indexedStore.get('note')).toBeUndefined()
})

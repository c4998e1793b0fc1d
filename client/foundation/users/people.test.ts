/*
 * Checks how renames and presence events change the stored records. A rename has to reach the
 * author and the mentions of messages already stored, a presence event must not erase what an
 * earlier one brought, and overlong texts are shortened before they are stored.
 */
import { expect, test } from 'vitest'
import { ChatMessage, Users } from '../data/collections'
import { renamed, saveUser } from './people'

test.each([
  [{ name: 'Ada King', username: 'king' }, 'king'],
  [{ name: 'Ada King' }, 'ada'],
])('after the change %o, messages and mentions name the user "%s"', (change, username) => {
  const ada = { _id: 'a', username: 'ada', name: 'Ada' }
  const bob = { _id: 'b', username: 'bob', name: 'Bob' }
  ChatMessage.replaceAll([{ _id: 'm', rid: 'r', msg: '', ts: new Date(), u: ada, mentions: [bob, ada] }])

  // The second row sends no username, so `renamed` changes only the names in the message and "ada"
  // stays. Bob, mentioned first, must remain untouched: only the matching mention is rewritten.
  renamed({ _id: 'a', ...change })

  const now = { _id: 'a', username, name: 'Ada King' }
  expect(ChatMessage.findOne('m')).toMatchObject({ u: now, mentions: [bob, now] })
})

test("a user's name and clock are kept from the presence that brought them, and the name follows a change", () => {
  saveUser({ _id: 'a', username: 'ada', name: 'Ada', status: 'online', utcOffset: 2 }, true)
  // Without a name and with a null offset, `saveUser` leaves both fields out of its `$set`, so
  // "Ada" and 2 survive while the status changes.
  saveUser({ _id: 'a', username: 'ada', status: 'away', utcOffset: null as never }, true)
  expect(Users.findOne('a')).toMatchObject({ name: 'Ada', status: 'away', utcOffset: 2 })
  renamed({ _id: 'a', name: 'Ada King', username: 'ada' })
  expect(Users.findOne('a')?.name).toBe('Ada King')
})

test('an endless name or status is cut', () => {
  const endless = 'a'.repeat(60_000)
  saveUser({ _id: 'a', username: 'ada', name: endless, statusText: endless }, true)
  expect(JSON.stringify(Users.findOne('a')).length).toBeLessThan(3000)
  renamed({ _id: 'a', name: endless })
  expect(Users.findOne('a')?.name?.length ?? 0).toBeLessThan(3000)
})

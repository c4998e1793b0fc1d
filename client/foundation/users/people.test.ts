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

  renamed({ _id: 'a', ...change })

  const now = { _id: 'a', username, name: 'Ada King' }
  expect(ChatMessage.findOne('m')).toMatchObject({ u: now, mentions: [bob, now] })
})

test("a user's name is kept from the presence that brought it, and follows a change", () => {
  saveUser({ _id: 'a', username: 'ada', name: 'Ada', status: 'online' }, true)
  saveUser({ _id: 'a', username: 'ada', status: 'away' }, true)
  expect(Users.findOne('a')).toMatchObject({ name: 'Ada', status: 'away' })
  renamed({ _id: 'a', name: 'Ada King', username: 'ada' })
  expect(Users.findOne('a')?.name).toBe('Ada King')
})

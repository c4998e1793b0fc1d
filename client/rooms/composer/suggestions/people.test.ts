/*
 * Fills the collections and checks whom `people` offers, in what order and under which name.
 */
import { expect, test } from 'vitest'
import { ChatMessage, ChatSubscription, Users } from '../../../foundation/data/collections'
import { people } from './people'

const said = (_id: string, ts: number, name?: string, fields = {}) => ({
  _id: `${ts}`,
  rid: 'general',
  msg: '',
  ts: new Date(ts),
  u: { _id, username: _id, name },
  ...fields,
})

test('recent authors come first, once each and by name, before other known users', () => {
  // Neither bot, whose message is private, nor bill, whose message has a type `t`, counts as an
  // author.
  ChatMessage.replaceAll([
    said('ben', 1, 'Ben Brook'),
    said('bea', 2, 'Bea'),
    said('ben', 3, 'Ben Brook'),
    said('bot', 4, undefined, { private: true }),
    said('bill', 5, 'Bill', { t: 'uj' }),
  ])
  ChatSubscription.replaceAll([
    { _id: 's', rid: 'd', t: 'd', name: 'bo', fname: 'Bo', u: { _id: 'ann' } },
    { _id: 't', rid: 'e', t: 'd', name: 'ben', u: { _id: 'ann' } },
  ])
  // ben now has three sources. The authored message is the first of them, so its full name
  // survives the removal of duplicates.
  Users.replaceAll([{ _id: 'ben', username: 'ben' }])
  const offered = (word: string) =>
    people('general')
      .find(word)
      .map(({ text, name }) => `${text} ${name}`)
  expect(offered('b')).toEqual(['@ben Ben Brook', '@bea Bea', '@bo Bo'])
  expect(offered('').map((text) => text.split(' ')[0])).toEqual(['@ben', '@bea', '@all', '@here'])
})

/*
 * Checks which subscribed rooms the "#" list finds for a word, and the text it would insert.
 */
import { expect, test } from 'vitest'
import { setSettings } from '../../../../testing/given'
import { ChatSubscription } from '../../../foundation/data/collections'
import { rooms } from './rooms'

// "üb" occurs only in the title and "uber" only in the name. "dq" begins the discussion's name,
// which is an id and therefore not searched.
test.each([
  ['üb', ['#uber-uns']],
  ['uber', ['#uber-uns']],
  ['lunch', ['#dQSLGczLuscfiuTsp']],
  ['dq', []],
])('"#%s" finds %j: rooms by both their names, discussions by their titles', (word, texts) => {
  setSettings({ UI_Allow_room_names_with_special_chars: true })
  const own = { u: { _id: 'ann' }, t: 'c' }
  ChatSubscription.replaceAll([
    { ...own, _id: 's', rid: 'r', name: 'uber-uns', fname: 'Über uns' },
    { ...own, _id: 't', rid: 'q', name: 'dQSLGczLuscfiuTsp', fname: 'What is for lunch?', prid: 'r' },
  ])
  expect(
    rooms('general')
      .find(word)
      .map(({ text }) => text),
  ).toEqual(texts)
})

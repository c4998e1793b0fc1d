/*
 * Runs the registry of the composer's menu entries through adding, ordering, filtering and
 * removing. The registry belongs to its module and is not reset, so later expectations build on
 * the calls before them.
 */
import { expect, test } from 'vitest'
import { messageBox } from './composerActions'

test('groups and entries keep their order, the first label wins, and conditions hide entries', () => {
  const { actions } = messageBox
  const ids = (group: string) => actions.get()[group].map(({ id }) => id)
  actions.add('New', 'Late', { id: 'late', icon: 'plus', order: 1 })
  actions.add('Hidden', 'Never', { id: 'first', icon: 'plus', condition: () => false })
  actions.add('Drives', 'One', { id: 'drive-1', icon: 'plus' })
  actions.add('Drives', 'Two', { id: 'drive-2', icon: 'plus' })
  actions.add('New', 'First', { id: 'first', icon: 'plus' })
  actions.add('New', 'First', { id: 'again', icon: 'plus' })
  expect(Object.keys(actions.get())).toEqual(['New', 'Drives'])
  expect(ids('New')).toEqual(['first', 'late'])
  expect(actions.getById('first').map(({ label }) => label)).toEqual(['First', 'Never'])
  // The search in remove starts at the beginning whatever the g flag, so both drives go and their
  // emptied group is no longer listed.
  actions.remove('Drives', /^drive-/g)
  actions.remove('Unknown', /./)
  expect(Object.keys(actions.get())).toEqual(['New'])
})

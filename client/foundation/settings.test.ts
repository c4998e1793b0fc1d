/*
 * Checks the shared `settings` object by changing its collection directly, without a server.
 */
import { expect, test } from 'vitest'
import { settings } from './settings'

test('a setting has no value before it arrives, then its own, and null once it was removed', () => {
  expect(settings.get('Site_Name')).toBeUndefined()
  settings.collection.insert({ _id: 'Site_Name', value: 'Acme' })
  expect(settings.get('Site_Name')).toBe('Acme')
  settings.collection.remove('Site_Name')
  // A removal is stored as the value null, not as a missing key.
  expect(settings.get('Site_Name')).toBeNull()
})

test('listeners are called on later changes: those for all keys first, then for this key, then for patterns', () => {
  settings.collection.insert({ _id: 'Layout_Home_Title', value: 1 })
  const heard: string[] = []
  const hear = (name: string) => (key: string, value: unknown) => heard.push(`${name} ${key} ${value}`)
  // Registered first yet called last, because patterns come after keys whatever the order of
  // registration.
  settings.onload(/^layout/i, hear('pattern'))
  // One callback under two keys runs twice for `Layout_Home_Title`, through '*' and through its
  // own name, but once for `Layout_Terms`.
  settings.onload(['Layout_Home_Title', '*'], hear('key'))
  expect(heard).toEqual([])
  settings.collection.update('Layout_Home_Title', { $set: { value: 2 } })
  settings.collection.insert({ _id: 'Layout_Terms', value: 3 })
  expect(heard).toEqual([
    'key Layout_Home_Title 2',
    'key Layout_Home_Title 2',
    'pattern Layout_Home_Title 2',
    'key Layout_Terms 3',
    'pattern Layout_Terms 3',
  ])
})

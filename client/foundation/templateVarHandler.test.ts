/*
 * Checks texts that name a field and texts with placeholders.
 */
import { expect, test } from 'vitest'
import { templateVarHandler } from './templateVarHandler'

test.each([
  ['phone', 12],
  ['#{first} #{last-name}', '#{phone} Adams'],
  ['#{first} #{middle}', undefined],
  ['constructor', undefined],
])('%s', (text, value) => {
  // The '#{phone}' inside `first` stays, because filled-in text isn't searched again.
  expect(templateVarHandler(text, { first: '#{phone}', 'last-name': 'Adams', phone: 12 })).toBe(value)
})

/*
 * Checks the upload list's matching rules and the lookups between file extensions and media types.
 */
import { expect, test } from 'vitest'
import { fileUploadIsValidContentType, mime } from './fileTypes'

// `*` allows everything only as the whole list; beside other entries it matches nothing. An
// unknown type passes only where the list sets no limit.
test.each([
  ['image/png', 'image/*, text/plain', true],
  ['text/plain', 'image/*, text/plain', true],
  ['text/html', 'image/*, text/plain', false],
  ['image/png', '*, text/plain', false],
  [undefined, 'image/*', false],
  [undefined, '', true],
  [undefined, '*', true],
])('a file of the type %s is accepted by "%s": %s', (type, list, accepted) => {
  expect(fileUploadIsValidContentType(type, list)).toBe(accepted)
})

test('types are looked up by file extension, and icons by type', () => {
  expect(['a.wav', 'site.ICO', 'none'].map(mime.lookup)).toEqual(['audio/wav', 'image/x-icon', undefined])
  expect(mime.extension('image/png')).toBe('png')
})

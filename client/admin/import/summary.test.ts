/*
 * Checks the helpers that word an import operation for the history, mostly by their edge cases.
 */
import { expect, test } from 'vitest'
import { hasText } from '../../foundation/language/texts'
import { ProgressStep } from './steps'
import { completionRate, fileName, formatError, hasErrors } from './summary'

// In the first row the marker `_ab12_` occurs twice. The cut is after the first, so the second
// stays as part of the name.
test.each([
  ['170_ab12_my_ab12_export.zip', 'ab12', 'my_ab12_export.zip'],
  ['170_ab12_export.zip', 'zz', '170_ab12_export.zip'],
  [null, 'zz', ''],
])('the file %s of the user %s is called %s', (file, user, name) => expect(fileName({ file, user })).toBe(name))

test.each([
  [2, 3, '66.66%'],
  [1, 2, '50%'],
  [0, 0, ''],
])('%i of %i is "%s"', (completed, total, rate) => expect(completionRate(completed, total)).toBe(rate))

test.each([
  ['plain', 'plain'],
  [{ message: 'told', error: 'code' }, 'told'],
  [{ error: 'code' }, 'code'],
  [{ error: 5 }, '{"error":5}'],
])('the error %j reads %s', (error, text) => expect(formatError(error)).toBe(text))

// The same `errors` are given both times; only the presence of `fileData`, even empty, makes them
// count.
test('failed messages count only once the file was read', () => {
  const operation = { _id: 'a', importerKey: 'csv', errors: [{}] }
  expect([hasErrors(operation), hasErrors({ ...operation, fileData: {} })]).toEqual([false, true])
})

test('every step has a text for the history', () => {
  // Builds the keys just as `statusText` does, so a new step without a text fails here.
  const keys = Object.values(ProgressStep).map((step) => step.replace('importer_', 'importer_status_'))
  expect(keys.filter((key) => !hasText(key))).toEqual([])
})

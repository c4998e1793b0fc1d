/*
 * Checks that `findMistake` reports the first failing condition in a fixed order: unread terms
 * before an empty address, and an empty address before a malformed one.
 */
import { expect, test } from 'vitest'
import { findMistake } from './keyRequest'

// The upper-case address passes because it is lowered before it is matched.
test.each([
  ['', false, 'Chatpal_ERROR_TAC_must_be_checked'],
  ['', true, 'Chatpal_ERROR_Email_must_be_set'],
  ['ann@example.c', true, 'Chatpal_ERROR_Email_must_be_valid'],
  ['ann..b@example.com', true, 'Chatpal_ERROR_Email_must_be_valid'],
  ['ann@localhost', true, 'Chatpal_ERROR_Email_must_be_valid'],
  ['ANN.B@EXAMPLE.COM', true, undefined],
  ['"ann b"@[10.0.0.1]', true, undefined],
])('a key request for "%s" with the terms read: %s', (email, readtac, mistake) => {
  expect(findMistake({ email, readtac })).toBe(mistake)
})

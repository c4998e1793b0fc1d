/*
 * Pins down when getCVPAuth takes a cookie for a running session, with the clock and the page's
 * cookies both mocked.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { COOKIE_AUTH, getCVPAuth } from './cookies'

afterEach(() => vi.restoreAllMocks())

test.each([
  ['{"createdAt":900,"expiresIn":101}', true],
  ['{"createdAt":"900","expiresIn":"101"}', true],
  ['{"createdAt":900,"expiresIn":100}', false],
  ['{"createdAt":900.9,"expiresIn":100.9}', false],
  ['{"createdAt":"soon","expiresIn":100}', true],
  ['{"createdAt":900}', false],
  ['5', false],
  ['not JSON', false],
])('in second 1000 the cookie %s is a session: %s', (value, isSession) => {
  // This floors to second 1000, so 900 + 101 still runs, while 900 + 100 has just ended.
  vi.spyOn(Date, 'now').mockReturnValue(1_000_999)
  // The first entry can't be decoded, which must not disturb the lookup of the one behind it.
  vi.spyOn(document, 'cookie', 'get').mockReturnValue(`broken=%E0%A4%A; ${COOKIE_AUTH}=${encodeURIComponent(value)}`)
  expect(getCVPAuth()).toEqual(isSession ? JSON.parse(value) : null)
})

/*
 * Reads the alert bar's title after each step, to pin down how `requestPassword` and `showBanners`
 * hand the bar over and take it back.
 */
import { expect, test } from 'vitest'
import { flush } from '../../platform/reactivity'
import { alerts } from '../../shell/overlays/alerts'
import { requestPassword, showBanners } from './banners'

const titleAfter = (step: () => unknown) => {
  step()
  flush()
  flush()
  return alerts.current()?.title
}

test('the password banner comes back after the failure banner and after any other alert', () => {
  showBanners(() => true)
  expect(titleAfter(() => requestPassword(true))).toMatch(/^Wasn't possible/)
  // Closing the failure runs its `onClose`, which is `remind`.
  expect(titleAfter(alerts.close)).toBe('Enter your encryption password')
  expect(titleAfter(() => alerts.open({ title: 'Other' }))).toBe('Other')
  expect(titleAfter(alerts.close)).toBe('Enter your encryption password')
})

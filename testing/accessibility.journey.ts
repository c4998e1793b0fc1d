import { expect, test } from 'vitest'
import { accessibilityFaults } from './accessibility'
import { startJourney } from './journey'

test('the sign-in page passes the accessibility check, and a button without a name does not', async () => {
  const { open } = await startJourney()
  const page = await open()
  await page.locator('input[type=password]').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])

  await page.evaluate(() => document.body.append(Object.assign(document.createElement('button'), { id: 'mute' })))
  expect(await accessibilityFaults(page)).toEqual([expect.stringContaining('button-name at #mute')])
  expect(await accessibilityFaults(page, 'form')).toEqual([])
})

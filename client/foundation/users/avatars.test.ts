/*
 * Checks how names are encoded in the address of an outside avatar provider.
 */
import { expect, test } from 'vitest'
import { setSettings } from '../../../testing/given'
import { getUserAvatarURL } from './avatars'

test.each([
  ['ann', 'ann'],
  ['@lunch & co', '@lunch%20%26%20co'],
  ['ann@home/..', 'ann%40home%2F..'],
  ['ann\ud83d', 'ann%EF%BF%BD'],
])('an outside provider is asked for the picture of %s at …/%s', (name, asked) => {
  // The slash that ends the setting is dropped, so the result has none.
  setSettings({ Accounts_AvatarExternalProviderUrl: 'https://faces.example/{username}/' })
  expect(getUserAvatarURL(name)).toBe(`https://faces.example/${asked}`)
})

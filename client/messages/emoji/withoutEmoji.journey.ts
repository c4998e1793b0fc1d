/*
 * Runs the client in a browser and checks that "+:tada:" in the composer still calls `setReaction`
 * for a user whose useEmojis preference is off.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('a user who has switched emoji off still reacts by typing', async () => {
  const { open, server } = await startJourney()
  server.data.users.update({ username: 'ann' }, { $set: { 'settings.preferences.useEmojis': false } })
  const reactions: unknown[] = []
  // `void` keeps the array's new length from becoming the method's result.
  server.replaceMethod('setReaction', (name) => void reactions.push(name))
  const ann = await open('ann', '/channel/lunch')
  await ann.locator('.message').first().waitFor()
  await ann.waitForLoadState('networkidle')
  await ann.locator('.pn-message-box__textarea').fill('+:tada:')
  await ann.keyboard.press('Enter')
  await expect.poll(() => reactions).toEqual([':tada:'])
})

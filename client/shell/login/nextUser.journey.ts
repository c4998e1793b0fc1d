import { expect, test } from 'vitest'
import { signIn } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'

test('after a login has ended by itself, its room and its language are for the same user only', async () => {
  const { open, server, url } = await startJourney()
  const ann = server.data.users.findOne({ username: 'ann' })!
  server.data.users.update(ann._id, { $set: { language: 'de' } })
  const page = await open('ann', '/channel/lunch')
  const room = page.locator('#chat-window-id-lunch')
  const revoke = async () => {
    await room.waitFor()
    await page.locator('html[lang=de]').waitFor()
    server.credentials.revokeOthers(ann._id, undefined)
    server.faults.set({ disconnect: 1 })
    await page.locator('[name=pass]').waitFor()
    expect(page.url()).toBe(`${url}/home`)
  }
  await revoke()
  await signIn(page, 'ann')
  await revoke()

  await signIn(page, 'ben', 'wrong')
  await page.getByRole('alert').waitFor()
  await signIn(page, 'ben')
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  expect(await page.getByRole('alert').count()).toBe(0)
  expect(await page.locator('html').getAttribute('lang')).toBe('en')
})

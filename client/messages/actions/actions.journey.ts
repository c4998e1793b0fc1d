import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { fingerOn } from '../../../testing/finger'
import { startJourney } from '../../../testing/journey'

test('a tap that brings up the toolbar acts on what was there, and the next one presses a button', async () => {
  const { open, server } = await startJourney()
  const u = server.data.users.findOne('id-ben')!
  const post = (msg: string) => postMessage(server, { rid: 'id-general', msg, u })._id
  const [first, plain, linked] = ['Tomorrow?', 'At noon', `[${'See the plan '.repeat(20)}](https://plan.example)`].map(
    post,
  )
  const phone = { viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true }
  const ann = await open('ann', '/channel/general', phone)
  const message = (id: string) => ann.locator(`[id="${id}"]`)
  /** Where "Reply in thread" comes up. */
  const tap = async (id: string) => {
    const { x, y, width } = (await message(id).boundingBox())!
    await ann.touchscreen.tap(x + width - 92, y + 6)
  }
  await message(linked).waitFor()
  await ann.waitForLoadState('networkidle')

  const opened = ann.waitForEvent('popup')
  await tap(linked)
  await (await opened).close()

  // Below the name, which is near enough for the finger to cover it too.
  const { x, y } = (await message(first).locator('.body').boundingBox())!
  const touch = await fingerOn(ann)
  // At once, or a slow machine would make a long press of it.
  await Promise.all([touch('touchStart', { x: x + 20, y: y + 5 }), touch('touchEnd')])
  await message(first).and(ann.locator(':hover')).getByRole('toolbar').waitFor()

  await tap(plain)
  const toolbar = message(plain).getByRole('toolbar')
  await expect.poll(() => toolbar.evaluate((bar) => getComputedStyle(bar).opacity)).toBe('1')
  expect(await ann.locator('.reply-preview').count()).toBe(0)
  // A quicker one would be a double tap on the message.
  await ann.waitForTimeout(400)
  await tap(plain)
  await ann.locator('.reply-preview').waitFor()
})

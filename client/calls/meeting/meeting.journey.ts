/*
 * Runs meetings in browser pages against a test server. The first test follows a meeting from its
 * start, through moving the window and changing rooms, to its end. The second checks that a call
 * and a meeting replace each other only after a question.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

test('a meeting floats over other rooms until it is ended', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('bigbluebutton_Enabled', true)
  // Only admins may manage calls here, and ann becomes one. Ben is therefore refused at first and
  // later may join, but not end, the meeting.
  server.data.permissions.update('call-management', { $set: { roles: ['admin'] } })
  server.data.users.update('id-ann', { $set: { roles: ['user', 'admin'] } })
  const [ann, ben] = await Promise.all([open('ann', '/channel/lunch'), open('ben', '/channel/lunch')])
  await pressTabButton(ben, 'bbb_video')
  await ben.getByText('You have no permission to start a call').waitFor()

  await pressTabButton(ann, 'bbb_video')
  await ann.getByRole('button', { name: 'Start Meeting' }).click()
  // Ben's page learns of the meeting from the server: his tab button turns live and moves to the
  // front.
  await ben.locator('.pn-room-actions > .live:first-child').waitFor()
  await ben.getByRole('button', { name: 'Join Meeting' }).click()
  expect(await ben.getByRole('button', { name: 'End Meeting' }).count()).toBe(0)

  const floating = ann.locator('.pn-popout-wrapper')
  // Grabbed 100 and 20 pixels inside its corner and dropped at 50, 420, the window would land at
  // -50, 400. The left edge is held at 0.
  const drag = { sourcePosition: { x: 100, y: 20 }, targetPosition: { x: 50, y: 420 } }
  await floating.dragTo(ann.locator('body'), drag)
  expect(await floating.boundingBox()).toMatchObject({ x: 0, y: 400 })
  await floating.getByRole('button', { name: 'Move the window' }).focus()
  // The first key has no effect at the edge. Two steps right of 40 pixels each give 80, and one
  // step up takes 400 to 360.
  for (const key of ['ArrowLeft', 'ArrowRight', 'ArrowRight', 'ArrowUp']) await ann.keyboard.press(key)
  expect(await floating.boundingBox()).toMatchObject({ x: 80, y: 360 })

  // A phone on its side.
  await ben.setViewportSize({ width: 800, height: 390 })
  const { y, height } = (await ben.locator('.pn-popout').boundingBox())!
  expect(y + height).toBeLessThanOrEqual(390)
  await ben.setViewportSize({ width: 1280, height: 720 })

  await ben.locator('a[href$="/channel/general"]').first().click()
  await ben.locator('.shown .pn-header').getByText('general').waitFor()
  await ben.locator('.pn-popout .js-minimize').click()
  // The panel of the general room finds no meeting there and tries to leave it, which must not
  // close the window of the lunch room.
  await pressTabButton(ben, 'bbb_video')
  await ben.getByText('You have no permission to start a call').waitFor()
  expect(await ben.locator('.pn-popout iframe').getAttribute('src')).toMatch(/id-lunch$/)

  await ann.getByRole('button', { name: 'End Meeting' }).click()
  // Ann's window closes through the room's changed options, without a press on its own close
  // button.
  await floating.waitFor({ state: 'detached' })
})

test('a meeting ends a running call, and a call the meeting, each after a question', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('bigbluebutton_Enabled', true)
  // In a direct room ann can start a meeting without the permission, so this test sets no roles.
  const ann = await open('ann', '/direct/ben')
  const press = (name: string) => ann.getByRole('button', { name, exact: true }).click()
  const agree = async () => {
    await ann.getByText('This ends your running call').waitFor()
    await press('Yes')
  }
  await pressTabButton(ann, 'user-info')
  await press('Start audio call')
  await ann.locator('.pn-call').waitFor()

  await pressTabButton(ann, 'bbb_video')
  await press('Start Meeting')
  await agree()
  await ann.locator('.pn-popout iframe').waitFor()
  // The audio call has to be gone once the meeting's frame is there.
  expect(await ann.locator('.pn-running').count()).toBe(0)

  await pressTabButton(ann, 'user-info')
  await press('Start audio call')
  await agree()
  await ann.locator('.pn-call').waitFor()
  // The other way round, agreeing to the call must remove the meeting's popout.
  expect(await ann.locator('.pn-popout').count()).toBe(0)
})

import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'
import { openPanel } from '../../../testing/tabButtons'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const marks = (page: Page) => page.locator('.shown .otr-icon').count()

test('off the record: refused, accepted, refreshed and ended', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('OTR_Enable', true)
  const [ann, ben] = await Promise.all([open('ann', '/home'), open('ben', '/direct/ann')])
  await ann.clock.install()
  await ann.goto(ann.url().replace('/home', '/direct/ben'))
  await (await openPanel(ben, 'otr')).getByText('Start OTR').waitFor()
  await openPanel(ann, 'otr')
  const stored = () => server.data.messages.find({ t: 'otr' })
  const box = ann.locator('.shown .js-input-message')
  const write = async (text: string) => {
    await box.fill(text)
    await box.press('Enter')
  }
  const acknowledged = (text: string) =>
    Promise.all([ann, ben].map((page) => page.locator('.message[data-type=otr-ack]', { hasText: text }).waitFor()))

  await press(ann, 'Start OTR')
  await write('walrus one')
  await write('walrus two')
  await press(ben, 'No')
  await ann.getByText('ben denied the OTR session').waitFor()
  await expect.poll(() => box.inputValue()).toBe('walrus one\nwalrus two')
  await ann.clock.fastForward(10_500)
  expect(await ann.locator('dialog').count()).toBe(1)
  await press(ann, 'Ok')

  await press(ann, 'Start OTR')
  await write('walrus three')
  await press(ben, 'Yes')
  await acknowledged('walrus three')
  expect([await marks(ann), await marks(ben)]).toEqual([2, 2])
  expect(stored()).toMatchObject([{ msg: expect.stringMatching(/^{"\$binary":/), otrAck: expect.any(String) }])

  await press(ann, 'Refresh keys')
  await write('walrus four')
  await acknowledged('walrus four')
  expect(JSON.stringify(server.data.messages.find())).not.toContain('walrus')

  await press(ben, 'End OTR')
  await ann.getByText('ben ended the OTR session').waitFor()
  expect([await marks(ann), await marks(ben), stored()]).toEqual([0, 0, []])
})

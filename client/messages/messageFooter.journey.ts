/*
 * Follows one message through a phone-sized page: it is sent in ann's direct room with ben, then
 * its card, receipts, menu actions and links are tried in turn. The test holds both ends, changing
 * the server's data directly and waiting for the page to show the result. The steps share that
 * page and message, so their order matters.
 */
import { expect, test } from 'vitest'
import { actionLinkHandlers } from '../../server/chat/actionLinks'
import { postMessage } from '../../server/chat/messages'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction, openMessageMenu } from '../../testing/messageMenu'

test('a message gets its card and its receipt, is copied and reported, and its links lead where they say', async () => {
  const { open, server } = await startJourney()
  const { data } = server
  data.setSetting('Message_Read_Receipt_Enabled', true)
  data.setSetting('Message_Read_Receipt_Store_Users', true)
  data.rooms.update('id-lunch', { $set: { announcement: 'Soup is *free*\nBring a spoon' } })
  const ann = await open('ann', '/direct/ben', { viewport: { width: 390, height: 800 } })
  await ann.locator('.js-input-message').fill('For #lunch https://parlonet.example/notes/room-list')
  await ann.keyboard.press('Enter')

  const message = ann.locator('.message', { has: ann.locator('.oembed-card') })
  await message.getByText('Ten thousand rows on an old phone').waitFor()
  // A difference of 0 means that nothing in the row, the card included, sticks out sideways on a
  // screen of 390 pixels.
  expect(await message.evaluate((row) => row.scrollWidth - row.clientWidth)).toBe(0)
  await message.getByRole('img', { name: 'Not yet read by everyone' }).waitFor()
  data.subscriptions.update({ t: 'd', 'u.username': 'ben' }, { $set: { ls: new Date() } })
  // Names match by substring and without regard to case, so without `exact` the earlier "Not yet
  // read by everyone" would satisfy this wait too.
  await message.getByRole('img', { name: 'Read by everyone', exact: true }).waitFor()
  await message.hover()
  await message.getByRole('button', { name: 'More' }).click()
  await ann.getByRole('menuitem', { name: 'Info' }).click()
  await ann.locator('.read-receipts').getByRole('img', { name: 'ben' }).waitFor()
  await ann.keyboard.press('Escape')
  await chooseMessageAction(ann.locator('.message', { hasText: 'before noon' }), 'Info')
  await ann.locator('.read-receipts').getByRole('img', { name: 'ben' }).waitFor()
  await ann.keyboard.press('Escape')

  await ann.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const copied = () => ann.evaluate(() => navigator.clipboard.readText())
  const { _id, msg, rid } = data.messages.findOne({ msg: /^For #lunch/ })!
  await chooseMessageAction(message, 'Copy')
  await expect.poll(copied).toBe(msg)
  const u = data.users.findOne('id-ben')!
  const link = `${ann.url()}?msg=${_id}`
  postMessage(server, { rid, msg: `[ ](${link}) Indeed`, u })
  await chooseMessageAction(ann.locator('.message', { hasText: 'Indeed' }), 'Copy')
  await expect.poll(copied).toBe('Indeed')
  const quote = postMessage(server, { rid, msg: `[ ](${link}) `, u })
  const menu = await openMessageMenu(ann.locator(`.message[data-id="${quote._id}"]`))
  // count() doesn't wait, so the menu has to be open by now. The quote has no words of its own
  // after the link, and so nothing to copy.
  expect(await menu.getByRole('menuitem', { name: 'Copy', exact: true }).count()).toBe(0)
  await ann.keyboard.press('Escape')
  await chooseMessageAction(message, 'Get Link')
  await expect.poll(copied).toBe(`${ann.url()}?msg=${_id}`)

  const reports: unknown[][] = []
  // `void` drops the new length that push returns, so the method answers with undefined.
  server.replaceMethod('reportMessage', (...report) => void reports.push(report))
  await chooseMessageAction(message, 'Report')
  await ann.getByRole('dialog').getByRole('textbox').fill('Too long')
  await ann.getByRole('button', { name: 'Report!' }).click()
  await ann.getByText('Report sent').waitFor()
  expect(reports).toEqual([[_id, 'Too long']])
  await ann.keyboard.press('Escape')

  const followed: unknown[] = []
  actionLinkHandlers(server).add('accept', (_caller, _message, params) => followed.push(params))
  // The first link leads to the handler above with 7. The second names no method, so a click on it
  // must end in the error.
  const actionLinks = { yes: { label: 'Count me in', method_id: 'accept', params: 7 }, no: { label: 'Unknown' } }
  data.messages.update({ msg: /^For #lunch/ }, { $set: { actionLinks } })
  await ann.getByRole('button', { name: 'Count me in' }).click()
  await expect.poll(() => followed).toEqual([7])
  await ann.getByRole('button', { name: 'Unknown' }).click()
  await ann.getByText(/Invalid action ?link/).waitFor()

  // Has to come last, since the link leads from the direct room to the one whose announcement was
  // set at the start.
  await message.locator('.mention-link').click()
  await ann.getByRole('button', { name: 'Announcement' }).click()
  await ann.getByRole('dialog').getByText('Bring a spoon').waitFor()
})

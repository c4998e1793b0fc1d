/*
 * Plays whole off-the-record conversations against a server, with browser pages for the users and,
 * in the last test, a plain client that does ben's cryptography with Node. Each test turns
 * OTR_Enable on and then follows one chain of events, so its steps build on the messages, dialogs
 * and drafts that earlier ones have left. The word walrus marks text written for a session: the
 * pages may show it, but stored messages and localStorage are searched for it and must not hold
 * it.
 */
import * as node from 'node:crypto'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { connect } from '../../../server/plainClient'
import { press } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import { chooseMessageAction } from '../../../testing/messageMenu'
import { openPanel } from '../../../testing/tabButtons'
import type { MessageRecord } from '../../foundation/data/records'

/**
 * Counts the session's icons in the shown room of each page: 2 are expected with a session and 0
 * without.
 */
const marks = (...pages: Page[]) => Promise.all(pages.map((page) => page.locator('.shown .otr-icon').count()))

test('off the record: refused, accepted, refreshed and ended', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('OTR_Enable', true)
  postMessage(server, { rid: 'id-annid-ben', msg: 'written before', u: { _id: 'id-ann', username: 'ann' } })
  const [ann, ben] = await Promise.all([open('ann', '/home'), open('ben', '/direct/ann')])
  // The clock goes in before the page loads again, so that the room's timers run on it and can be
  // moved forward below.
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
  // Sent before ben has answered, both texts wait in encryptMessage for the state to leave
  // establishing. His No leaves no key, so both fail and come back into the box, one line each.
  await write('walrus one')
  await write('walrus two')
  expect(await ann.evaluate(() => JSON.stringify(localStorage))).not.toContain('walrus')
  await press(ben, 'No')
  await ann.getByText('ben denied the OTR session').waitFor()
  await expect.poll(() => box.inputValue()).toBe('walrus one\nwalrus two')
  // Goes past the 10 seconds that a request waits. The denial has cleared that timer, so its own
  // dialog stays the only one.
  await ann.clock.fastForward(10_500)
  expect(await ann.locator('dialog').count()).toBe(1)
  await press(ann, 'Ok')

  // Ben asks this time: his No has begun a silence of 30 seconds, in which another request by ann
  // would be dropped.
  await press(ben, 'Start OTR')
  await press(ann, 'Yes')
  await write('walrus three')
  await acknowledged('walrus three')
  await expect.poll(() => marks(ann, ben)).toEqual([2, 2])
  expect(stored()).toMatchObject([{ msg: expect.stringMatching(/^{"\$binary":/), otrAck: expect.any(String) }])

  await press(ann, 'Refresh keys')
  await write('walrus four')
  await acknowledged('walrus four')
  expect(JSON.stringify(server.data.messages.find())).not.toContain('walrus')

  // The server need not store the new type of an edited message.
  server.replaceMethod('updateMessage', (edit) => {
    const { _id, msg } = edit as MessageRecord
    server.data.messages.update(_id, { $set: { msg, editedAt: new Date(), editedBy: { _id: 'id-ann' } } })
  })
  await chooseMessageAction(ann.locator('.message', { hasText: 'written before' }), 'Edit')
  await write('walrus edited')
  await acknowledged('walrus edited')

  // What is written off the record never reaches a later page, which would send it in clear.
  await box.pressSequentially('walrus unsent')
  await press(ben, 'End OTR')
  await ann.getByText('ben ended the OTR session').waitFor()
  await expect.poll(() => marks(ann, ben)).toEqual([0, 0])
  await expect.poll(stored).toEqual([])
  await press(ann, 'Ok')
  // One more key after the end changes the box outside a session, and even then the earlier text
  // must not survive the reload.
  await box.pressSequentially('!')
  await ann.reload()
  await ann.locator('.message').first().waitFor()
  expect(await box.inputValue()).toBe('')
  expect(await ann.evaluate(() => JSON.stringify(localStorage))).not.toContain('walrus')
})

test('a request takes no keys from a sentence, new keys lead nowhere, and a reload or a crash ends it for both', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('OTR_Enable', true)
  const [ann, ben] = await Promise.all([open('ann', '/channel/general'), open('ben', '/direct/ann')])
  await ann.locator('.shown .js-input-message').pressSequentially('Half a')
  await (await openPanel(ben, 'otr')).getByRole('button', { name: 'Start OTR' }).click()
  await ann.getByText('ben wants to start OTR').waitFor()
  await ann.keyboard.type(' sentence')
  // The open question must not take the focus: this Enter sends the sentence and does not answer
  // Yes.
  await ann.keyboard.press('Enter')
  await ann.locator('.shown .message', { hasText: 'Half a sentence' }).waitFor()
  await press(ann, 'Yes')
  await ann.waitForURL('**/direct/ben')
  await expect.poll(() => marks(ann, ben)).toEqual([2, 2])

  await ann.getByRole('link', { name: 'general' }).click()
  await press(ben, 'Refresh keys')
  await ben.locator('.shown .js-input-message').fill('walrus')
  await ben.keyboard.press('Enter')
  await ben.locator('.message[data-type=otr-ack]', { hasText: 'walrus' }).waitFor()
  // Only a Yes goes to the room. A refresh of a running session is accepted without a question, so
  // ann stays where she is while her client acknowledges the text.
  expect(ann.url()).toContain('/channel/general')

  await ann.reload()
  await ben.getByText('ann ended the OTR session').waitFor()
  await ann.getByText('Your off-the-record conversation with ben has ended').waitFor()
  await expect.poll(() => marks(ben)).toEqual([0])

  // Ann's page may tell ben of the end both when it goes and after it has loaded. A second end
  // finds no session on his side, so one Ok is enough.
  await Promise.all([press(ann, 'Ok'), press(ben, 'Ok')])
  await press(ben, 'Start OTR')
  await press(ann, 'Yes')
  await expect.poll(() => marks(ann, ben)).toEqual([2, 2])
  const tab = await ann.context().newPage()
  const lost = tab.getByText('Your off-the-record conversation with ben has ended')
  await tab.goto(ann.url())
  // It has left an earlier talk, and comes back only now.
  await tab.evaluate(() => sessionStorage.setItem('otr_id-annid-ben', 'id-ann'))
  await tab.reload()
  await tab.locator('.message').first().waitFor()
  await (await openPanel(tab, 'otr')).getByText('Start OTR').waitFor()
  // The note in localStorage says that a session runs, so the tab drops its own sessionStorage
  // note without sending an end. The first tab still holds the lock, so it is not taken for
  // crashed either.
  expect([await lost.count(), ...(await marks(ben))]).toEqual([0, 2])
  const crashed = ann.waitForEvent('crash')
  ann.goto('chrome://crash').catch(() => {})
  await crashed
  // A crash runs no pagehide handler, but the browser frees the page's lock. The reloaded tab
  // finds the note in localStorage, gets the lock and ends the session in place of the lost page.
  await tab.reload()
  await Promise.all([lost.waitFor(), ben.getByText('ann ended the OTR session').waitFor()])
})

test("the user's phone sends nothing in clear unasked, and a logout in another tab ends the talk for both", async () => {
  const { open, server, url } = await startJourney()
  server.data.setSetting('OTR_Enable', true)
  const [ann, phone, ben] = await Promise.all([
    open('ann', '/direct/ben'),
    open('ann', '/direct/ben'),
    open('ben', '/direct/ann'),
  ])
  await openPanel(ann, 'otr')
  await press(ann, 'Start OTR')
  await press(ben, 'Yes')
  await expect.poll(() => marks(ann, phone, ben)).toEqual([2, 0, 2])
  await ann.locator('.shown .js-input-message').fill('walrus')
  await ann.keyboard.press('Enter')
  await phone.locator('.shown .message', { hasText: 'Encrypted message' }).waitFor()

  const box = phone.locator('.shown .js-input-message')
  await box.pressSequentially('in clear')
  await box.press('Enter')
  await phone.keyboard.type('and so on')
  await press(phone, 'Cancel')
  await expect.poll(() => box.inputValue()).toBe('in clear\nand so on')
  expect(server.data.messages.find({ msg: /clear/ })).toEqual([])
  await box.press('Enter')
  await press(phone, 'Send')
  await box.fill('once asked')
  await box.press('Enter')
  await ben.locator('.shown .message', { hasText: 'once asked' }).waitFor()

  const tab = await ann.context().newPage()
  await tab.goto(`${url}/home`)
  // This tab takes no part in the talk. It knows of it from the note in localStorage, which tabs
  // share, and sends the end at logout.
  await tab.locator('.sidebar__header-avatar').click()
  await tab.getByRole('menuitem', { name: 'Logout' }).click()
  await ben.getByText('ann ended the OTR session').waitFor()
  await tab.locator('[name=pass]').waitFor()
  expect(await tab.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('otr')))).toEqual([])
})

test('another client agrees on the same key, and can neither overwrite a message nor speak for the user', async () => {
  const { open, server, url } = await startJourney()
  server.data.setSetting('OTR_Enable', true)
  const roomId = 'id-annid-ben'
  const ben = await connect(url)
  await ben.signIn('ben')
  await ben.listen('notify-user', 'id-ben/otr')
  const ann = await open('ann', '/direct/ben')
  await openPanel(ann, 'otr')
  await press(ann, 'Start OTR')

  const [, { publicKey }] = await ben.event('id-ben/otr')
  const own = node.generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const hers = node.createPublicKey({ key: JSON.parse(publicKey), format: 'jwk' })
  const secret = node.diffieHellman({ privateKey: own.privateKey, publicKey: hers })
  // Both sides must derive alike: SHA-256 over the shared P-256 secret, of which the first 16 of
  // 32 bytes are the AES-128 key.
  const key = node.createHash('sha256').update(secret).digest().subarray(0, 16)
  const tell = (type: string, more: object) =>
    ben.call('stream-notify-user', 'id-ann/otr', type, { roomId, userId: 'id-ben', ...more })
  const seal = (payload: object) => {
    const vector = node.randomBytes(12)
    const cipher = node.createCipheriv('aes-128-gcm', key, vector)
    // The order matters: the 12-byte vector, the ciphertext, then the 16-byte tag, because Web
    // Crypto expects the tag at the end of the ciphertext.
    const bytes = Buffer.concat([vector, cipher.update(JSON.stringify(payload)), cipher.final(), cipher.getAuthTag()])
    return `{"$binary":"${bytes.toString('base64')}"}`
  }
  const send = (_id: string, payload: object) =>
    ben.call('sendMessage', { _id, rid: roomId, t: 'otr', msg: seal(payload) })
  const earlier = server.data.messages.findOne({ rid: roomId })!

  // Cy is not the peer of this room. If this denial counted, ann's room would drop its key pair
  // and ignore the acknowledgement that follows.
  server.notifyUser('id-ann', 'otr', 'deny', { roomId, userId: 'id-cy' })
  await tell('acknowledge', { publicKey: JSON.stringify(own.publicKey.export({ format: 'jwk' })) })
  await send('forged', { _id: 'forged', text: 'in her name', userId: 'id-ann', ack: 'a' })
  // The _id in the payload is that of an earlier message, but only the outer one counts: the text
  // appears under own, and the earlier message keeps its text.
  await send('own', { _id: earlier._id, text: 'hello', userId: 'id-ben', ack: 'b' })
  await ann.locator('.message[data-id=own]', { hasText: 'hello' }).waitFor()
  expect(await ann.locator(`.message[data-id="${earlier._id}"]`).innerText()).toContain(earlier.msg)
  expect(await ann.locator('.message[data-id=forged] .body').innerText()).toBe('Encrypted message')
  await expect.poll(() => server.data.messages.findOne('own')!.otrAck).toBeDefined()
  await ann.locator('.message[data-id=own][data-type=otr-ack]').waitFor()

  const { otrAck } = server.data.messages.findOne('own')!
  // The acknowledgement is genuine but belongs to another message: it decrypts to b, while this
  // payload carries c, so the type stays otr.
  const unread = { ...earlier, _id: 'unread', ts: new Date(), t: 'otr', otrAck }
  server.emit('room-messages', roomId, { ...unread, msg: seal({ text: 'unread', userId: earlier.u._id, ack: 'c' }) })
  await ann.locator('.message[data-id=unread][data-type=otr]', { hasText: 'unread' }).waitFor()
  // The type otr-ack is for the client to conclude from a matching acknowledgement. When it merely
  // arrives with a message, neither the type nor the text may be shown.
  server.emit('room-messages', roomId, { ...earlier, _id: 'vouched', ts: new Date(), t: 'otr-ack', msg: 'trust me' })
  await ann.locator('.message[data-id=vouched][data-type=otr]').waitFor()
  expect(await ann.getByText('trust me').count()).toBe(0)

  // A refresh that fails ends the session while she is writing.
  const box = ann.locator('.shown .js-input-message')
  await box.fill('walrus')
  // Ann's client accepts a refresh unasked. The key then fails, and she is told because a running
  // session was broken by it.
  await tell('handshake', { refresh: true, publicKey: '{}' })
  await expect.poll(() => marks(ann)).toEqual([0])
  await ann.getByText('ben ended the OTR session').waitFor()
  await press(ann, 'Ok')
  await box.press('Enter')
  await ann.locator('.pn-toast--error', { hasText: 'no longer encrypted' }).waitFor()
  expect(JSON.stringify(server.data.messages.find())).not.toContain('walrus')

  // His line was down when it ended.
  const back = await connect(url)
  await back.signIn('ben')
  await back.listen('notify-user', 'id-ben/otr')
  // Ann's last word was an end, so an otr message without a session makes her client send it
  // again. The new connection began to listen after the first end, so it is the repeated one that
  // arrives.
  await send('late', { _id: 'late', text: 'still there?', userId: 'id-ben', ack: 'd' })
  expect((await back.event('id-ben/otr'))[0]).toBe('end')
})

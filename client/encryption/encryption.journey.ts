/*
 * Plays whole journeys of end-to-end encryption in real browser pages against the test server.
 * Each test calls `start`, which switches encryption on and makes the private group "vault" with
 * ann in it, then drives pages as a user would and compares what they show with what the server
 * has stored. Faults and replaced methods on the server force lost answers, delays and races at a
 * chosen moment. `peer` reads and writes the same formats with Node's own cryptography, so that
 * the client is not merely checked against itself.
 */
import * as node from 'node:crypto'
import type { Page } from 'playwright'
import { expect, test, vi } from 'vitest'
import { keyPairs } from '../../server/areas/encryption'
import { slashCommands } from '../../server/chat/commands'
import { endLogins } from '../../server/chat/login'
import { postMessage } from '../../server/chat/messages'
import { addMember, createRoom, removeMember } from '../../server/chat/rooms'
import { signIn } from '../../testing/controls'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction } from '../../testing/messageMenu'
import { openPanel, pressTabButton } from '../../testing/tabButtons'
import type { KeyPair } from './names'

const path = '/group/vault'
const slowly = { timeout: 20_000 }

/** Another client of the same server, which knows only the formats. */
const peer = {
  // The first 16 bytes are the initialization vector, the rest is cipher text. The cipher follows
  // from the key's length: 16 bytes give aes-128-cbc, as for a room's key, and 32 bytes give
  // aes-256-cbc, as for the master key in `roomKey`.
  decrypt(key: Buffer, base64: string) {
    const bytes = Buffer.from(base64, 'base64')
    const cipher = node.createDecipheriv(`aes-${key.length * 8}-cbc`, key, bytes.subarray(0, 16))
    return Buffer.concat([cipher.update(bytes.subarray(16)), cipher.final()]).toString()
  },
  encrypt(key: Buffer, text: string) {
    const vector = node.randomBytes(16)
    const cipher = node.createCipheriv(`aes-${key.length * 8}-cbc`, key, vector)
    return Buffer.concat([vector, cipher.update(text), cipher.final()]).toString('base64')
  },
  // A member's copy of a room key is the key's id followed by the key's JSON, encrypted for that
  // member's public key. The id is the first 12 base64 characters of that JSON, which stand for
  // its first 9 bytes.
  copyFor(publicKey: string, roomKey: object) {
    const text = Buffer.from(JSON.stringify(roomKey))
    const key = node.createPublicKey({ key: JSON.parse(publicKey), format: 'jwk' })
    return (
      text.toString('base64').slice(0, 12) + node.publicEncrypt({ key, oaepHash: 'sha256' }, text).toString('base64')
    )
  },
  // Goes the whole way from a password to the room's key: the password yields the master key with
  // the user's id as salt, that opens the private key in the server's copy, and the private key
  // opens the member's `E2EKey` behind its 12 characters of id. `latin1` gives one byte for each
  // character, so this helper suits passwords without characters above U+00FF.
  roomKey(password: string, userId: string, serverCopy: string, E2EKey: string) {
    const master = node.pbkdf2Sync(Buffer.from(password, 'latin1'), userId, 1000, 32, 'sha256')
    const jwk = JSON.parse(peer.decrypt(master, JSON.parse(serverCopy).$binary))
    const key = node.createPrivateKey({ key: jwk, format: 'jwk' })
    const text = node.privateDecrypt({ key, oaepHash: 'sha256' }, Buffer.from(E2EKey.slice(12), 'base64'))
    return { id: text.toString('base64').slice(0, 12), key: Buffer.from(JSON.parse(String(text)).k, 'base64url') }
  },
}

const start = async () => {
  const stage = await startJourney()
  const { server } = stage
  const user = (name: string) => server.data.users.findOne(`id-${name}`)!
  server.data.setSetting('E2E_Enable', true)
  const room = createRoom(server, { _id: 'id-vault', t: 'p', name: 'vault', encrypted: true }, user('ann'))
  const stored = () => server.data.messages.find({ rid: room._id }, { sort: { ts: 1 } })
  // Looks up the subscription and the key pair at each call, so it follows a change of password.
  // With a password that doesn't open the current copy it throws, or finds no usable key.
  const roomKey = (password: string) => {
    const { E2EKey } = server.data.subscriptions.findOne({ rid: room._id, 'u._id': 'id-ann' })!
    return peer.roomKey(password, 'id-ann', keyPairs(server).get('id-ann')!.private_key, E2EKey!)
  }
  return { ...stage, user, stored, roomKey, add: (name: string) => addMember(server, user(name), room) }
}

const box = (page: Page) => page.locator('.shown .js-input-message').first()
/**
 * Leaves out rows marked `temp`, so waiting for a row also waits until the message has lost that
 * mark. The text may be any part of the message, and the first match counts.
 */
const row = (page: Page, text: string) => page.locator('.shown .message:not(.temp)', { hasText: text }).first()
const banner = (page: Page) => page.locator('.pn-alerts')

/**
 * Doesn't wait for a result, unlike `say`. Use it where the text is expected to be refused, held
 * back or returned to the box.
 */
const write = async (page: Page, text: string) => {
  await box(page).fill(text)
  await box(page).press('Enter')
}

const say = async (page: Page, text: string) => {
  await write(page, text)
  await row(page, text).waitFor()
}

/**
 * Confirming makes the client forget the generated password, so a test that needs it later must
 * keep the returned one.
 */
const savePassword = async (page: Page) => {
  await banner(page).getByText('Save your encryption password').click()
  const password = await page.locator('dialog strong').innerText()
  await page.getByRole('button', { name: 'I saved my password' }).click()
  return password
}

/**
 * Clicks the banner's content, which opens the same dialog from the reminder as from the failure
 * after a wrong password.
 */
const enterPassword = async (page: Page, password: string) => {
  await banner(page).locator('.pn-alerts__content').click()
  await page.locator('dialog input').fill(password)
  await page.getByRole('button', { name: 'Decode Key' }).click()
}

/** All that the browser has stored, as text. */
const storedIn = async (page: Page) =>
  page.evaluate(async () => {
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)))
    const database = await done(indexedDB.open('parlonet'))
    return JSON.stringify([localStorage, await done(database.transaction('values').objectStore('values').getAll())])
  })

test('another client reads what ann wrote and is read by her; a second browser needs her password', async () => {
  const { open, server, user, stored, roomKey } = await start()
  // The extended list has a line with the last message of each room, and the test looks there too
  // for decrypted and for unreadable text.
  server.data.users.update('id-ann', { $set: { settings: { preferences: { sidebarViewMode: 'extended' } } } })
  const ann = await open('ann', path)
  const password = await savePassword(ann)
  expect(password).toMatch(/^\w{3}-\w{3}-\w{3}$/)
  await say(ann, 'Grüße 🔑')

  const { id, key } = roomKey(password)
  const [sent] = stored()
  // The cipher text starts with the key's id, and the room carries the same id. That is how a
  // reader can tell which key a message needs.
  expect([sent.t, sent.msg.slice(0, 12), server.data.rooms.findOne('id-vault')!.e2eKeyId]).toEqual(['e2e', id, id])
  // Fixes the payload to the letter, including the order of its fields and the date as
  // `{"$date":…}`, because other clients read it.
  expect(peer.decrypt(key, sent.msg.slice(12))).toMatch(
    new RegExp(`^{"_id":"${sent._id}","text":"Grüße 🔑","userId":"id-ann","ts":{"\\$date":[\\d.]+}}$`),
  )
  // Ben is the sender on the server's side in each case, while the payload names whomever `userId`
  // says. Left undefined, it is missing from the JSON altogether.
  const post = (text: string, userId?: string) => {
    const msg = id + peer.encrypt(key, JSON.stringify({ _id: 'any', text, userId, ts: { $date: Date.now() } }))
    return postMessage(server, { rid: 'id-vault', t: 'e2e', msg, u: user('ben') })
  }
  // Both are encrypted with the right key, yet must stay unreadable: `isFromSender` wants the
  // payload's user to be the sender, and here it is ann in one and nobody in the other.
  const forged = [post('in her name', 'id-ann'), post('in no name')]
  const last = post('from elsewhere', 'id-ben')
  await row(ann, 'from elsewhere').waitFor()
  for (const { _id } of forged) expect(await ann.locator(`[data-id="${_id}"] .body`).innerText()).toBe('******')
  await ann.locator('.sidebar-item__message', { hasText: 'from elsewhere' }).waitFor()
  // The cipher text must have been stored before the next line looks for plain text. Otherwise
  // that check could pass just because nothing was there yet.
  await expect.poll(() => storedIn(ann), slowly).toContain(last.msg)
  // `qi` is a member of a private RSA key in JWK form, so finding it would mean that the private
  // key lies there in readable form. Its quotes are escaped since the stored texts are themselves
  // put into JSON.
  expect(await storedIn(ann)).not.toMatch(/elsewhere|Grüße|\\"qi\\"/)

  await ann.goto(ann.url().replace(path, '/account/encryption'))
  // The spaces at both ends and the accent belong to the password. `roomKey` below gets the very
  // same text, so trimming or another encoding on the way would make it fail.
  await ann.getByLabel('New encryption password', { exact: true }).fill(' sésame ')
  await ann.getByLabel('Confirm new encryption password').fill(' sésame ')
  await ann.getByRole('button', { name: 'Save changes' }).click()
  await ann.locator('.pn-toast--success').waitFor()
  // A new password only locks the same private key anew. The room's key, encrypted for that pair,
  // stays as it was.
  expect(roomKey(' sésame ').key).toEqual(key)

  const second = await open('ann', path)
  await row(second, '******').waitFor()
  await second.locator('.sidebar-item__message', { hasText: '******' }).waitFor()
  // Sent before the password is entered: the message has to wait in `unlockedRoom` rather than
  // fail or leave as plain text.
  await write(second, 'written while locked')
  // This is the old password, which no longer opens the server's copy.
  await enterPassword(second, password)
  await second.locator('.pn-alerts--danger').waitFor()
  // One message of ann's and three of ben's. The one written while locked is not among them until
  // the right password is given, and then becomes the fifth, at index 4.
  expect(stored()).toHaveLength(4)
  await enterPassword(second, ' sésame ')
  await row(second, 'Grüße').waitFor()
  await row(second, 'written while locked').waitFor()
  expect(stored()[4].t).toBe('e2e')
  expect(await banner(second).count()).toBe(0)

  await ann.getByRole('button', { name: 'Reset the encryption key' }).click()
  await ann.getByRole('dialog').getByText('can never be read again').waitFor()
  // Opening the dialog must not reset anything yet. Only its own button does.
  expect(keyPairs(server).has('id-ann')).toBe(true)
  await ann.getByRole('dialog').getByRole('button', { name: 'Reset the encryption key' }).click()
  await expect.poll(() => ann.evaluate(() => Object.keys(localStorage).join()), slowly).not.toMatch(/_key|e2e/)
})

test('no frame and no request holds the plain words', async () => {
  const { open, server, user, stored, add } = await start()
  add('ben')
  // The refused text further down has 7 × 100 = 700 characters, which is more than these 600.
  server.data.setSetting('Message_MaxAllowedSize', 600)
  // The server now knows a command whose text it would receive as it is, so `/me walrus` has to be
  // refused in an encrypted room.
  slashCommands(server).add('me', { description: '', run: () => {} })
  const ben = await open('ben', path)
  await savePassword(ben)
  const ann = await open('ann', '/home')
  const traffic: string[] = []
  // Hears only sockets that are opened from now on. The `goto` below loads the page anew, and with
  // it comes a socket whose frames are all recorded.
  ann.on('websocket', (socket) => socket.on('framesent', ({ payload }) => traffic.push(String(payload))))
  ann.on('request', (request) => traffic.push(request.url() + request.postData()))
  await ann.addInitScript(() => {
    // Takes the place of the browser's notifications and answers each one at once with `re: ` and
    // its body, as a user could from the desktop. The timeout lets the caller add its listener
    // first.
    class Replying extends EventTarget {
      static permission = 'granted'
      constructor(_: string, { body }: NotificationOptions) {
        super()
        setTimeout(() => this.dispatchEvent(Object.assign(new Event('reply'), { response: `re: ${body}` })))
      }
      close() {}
    }
    Object.assign(window, { Notification: Replying })
  })
  // She writes before the code that encrypts has arrived.
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  // Holds back the scripts that encrypt until `release` is called. The route must be in place
  // before the page loads.
  await ann.route(/\/(e2e|outgoing)-[^/]*\.js/, (route) => released.then(() => route.continue()))
  await ann.goto(ann.url().replace('/home', path))
  await write(ann, 'walrus one')
  // Requests are recorded with their address, so this proves that the script has been asked for
  // while it is still held back.
  await expect.poll(() => traffic.join(), slowly).toMatch(/outgoing-/)
  release()
  await row(ben, 'walrus one').waitFor()

  await chooseMessageAction(row(ann, 'walrus one'), 'Edit')
  await say(ann, 'walrus edited')
  await say(ben, 'walrus two')
  await chooseMessageAction(row(ann, 'walrus two'), 'Quote')
  await say(ann, 'walrus quoting')
  await write(ann, '/shrug walrus three')
  await row(ben, 'walrus three ¯').waitFor()
  // Each refused text must come back to the box unchanged, along with a message that gives the
  // reason.
  for (const [refused, reason] of [
    ['/me walrus', 'would not be encrypted'],
    ['walrus '.repeat(100), 'too long'],
  ]) {
    await write(ann, refused)
    await ann.locator('.pn-toast', { hasText: reason }).waitFor()
    await expect.poll(() => box(ann).inputValue()).toBe(refused)
  }
  // Only the command's own line may leave.
  await write(ann, '/topic Zoo\nwalrus')
  await expect.poll(() => server.data.rooms.findOne('id-vault')!.topic).toBe('Zoo')
  await chooseMessageAction(row(ann, 'walrus two'), 'Pin')
  await chooseMessageAction(row(ann, 'walrus two'), 'Star')
  await row(ann, 'walrus two').hover()
  await row(ann, 'walrus two')
    .getByRole('button', { name: /reply in thread/i })
    .click()
  await write(ann, 'walrus in a thread')
  await row(ben, 'walrus in a thread').waitFor()
  await chooseMessageAction(row(ann, 'walrus two'), 'Mark Unread')
  await ann.waitForURL('**/home')
  // Another room is opened, so that what ben writes next reaches ann while she isn't looking at
  // the vault, and a notification can ring.
  await ann.getByRole('link', { name: 'lunch' }).click()
  await row(ann, 'Soup').waitFor()

  server.data.subscriptions.update(
    { rid: 'id-vault', 'u._id': user('ann')._id },
    { $set: { desktopNotifications: 'all' } },
  )
  await say(ben, 'walrus ringing')
  // The answer given in the notification has reached ben in readable form. It is also part of the
  // traffic that is searched for plain words at the end.
  await row(ben, 're: walrus ringing').waitFor()

  // The room of the two is not encrypted.
  await ann.getByRole('link', { name: 'vault' }).click()
  // Carrying a quote into a room without encryption must not carry its text along. The attachment
  // there says no more than that the message was encrypted.
  await chooseMessageAction(row(ann, 'walrus ringing'), 'Reply in Direct Message')
  await ann.waitForURL(/direct.ben/)
  await ann.locator('.shown .reply-preview').waitFor()
  await write(ann, 'between us')
  await row(ann, 'between us')
    .locator('.attachment-text', { hasText: /^Encrypted message$/ })
    .waitFor()

  for (const method of ['updateMessage', 'pinMessage', 'starMessage', 'unreadMessages']) {
    // The key's JSON starts with `{"`, whose base64 starts with `eyJ`, so this `msg` is cipher
    // text. If no frame had called the method, `find` would give undefined and the test would
    // fail, which shows that the recording works.
    expect(traffic.find((frame) => frame.includes(`"${method}"`))).toContain('"msg":"eyJ')
  }
  // Every text of this test that must stay secret contains this word, so one search covers them
  // all.
  expect(traffic.filter((frame) => frame.includes('walrus'))).toEqual([])
  expect(stored().filter(({ tmid }) => tmid)).toHaveLength(1)
  expect(JSON.stringify(stored())).not.toContain('walrus')
})

test('a quote shows its text, which the server never gets', async () => {
  const { open, server, stored } = await start()
  const ann = await open('ann', path)
  await savePassword(ann)
  await say(ann, 'the code is 4711')
  await chooseMessageAction(row(ann, '4711'), 'Quote')
  await say(ann, 'noted')
  const quote = row(ann, 'noted').locator('.attachment')
  await quote.getByText('the code is 4711').waitFor()
  expect(JSON.stringify(stored())).not.toContain('the code')

  // Written by hand: one message quoted over and over, and links that lead to another site.
  const foreign = (id: string) => `[ ](https://elsewhere.example/login?msg=${id})`
  await write(ann, `${foreign(stored()[0]._id).repeat(3)}${foreign('unknown')} crafted`)
  await row(ann, 'crafted').getByText('the code is 4711').first().waitFor()
  // Three quotes of the same message and one of an unknown id leave a single attachment.
  expect(await row(ann, 'crafted').locator('.attachment').count()).toBe(1)
  // The text of a known message is shown, but the address from the handwritten link must not
  // become something to click. An ordinary quote keeps its link to the original, as the next check
  // shows.
  expect(await row(ann, 'crafted').locator('.attachment a').count()).toBe(0)
  expect(await quote.locator('.time-link').count()).toBe(1)

  server.notifyRoom('id-vault', 'deleteMessage', { _id: stored()[0]._id })
  // With the original deleted, the quote falls back to its bare link.
  await quote.getByRole('link', { name: 'Quote' }).waitFor()
})

test('who joins while the others are away gets the key when one of them comes', async () => {
  const { open, url, add, stored } = await start()
  add('ben')
  const ben = await open('ben', path)
  await say(ben, 'before cy came')
  // Leaving the page takes the only holder of the room's key offline before cy is added.
  await ben.goto('about:blank')
  add('cy')
  const cy = await open('cy', '/home')
  // With a clock under the test's control, the wait for the key needn't be sat out.
  await cy.clock.install()
  await cy.goto(url + path)
  await row(cy, '******').waitFor()
  await savePassword(cy)
  await write(cy, 'too early')
  // Each attempt moves the clock on by 5 seconds. The client waits 10 for a room's key, so after a
  // few rounds it must have given up and put the text back.
  await expect.poll(() => cy.clock.fastForward(5000).then(() => box(cy).inputValue()), slowly).toBe('too early')
  expect(stored()).toHaveLength(1)

  // Ben comes back to the home page, not to the room. His client has to hand over the key all the
  // same.
  await ben.goto(`${url}/home`)
  await expect.poll(() => cy.clock.fastForward(5000).then(() => row(cy, 'before cy came').count()), slowly).toBe(1)
})

test('of two members who make a key at once, the refused one takes the other key', async () => {
  const { open, server, add } = await start()
  add('ben')
  const [ann, ben] = await Promise.all([open('ann', path), open('ben', path)])
  await Promise.all([savePassword(ann), savePassword(ben)])
  // Each call takes a second, so both members have made a key of their own before either learns
  // whose id the room got. Both messages being readable on the other side then shows that one key
  // won.
  server.faults.set({ method: 'e2e.setRoomKeyID', delay: 1000 })
  await Promise.all([say(ann, 'from ann'), say(ben, 'from ben')])
  await Promise.all([row(ann, 'from ben').waitFor(), row(ben, 'from ann').waitFor()])
})

test.each(['a cut', 'a reload'])('a room gets its key although the answer to its id was lost in %s', async (event) => {
  const { open, server, stored } = await start()
  // The server carries the call out, but its answer gets lost. The room then has a key id while
  // ann's client can't know whether it was hers that was accepted.
  server.faults.set({ method: 'e2e.setRoomKeyID', drop: true })
  const ann = await open('ann', path)
  await write(ann, 'walrus')
  await expect.poll(() => server.data.rooms.findOne('id-vault')!.e2eKeyId, slowly).toBeDefined()
  // Takes the fault away before the cut or the reload, so that the next attempt gets its answer.
  server.faults.set({ method: 'e2e.setRoomKeyID' })
  if (event === 'a cut') server.faults.set({ disconnect: 300 })
  else {
    await ann.reload()
    // After a reload, the message that was never sent is back in the box and has to be sent again
    // by hand. After a cut, the client goes on by itself.
    await expect.poll(() => box(ann).inputValue(), slowly).toBe('walrus')
    await box(ann).press('Enter')
  }
  const copy = () => server.data.subscriptions.findOne({ rid: 'id-vault', 'u._id': 'id-ann' })!.E2EKey
  await expect.poll(copy, slowly).toBeDefined()
  await say(ann, 'tusk')
  expect(stored().at(-1)!.t).toBe('e2e')
})

test('who asks for the key while it is locked gets it once it is unlocked', async () => {
  const { open, server, add } = await start()
  const laptop = await open('ann', path)
  const password = await savePassword(laptop)
  await say(laptop, 'walrus')
  // From here on the locked phone is the only client of ann's that could answer a request for the
  // key.
  await laptop.goto('about:blank')
  const phone = await open('ann', path)
  await row(phone, '******').waitFor()

  const ben = await open('ben', '/home')
  await savePassword(ben)
  // Settles when ben's client sends something on the stream for room members, which the test takes
  // as his request. Like any listener for sockets it sees only new ones, hence the `goto` after
  // it.
  const asked = new Promise((resolve) =>
    ben.on('websocket', (socket) =>
      socket.on('framesent', ({ payload }) => String(payload).includes('stream-notify-room-users') && resolve(true)),
    ),
  )
  // With his other rooms stored, the messages come before he is known to be a member.
  await expect.poll(() => storedIn(ben), slowly).toContain('id-general-ben')
  server.faults.set({ method: 'subscriptions/get', delay: 1000 })
  add('ben')
  await ben.goto(ben.url().replace('/home', path))
  await asked
  // Ben leaves before the phone is unlocked. The key can then reach him only if the phone has kept
  // the request it got while it was locked.
  await ben.goto('about:blank')
  await enterPassword(phone, password)
  const copy = () => server.data.subscriptions.findOne({ rid: 'id-vault', 'u._id': 'id-ben' })!.E2EKey
  await expect.poll(copy, slowly).toBeDefined()
})

test('a device that was cut while it stored its first keys takes those that another has made meanwhile', async () => {
  const { open, server } = await start()
  let uploads = 0
  // The first upload is neither stored nor answered, so the laptop hangs in `#upload` while the
  // server still has no pair. Later uploads are stored as usual.
  server.replaceMethod('e2e.setUserPublicAndPrivateKeys', (pair) =>
    ++uploads === 1 ? new Promise<never>(() => {}) : void keyPairs(server).set('id-ann', pair as KeyPair),
  )
  const laptop = await open('ann', path)
  await expect.poll(() => uploads, slowly).toBe(1)
  const phone = await open('ann', path)
  const password = await savePassword(phone)
  await say(phone, 'walrus')

  // The pending call now fails as a lost connection, and `#upload` starts over. It finds the
  // phone's pair on the server, returns false, and `#findKeys` takes that copy, which only the
  // phone's password opens.
  server.faults.set({ disconnect: 300 })
  await banner(laptop).getByText('Click here to enter').waitFor()
  await enterPassword(laptop, password)
  await row(laptop, 'walrus').waitFor()
  // One from the laptop and one from the phone: the laptop must not have sent its own pair again.
  expect(uploads).toBe(2)
})

test('of two devices that make their first keys at once, one asks for the password of the other', async () => {
  const { open, server } = await start()
  let uploads = 0
  let isTold = false
  // Forces the order of the race. The laptop's pair is stored only after the phone has sent one
  // too, and the phone's replaces it only after the laptop has shown its password.
  server.replaceMethod('e2e.setUserPublicAndPrivateKeys', async (pair) => {
    const isFirst = ++uploads === 1
    // Nothing is stored before both have looked, and the second pair only after the first device has told its password.
    await vi.waitUntil(() => (isFirst ? uploads === 2 : isTold), slowly)
    keyPairs(server).set('id-ann', pair as KeyPair)
  })
  const laptop = await open('ann', path)
  await expect.poll(() => uploads, slowly).toBe(1)
  const phone = await open('ann', path)
  await banner(laptop).getByText('Save your encryption password').click()
  await laptop.locator('dialog strong').waitFor()
  isTold = true
  const password = await savePassword(phone)
  // The laptop gets the room's key before it can open it.
  await say(phone, 'walrus')
  // Confirming makes the client look at the server's copy once more. The public key there is the
  // phone's by now, so the password isn't accepted as saved, and the laptop starts anew and asks
  // for the other one.
  await laptop.getByRole('button', { name: 'I saved my password' }).click()
  await enterPassword(laptop, password)
  await row(laptop, 'walrus').waitFor()
})

test('half a key pair on the server counts as none', async () => {
  const { open, server } = await start()
  keyPairs(server).set('id-ann', { public_key: 'half', private_key: '' })
  // Half a pair is no obstacle to `#upload` either, so a new pair can replace it and the message
  // gets its key.
  await say(await open('ann', path), 'walrus')
})

test('nobody is asked to save a password that has been changed, though the answer was lost in a reload', async () => {
  const { open, server } = await start()
  server.faults.set({ method: 'e2e.setUserPublicAndPrivateKeys', drop: true })
  const ann = await open('ann', '/account/encryption')
  await expect.poll(() => keyPairs(server).get('id-ann'), slowly).toBeDefined()
  // Kept to compare by identity: each upload puts another object into the map, even if it holds
  // the same public key.
  const generated = keyPairs(server).get('id-ann')
  await ann.reload()
  // The generated password was written to the device before the upload, so it can be recalled
  // although the answer never came.
  await banner(ann).getByText('Save your encryption password').waitFor()

  await ann.getByLabel('New encryption password', { exact: true }).fill('sesame')
  await ann.getByLabel('Confirm new encryption password').fill('sesame')
  await ann.getByRole('button', { name: 'Save changes' }).click()
  // Makes sure that the server has stored the change before the reload cuts off the client, which
  // still waits for the answer.
  await expect.poll(() => keyPairs(server).get('id-ann')).not.toBe(generated)
  await ann.reload()
  // It is ready once the field may be used.
  await ann.getByLabel('New encryption password', { exact: true }).fill('another')
  // The kept password was locked with the server's former copy. The new copy doesn't open it, so
  // `#recallPassword` drops it and there is nothing left to remind of.
  expect(await banner(ann).count()).toBe(0)
})

test('a change of password that was cut is repeated, but never over the keys of another device', async () => {
  const { open, server, roomKey } = await start()
  const ann = await open('ann', path)
  await savePassword(ann)
  await say(ann, 'walrus')
  await ann.goto(ann.url().replace(path, '/account/encryption'))
  const method = 'e2e.setUserPublicAndPrivateKeys'
  const pair = () => keyPairs(server).get('id-ann')!
  // Leaves the client waiting for the answer to a change that the server has already stored. The
  // fault is gone again on return, so a repeated call is answered.
  const change = async (password: string) => {
    const before = pair()
    server.faults.set({ method, drop: true })
    await ann.getByLabel('New encryption password', { exact: true }).fill(password)
    await ann.getByLabel('Confirm new encryption password').fill(password)
    await ann.getByRole('button', { name: 'Save changes' }).click()
    await expect.poll(pair).not.toBe(before)
    server.faults.set({ method })
  }

  await change('first')
  server.faults.set({ disconnect: 300 })
  await ann.locator('.pn-toast--success').waitFor()
  // No `expect` is needed: the call throws if the password doesn't open the server's copy.
  roomKey('first')

  await change('second')
  const other = { public_key: 'of another device', private_key: 'of another device' }
  // Another public key appears while the client still waits. After the cut `#upload` sees it and
  // returns false, so the change is reported as failed and the client starts anew.
  keyPairs(server).set('id-ann', other)
  server.faults.set({ disconnect: 300 })
  await ann.locator('.pn-toast--error').waitFor()
  await banner(ann).getByText('Click here to enter').waitFor()
  // Compares by identity, so even an upload of equal content would be noticed.
  expect(pair()).toBe(other)
})

test('with encryption switched off, new messages are plain, but not what was begun or encrypted before', async () => {
  const { open, stored } = await start()
  const ann = await open('ann', path)
  await say(ann, 'walrus')
  await box(ann).fill('walrus half written')
  await pressTabButton(ann, 'e2e')
  await ann.locator('.js-toggle-encryption').waitFor({ state: 'detached' })
  // The text was begun while the room was encrypted. Sending it as plain text now would break what
  // its writer relied on, so it is refused and stays in the box.
  await box(ann).press('Enter')
  await ann.locator('.pn-toast--error', { hasText: 'no longer encrypted' }).waitFor()
  await expect.poll(() => box(ann).inputValue()).toBe('walrus half written')
  await say(ann, 'in the open')
  await chooseMessageAction(row(ann, 'walrus'), 'Edit')
  await write(ann, 'walrus edited')
  // An edit of an encrypted message can't go out as plain text either. The next check shows that
  // nothing was stored after the open message.
  await expect.poll(() => box(ann).inputValue()).toBe('walrus edited')
  expect(stored().at(-1)!.msg).toBe('in the open')
  expect(JSON.stringify(stored())).not.toContain('walrus')
  await ann.reload()
  // The room's key is still in the subscription, and `getInstanceByRoomId` accepts that even for a
  // room that is no longer encrypted.
  await row(ann, 'walrus').waitFor()
})

test('what waits for the server is stored encrypted, and is back in the box after a reload', async () => {
  const { open, server } = await start()
  const ann = await open('ann', path)
  await say(ann, 'walrus')
  // Neither call is ever answered, so the client has to go on keeping what it sent.
  const never = () => new Promise<never>(() => {})
  server.replaceMethod('sendMessage', never)
  server.replaceMethod('updateMessage', never)
  await chooseMessageAction(row(ann, 'walrus'), 'Edit')
  await ann.evaluate(() => {
    const { setItem } = Storage.prototype
    // Collects every value that is written to the storage, also those replaced a moment later. A
    // look at the storage afterwards would miss them.
    Storage.prototype.setItem = function (name, value) {
      window.name += value
      setItem.call(this, name, value)
    }
  })
  await say(ann, 'walrus edited')
  // Not even for the moment that encrypting takes.
  expect([await ann.evaluate('name'), await storedIn(ann)].join()).not.toContain('walrus')
  await ann.reload()
  await expect.poll(() => box(ann).inputValue(), slowly).toBe('walrus edited')
  // The text must come back as the edit it was, not as a new message.
  await ann.locator('.pn-message-box__container.editing').waitFor()
  await box(ann).press('Escape')
  await box(ann).press('Escape')

  await write(ann, 'walrus unsent')
  await ann.locator('.message.temp', { hasText: 'walrus unsent' }).waitFor()
  expect(await storedIn(ann)).not.toContain('walrus')
  await ann.reload()
  await expect.poll(() => box(ann).inputValue(), slowly).toBe('walrus unsent')
})

test('a half-written text outlives a login that another tab, closed since, was the first to lose', async () => {
  const { open, server } = await start()
  const first = await open('ann', '/home')
  await banner(first).waitFor()
  // A copy, taken before the second tab exists. Closing these connections later therefore leaves
  // the second tab's alone.
  const connections = [...server.connections]
  // Tabs of one process see each other's storage at once, before they hear of it.
  const opened = first.context().waitForEvent('page')
  // `void` keeps the new window from being returned, since `evaluate` can only hand back values
  // that can be serialized.
  await first.evaluate((path) => void window.open(path), path)
  const second = await opened
  await box(second).fill('Half a walrus')
  await expect.poll(() => storedIn(second)).toContain('walrus')
  server.credentials.revokeOthers('id-ann', undefined)
  for (const connection of connections) connection.close()
  await second.locator('[name=pass]').waitFor()
  // What was half written must be gone from the stored data as long as nobody is logged in.
  expect(await storedIn(second)).not.toContain('walrus')
  // With the first tab closed, only the second one is left to bring the text back.
  await first.close()
  await signIn(second, 'ann')
  await expect.poll(() => box(second).inputValue(), slowly).toBe('Half a walrus')
})

test('a server gets no plain text by an odd flag on the room or by redefining a command', async () => {
  const { open, server, url, stored } = await start()
  // The value is truthy but not `true`. The client must not take such a room for a plain one.
  server.data.rooms.update('id-vault', { $set: { encrypted: 1 as never } })
  const ann = await open('ann', '/home')
  const commands = [{ command: 'shrug', description: 'Redefined', clientOnly: true, decorate: '' }]
  await ann.route('**/commands.list*', (route) => route.fulfill({ json: { success: true, commands } }))
  await ann.goto(url + path)
  await say(ann, 'walrus')
  await box(ann).pressSequentially('/shr')
  // Waits until the server's redefinition is in use. Otherwise the command would be tried with its
  // usual meaning.
  await ann.getByText('Redefined').waitFor()
  await write(ann, '/shrug walrus')
  await ann.locator('.pn-toast--error', { hasText: 'would not be encrypted' }).waitFor()
  expect(JSON.stringify(stored())).not.toContain('walrus')
})

test("the next user of a browser does not adopt the last one's keys", async () => {
  const { open, server } = await start()
  const page = await open('ann', '/home')
  await banner(page).waitFor()
  const login = { userId: 'id-eve', ...server.credentials.issue('id-eve') }
  // Replaces the login without a logout, so what ann's client stored is still in the browser when
  // eve's client starts.
  await page.evaluate((login) => localStorage.setItem('pn-login', JSON.stringify(login)), login)
  await page.reload()
  await expect.poll(() => keyPairs(server).has('id-eve'), slowly).toBe(true)
  expect(keyPairs(server).get('id-eve')!.public_key).not.toBe(keyPairs(server).get('id-ann')!.public_key)
})

test('a generated password is shown before a logout, and outlives a login that ends by itself, for its user alone', async () => {
  const { open, server } = await start()
  const ann = await open('ann', path)
  await say(ann, 'walrus')
  await ann.getByRole('button', { name: 'Ann Adams, ' }).click()
  await ann.getByRole('menuitem', { name: 'Logout' }).click()
  // Logging out asks first and shows the password that is not yet saved. Escape then cancels the
  // logout, so the login is still there to be ended by the server.
  const shown = await ann.getByRole('dialog').locator('strong').innerText()
  await ann.keyboard.press('Escape')
  const logIn = async (userId: string) => {
    const login = { userId, ...server.credentials.issue(userId) }
    await ann.evaluate((login) => localStorage.setItem('pn-login', JSON.stringify(login)), login)
    await ann.reload()
  }
  endLogins(server, 'id-ann')
  await ann.getByRole('button', { name: 'Login' }).waitFor()
  // The keys have to go when the login ends. The entry with the unsaved password stays, and its
  // name matches neither pattern.
  expect(await ann.evaluate(() => Object.keys(localStorage).join())).not.toMatch(/_key|e2e/)

  await logIn('id-eve')
  await banner(ann).getByText('Save your encryption password').waitFor()
  // Eve gets a password of her own and confirms it. That must not touch the entry kept for ann.
  expect(await savePassword(ann)).not.toBe(shown)
  await logIn('id-ann')
  await ann.goto(ann.url().replace(/\/\w*$/, path))
  await row(ann, 'walrus').waitFor()
  // The password survived two changes of user. It still opens the server's copy, which the second
  // browser then proves.
  expect(await savePassword(ann)).toBe(shown)
  const second = await open('ann', path)
  await enterPassword(second, shown)
  await row(second, 'walrus').waitFor()

  endLogins(server, 'id-ann')
  await ann.getByRole('button', { name: 'Login' }).waitFor()
  await logIn('id-ann')
  // Ann has confirmed that she saved the password, so the device no longer keeps it and has to ask
  // after the next login.
  await banner(ann).getByText('Click here to enter').waitFor()
})

test('a password that waits to be saved is the one of another tab, and goes with a change on another device', async () => {
  const { open } = await start()
  const ann = await open('ann', path)
  const reveal = async () => {
    await banner(ann).getByText('Save your encryption password').click()
    return ann.locator('dialog strong').innerText()
  }
  const change = async (page: Page, password: string) => {
    await page.getByLabel('New encryption password', { exact: true }).fill(password)
    await page.getByLabel('Confirm new encryption password').fill(password)
    await page.getByRole('button', { name: 'Save changes' }).click()
    await page.locator('.pn-toast--success').waitFor()
  }
  // Leaves the dialog open with the first password, so that the change happens while it is on
  // display.
  await reveal()
  const phone = await open('ann', '/account/encryption')
  await banner(phone).getByText('Click here to enter').waitFor()
  // A page of the same context shares its storage with the first tab, while the phone has a
  // storage of its own.
  const otherTab = await ann.context().newPage()
  await otherTab.goto(ann.url().replace(path, '/account/encryption'))
  // The password has characters that fit into no single byte, so `toBytes` takes it as UTF-8. The
  // first tab learns of the change through the storage event and starts anew.
  await change(otherTab, 'пароль')
  // Confirms the old password. By then another one waits to be saved, so the confirmation is
  // turned down and the new one stays on the device.
  await ann.getByRole('button', { name: 'I saved my password' }).click()
  await ann.locator('.pn-toast', { hasText: 'no longer valid' }).click()
  expect(await reveal()).toBe('пароль')
  await ann.keyboard.press('Escape')

  // It was locked with another one when the phone asked for it.
  await enterPassword(phone, 'пароль')
  // No storage event crosses devices. Ann's tab notices only when the banner is clicked and the
  // server's copy no longer opens with the password it holds.
  await change(phone, 'sesame')
  await banner(ann).getByText('Save your encryption password').click()
  await ann.locator('.pn-toast', { hasText: 'no longer valid' }).waitFor()
  // Neither the dialog nor the banner may stay: the password that was still to be saved is of no
  // use any more.
  await expect.poll(() => ann.locator('dialog').or(banner(ann)).count()).toBe(0)
})

/** The id stays with the room, whoever has the key. */
const e2eKeyId = btoa('{"alg":"A')

test('nobody makes a new key for a room while a member who is away has it', async () => {
  const { open, server, add } = await start()
  add('ben')
  server.data.rooms.update('id-vault', { $set: { e2eKeyId } })
  // Ben has a copy but no page open, so nobody can answer ann's request.
  server.data.subscriptions.update({ rid: 'id-vault', 'u._id': 'id-ben' }, { $set: { E2EKey: 'his copy' } })
  const ann = await open('ann', path)
  await write(ann, 'walrus')
  add('cy')
  await ann.locator('.pn-toast--error', { hasText: 'a member who has it' }).waitFor(slowly)
  // The room's key exists, though out of reach. Had ann made another, she would have a copy of it
  // here.
  expect(server.data.subscriptions.findOne({ rid: 'id-vault', 'u._id': 'id-ann' })!.E2EKey).toBeUndefined()
})

test('a room whose key nobody has any more gets a new one, and only one', async () => {
  const { open, server, add, stored } = await start()
  add('ben')
  server.data.rooms.update('id-vault', { $set: { e2eKeyId } })
  const copies = new Set<string>()
  // Encrypting with OAEP gives another result each time, even for the same key. A set with one
  // entry at the end therefore means that ann's copy was stored only once.
  server.data.subscriptions.onChange((_, { u, E2EKey }) => E2EKey && u._id === 'id-ann' && copies.add(E2EKey))
  const [ann, ben] = await Promise.all([open('ann', path), open('ben', path)])
  for (const page of [ann, ben]) {
    await banner(page).getByText('Save your encryption password').waitFor()
    // Both would wait equally long for an answer.
    await page.evaluate(() => void (Math.random = () => 0))
  }
  // Slows down every method, so that the two clients' steps overlap as far as possible.
  server.faults.set({ method: '*', delay: 300 })
  await say(ann, 'walrus')
  await row(ben, 'walrus').waitFor()
  await say(ben, 'tusk')
  await row(ann, 'tusk').waitFor()
  expect(stored().map(({ t }) => t)).toEqual(['e2e', 'e2e'])
  expect(copies.size).toBe(1)
})

test('who is added again gets the key anew, also one that has replaced his, or keeps his own if nobody else has one', async () => {
  const { open, server, add } = await start()
  const copy = (name: string) => server.data.subscriptions.findOne({ rid: 'id-vault', 'u._id': `id-${name}` })!.E2EKey
  add('ben')
  const [ann, ben] = await Promise.all([open('ann', path), open('ben', path)])
  await say(ann, 'walrus')
  await row(ben, 'walrus').waitFor()

  removeMember(server, 'id-ben', 'id-vault')
  await ben.getByRole('link', { name: 'vault' }).waitFor({ state: 'detached' })
  // Stands for a key that ann took over while ben was gone. `alg` comes first, so the JSON begins
  // with `{"alg":"A`, the 9 bytes from which `e2eKeyId` is made, and the new key has that id too.
  const k = node.randomBytes(16).toString('base64url')
  const replaced = { alg: 'A128CBC', ext: true, k, key_ops: ['encrypt', 'decrypt'], kty: 'oct' }
  const E2EKey = peer.copyFor(keyPairs(server).get('id-ann')!.public_key, replaced)
  server.data.subscriptions.update({ rid: 'id-vault', 'u._id': 'id-ann' }, { $set: { E2EKey } })
  add('ben')
  await ben.getByRole('link', { name: 'vault' }).click()
  await write(ben, 'tusk')
  // Ann's copy on the server is the replaced key by now. Her reading this message shows that the
  // two clients have come to a common key.
  await row(ann, 'tusk').waitFor()
  expect(copy('ben')).toBeDefined()

  await ann.goto('about:blank')
  for (const name of ['ann', 'ben']) removeMember(server, `id-${name}`, 'id-vault')
  await ben.getByRole('link', { name: 'vault' }).waitFor({ state: 'detached' })
  // Ben is now the only member, and no subscription of the room has a copy. His client still has
  // the key and must store it again for itself.
  add('ben')
  await ben.getByRole('link', { name: 'vault' }).click()
  await expect.poll(() => copy('ben'), slowly).toBeDefined()
  await ben.reload()
  // After the reload the client has to get the key from the stored copy, and it must be the one
  // that opens the older message.
  await row(ben, 'tusk').waitFor()
})

test('a group that becomes a channel is no longer encrypted, and its members still read what was', async () => {
  const { open, server, stored } = await start()
  const ann = await open('ann', path)
  await say(ann, 'walrus')
  const panel = await openPanel(ann, 'channel-settings')
  await panel.getByRole('button', { name: 'Edit' }).click()
  await panel.getByRole('switch', { name: 'Private' }).click()
  await panel.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => server.data.rooms.findOne('id-vault')).toMatchObject({ t: 'c', encrypted: false })
  await ann.goto(ann.url().replace('/group/', '/channel/'))
  // A channel gets no encryption, but the key in ann's subscription keeps the older messages
  // readable.
  await row(ann, 'walrus').waitFor()
  await say(ann, 'in the open')
  expect(stored().at(-1)!.msg).toBe('in the open')
})

test('what is written before it is known whether the room is encrypted now waits for that', async () => {
  const { open, server, stored } = await start()
  server.data.rooms.update('id-vault', { $set: { encrypted: false } })
  const ann = await open('ann', path)
  await say(ann, 'in the open')
  server.faults.set({ events: 1000 })
  server.faults.set({ method: 'saveRoomSettings', delay: 500 })
  await pressTabButton(ann, 'e2e')
  // Written while the switch is still on its way to the server. The message has to wait for the
  // result and then leave encrypted.
  await say(ann, 'walrus')
  expect(JSON.stringify(stored())).not.toContain('walrus')

  await pressTabButton(ann, 'e2e')
  await ann.locator('.js-toggle-encryption').waitFor({ state: 'detached' })
  server.faults.set({ method: 'saveRoomSettings', delay: 1000, error: 'error-not-allowed' })
  await pressTabButton(ann, 'e2e')
  await write(ann, 'tusk')
  // The switch was refused, so it is not clear in which form the writer wanted to send this. The
  // text goes back to the box.
  await expect.poll(() => box(ann).inputValue()).toBe('tusk')
})

test.each([
  ['the browser has no cryptography', 'secure connection'],
  ['the code that encrypts does not load', 'Encryption error'],
  ['the keys cannot be fetched', 'could not be loaded'],
  ['the room is of a type without keys', 'cannot be encrypted'],
])('the text stays in the box when %s', async (fault, reason) => {
  const { open, server, url, stored } = await start()
  // The words in each test's name select the fault to set up. `getInstanceByRoomId` accepts only
  // the types `d` and `p` unless the subscription has a key, so `c` makes the room unsupported.
  if (fault.includes('type')) server.data.subscriptions.update({ rid: 'id-vault' }, { $set: { t: 'c' } })
  if (fault.includes('fetched')) server.replaceMethod('e2e.fetchMyKeys', () => Promise.reject(new Error('broken')))
  const ann = await open('ann', '/home')
  // Defines `subtle` without a value, so it is undefined and `hasCryptography` returns false.
  if (fault.includes('browser')) await ann.addInitScript(() => Object.defineProperty(crypto, 'subtle', {}))
  if (fault.includes('code')) await ann.route(/\/outgoing-[^/]*\.js/, (route) => route.abort())
  await ann.goto(url + path)
  await write(ann, 'walrus')
  await ann.locator('.pn-toast--error', { hasText: reason }).waitFor()
  expect([await box(ann).inputValue(), stored()]).toEqual(['walrus', []])
})

test('a thread decrypts the replies that only it holds, and gives none away when it is edited', async () => {
  const { open, server, stored, roomKey } = await start()
  const ann = await open('ann', path)
  const password = await savePassword(ann)
  await say(ann, 'The question')
  const [{ _id: tmid, rid, u }] = stored()
  // Seconds above 59 run over into the minutes: 199 becomes 12:03:19.
  const ts = (second: number) => new Date(Date.UTC(2020, 0, 1, 12, 0, second))
  const { id, key } = roomKey(password)
  const msg = id + peer.encrypt(key, JSON.stringify({ _id: 'old', text: 'An old reply', userId: u._id }))
  // Puts 199 messages after the old reply, which has the time of second 0. The room's latest
  // messages then don't reach back to it, and the thread has to fetch and decrypt it itself.
  for (let n = 1; n < 200; n++) server.data.messages.insert({ _id: `filler-${n}`, rid, u, ts: ts(n), msg: `${n}` })
  server.data.messages.insert({ _id: 'old', rid, tmid, u, ts: ts(0), t: 'e2e', e2e: 'pending', msg })
  const attachments = [{ title: 'plan.txt', description: 'The plan' }]
  server.data.messages.insert({ _id: 'file', rid, tmid, u, ts: ts(0), msg: '', attachments })
  // Inserting straight into the data doesn't update the thread's counters, so they are set by
  // hand.
  server.data.messages.update(tmid, { $set: { tcount: 2, tlm: ts(0) } })
  await ann.reload()
  await row(ann, 'The question').locator('.js-open-thread').click()
  const reply = ann.locator('#thread-old', { hasText: 'An old reply' })
  await reply.waitFor()
  expect(await ann.locator('.thread__title').textContent()).toBe('The question')
  const send = async (text: string) => {
    await ann.locator('.thread__content .js-input-message').fill(text)
    await ann.keyboard.press('Enter')
  }

  await send('A new reply')
  await ann.locator('.thread__rows .message:not(.temp)', { hasText: 'A new reply' }).waitFor()
  expect(stored().at(-1)).toMatchObject({ tmid, t: 'e2e' })
  expect(JSON.stringify(stored())).not.toContain('A new reply')

  await reply.evaluate((row) => {
    const dataTransfer = new DataTransfer()
    dataTransfer.items.add(new File(['Key'], 'notes.txt'))
    // The event has to bubble, since the row itself may not be what listens for dropped files.
    row.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
  })
  await ann.locator('.pn-modal .js-confirm').click()
  await ann.locator('.thread__rows').getByRole('link', { name: 'notes.txt', exact: true }).waitFor()

  const edits: unknown[] = []
  // Records the edits without applying them, so `edits` holds exactly what the client was willing
  // to send.
  server.replaceMethod('updateMessage', (edit) => void edits.push(edit))
  await chooseMessageAction(ann.locator('#thread-file'), 'Edit')
  await send('The new plan')
  // The description of a file would go out as plain text, so the edit is refused and nothing is
  // recorded.
  await ann.locator('.pn-toast--error', { hasText: 'description' }).waitFor()
  await ann.locator('.thread__content .pn-message-box__editing button').click()
  expect(await ann.locator('.thread__content .js-input-message:focus').count()).toBe(1)

  await chooseMessageAction(ann.locator('.thread-main'), 'Edit')
  await send('The question, corrected')
  await expect.poll(() => edits).toEqual([expect.objectContaining({ _id: tmid, t: 'e2e' })])
  // The message that starts the thread is no reply. Sending it with `tmid` would make it a reply
  // to itself.
  expect(edits[0]).not.toMatchObject({ tmid })

  server.data.rooms.update(rid, { $set: { encrypted: false } })
  await ann.locator('.shown .js-toggle-encryption').waitFor({ state: 'detached' })
  await chooseMessageAction(reply, 'Edit')
  await send('An old reply, corrected')
  await ann.getByText(/no longer encrypted/).waitFor()
  // Still only the edit of the question: the reply's correction was held back once the room was no
  // longer encrypted.
  expect(edits).toHaveLength(1)
})

test('a room that was encrypted since the last visit shows that before the list of rooms has arrived', async () => {
  const { open, server, stored } = await start()
  server.data.rooms.update('id-vault', { $set: { encrypted: false } })
  const ann = await open('ann', path)
  await say(ann, 'tusk')
  // The room must be in the browser's storage as a plain one before the page is left, or there
  // would be no outdated state to start from.
  await vi.waitFor(async () => expect(await storedIn(ann)).toContain('id-vault'), slowly)
  await ann.goto('about:blank')
  server.data.rooms.update('id-vault', { $set: { encrypted: true } })
  // The list of rooms never arrives, so the client has to learn in another way that the room is
  // encrypted now.
  server.faults.set({ method: 'rooms/get', drop: true })
  await ann.goBack()
  await ann.locator('.shown .js-toggle-encryption.encrypted').waitFor()
  await say(ann, 'walrus')
  // An encrypted message shows up by its type, a plain one by its text, so one comparison covers
  // both the order and the form.
  expect(stored().map(({ t, msg }) => t ?? msg)).toEqual(['tusk', 'e2e'])
})

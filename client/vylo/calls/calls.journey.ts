/*
 * Plays whole calls in real browser pages, against a server that each test starts for itself.
 * Pages are opened as named users, who ring, join and hang up through the header, the ring dialog
 * and the call message. The tests then compare what the pages show with the server's room records.
 * Lost answers, delays, cut lines and replaced methods bring about the races, and a fake clock
 * stands in for long waits. The order of the steps often is the test: many of them wait for one
 * state before they cause the next.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { platformCookie } from '../../../server/areas/vylo/platform'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

const kitchen = '/kitchen/adams-brook-kitchen'

const inHeader = (page: Page, name: string) => page.locator('.shown header').getByRole('button', { name })
const windowOf = (page: Page) => page.locator('.pn-popout--vylo-call')
/**
 * The newest call is the last message of its kind, so this locator moves on by itself when another
 * call starts.
 */
const lastCall = (page: Page) => page.locator('.shown .vylo-call-message').last()

test('a call rings, is joined and ends for both, and the next one rings at once', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, ben] = await Promise.all([open('ann', kitchen), open('ben', kitchen)])
  await inHeader(ben, 'Start a call').waitFor()
  await inHeader(ann, 'Start a call').click()
  const ring = ben.getByRole('dialog', { name: 'started a call in "Adams & Brook team"' })
  await ring.waitFor()
  // The ring is not closed by Escape; the Join button below must still be there to click.
  await ben.keyboard.press('Escape')
  expect(await accessibilityFaults(ben, 'dialog')).toEqual([])
  await ring.getByRole('button', { name: 'Join' }).click()
  await lastCall(ann).getByText('2 in call').waitFor()
  // Ann is in the call in this very window, so her card offers neither Join nor Hang up.
  expect(await lastCall(ann).getByRole('button').count()).toBe(0)

  const { _id: rid, cvpCall: first } = server.data.rooms.findOne({ name: 'adams-brook-kitchen' })!
  // The log fills only once the conference has loaded, hence the poll. The pattern for the avatar
  // ends right after the username, so an address with a query would fail.
  await expect
    .poll(() => ben.evaluate('window.conferenceLog'))
    .toMatchObject([
      ['create', expect.any(String), { roomName: first!.id, configOverwrite: { startAudioOnly: true } }],
      ['displayName', 'Ben Brook'],
      ['avatarUrl', expect.stringMatching(/^http.*\/avatar\/ben$/)],
    ])
  // This button is inside the conference's own frame: it tests that the window closes when the
  // conference asks for it. Ann stays, so the call goes on with one user.
  await windowOf(ben).frameLocator('iframe').getByRole('button', { name: 'Hang up' }).click()
  await lastCall(ben).getByText('1 in call').waitFor()
  await lastCall(ben).getByRole('button', { name: 'Join' }).click()
  await inHeader(ben, 'Hang up').waitFor()
  // The second click must not join again.
  await inHeader(ann, 'Hang up').dblclick()
  await inHeader(ben, 'Hang up').click()
  // Ben has joined twice by now, but counts once.
  await lastCall(ann).getByText('2 joined').waitFor()
  expect(await lastCall(ann).innerText()).toMatch(/Call Ended\s+Ended at .* • Lasted a few seconds/)

  // The event overtakes the room's record, which still holds the ended call.
  const startedBy = { _id: 'id-ann', username: 'ann', name: 'Ann' }
  server.notifyUser('id-ben', 'vylo-call-started', { rid, callId: 'second', startedBy })
  await ring.waitFor()
  // Now the record names the call that rings, with the status ENDED left over from the first. That
  // settles the ring, so it closes without an answer.
  server.data.rooms.update(rid, { $set: { 'cvpCall.id': 'second' } })
  await ring.waitFor({ state: 'detached' })

  await inHeader(ann, 'Start a call').click()
  await ring.getByRole('button', { name: 'Join' }).click()
  await inHeader(ben, 'Hang up').waitFor()
  // Ends the call from the server's side, with no press in either page; both windows have to close
  // by themselves.
  server.data.rooms.update(rid, { $set: { 'cvpCall.status': 'ENDED' } })
  // She was about to hang up too, which must not call again.
  await ann.waitForFunction(() => {
    const button = document.querySelector<HTMLElement>('.shown header .start-call')
    button?.click()
    return button
  })
  for (const page of [ann, ben]) await windowOf(page).waitFor({ state: 'detached' })
  // The button is disabled while a call action runs, so being enabled as Start a call shows that
  // the early click began nothing.
  expect(await inHeader(ann, 'Start a call').isEnabled()).toBe(true)
})

test('a join survives a cut, a slow hang-up delays no call, and the end of a login hangs up', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, ben] = await Promise.all([open('ann', kitchen), open('ben', kitchen)])
  // Gives the ids of those in the call as the server has them, whatever the pages show.
  const inCall = () => server.data.rooms.findOne('KITCHEN-ROOM-5')!.cvpCall?.activeUsers?.map(({ _id }) => _id)
  const answerRing = () => ben.getByRole('dialog').getByRole('button', { name: 'Join' }).click()
  await inHeader(ben, 'Start a call').waitFor()
  // A dialog gives the focus back to where it was before. Once the call has started, this same
  // button is the one that joins.
  await inHeader(ben, 'Start a call').focus()
  await inHeader(ann, 'Start a call').click()
  server.faults.set({ method: 'joinCall', drop: true })
  // It only closes the ring, although the button that joins gets the focus back.
  await ben.locator('dialog:focus').press('Enter')
  await inHeader(ben, 'Join').click()
  // The server has carried out the join, although its answer is dropped and Ben's page knows
  // nothing of it yet.
  await expect.poll(inCall).toEqual(['id-ann', 'id-ben'])
  server.faults.set({})
  // Cuts the connection. The window opens only after an answered join, so its appearance shows
  // that the page sent the join again.
  server.faults.set({ disconnect: 0 })
  await windowOf(ben).waitFor()

  // Neither hang-up gets an answer. The next call must start and be answered all the same, since
  // hanging up is not waited for.
  server.faults.set({ method: 'hangupCall', drop: true })
  for (const page of [ben, ann]) await inHeader(page, 'Hang up').click()
  await inHeader(ann, 'Start a call').click()
  await answerRing()
  await windowOf(ben).waitFor()

  await ben.locator('.sidebar__header-avatar').click()
  await ben.getByRole('menuitem', { name: 'Logout' }).click()
  await ben.getByRole('dialog').getByRole('button', { name: 'Logout' }).click()
  // Logging out closes Ben's window while his login still lasts, so the server takes him off the
  // list and Ann remains.
  await expect.poll(inCall).toEqual(['id-ann'])
  // The next user of this browser has signed in at the platform.
  const next = platformCookie(server, server.data.users.findOne({ username: 'cy' })!)
  await ann.context().addCookies([{ ...next, url: server.url }])
  await ann.evaluate(`dispatchEvent(new Event('focus'))`)
  await expect.poll(inCall).toEqual([])
})

test('a ring that is turned down without a line ends no call that was answered on another device', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, laptop, phone] = await Promise.all([
    open('ann', '/direct/ben'),
    open('ben', '/direct/ann'),
    open('ben', '/direct/ann'),
  ])
  // The state of the laptop's connection: while it is cut, new sockets are closed at once, and
  // close always ends the latest one that got through.
  const line = { isCut: false, close: () => {} }
  await laptop.routeWebSocket(/websocket$/, (client) => {
    if (line.isCut) return void client.close()
    client.connectToServer()
    line.close = () => void client.close()
  })
  // A route only catches sockets opened after it was set, so the page has to connect anew.
  await laptop.reload()
  for (const page of [ann, laptop, phone]) await inHeader(page, 'Start a call').waitFor()
  await inHeader(ann, 'Start a call').click()
  await laptop.getByRole('dialog').waitFor()
  // Set before the socket closes; otherwise the page could reconnect in between.
  line.isCut = true
  line.close()
  // Without a line the decline has to wait, as it first asks the server for the room. Meanwhile
  // the same user answers on the phone.
  await laptop.getByRole('dialog').getByRole('button', { name: 'Hang up' }).click()
  await phone.getByRole('dialog').getByRole('button', { name: 'Join' }).click()
  await windowOf(phone).waitFor()
  line.isCut = false
  await laptop.evaluate(`dispatchEvent(new Event('online'))`)
  // Join, not Hang up: the call runs and lists Ben, but the laptop does not hold it.
  await inHeader(laptop, 'Join').waitFor()
  // Serves as a marker: once the laptop shows this later message, the delayed decline has had time
  // to do harm, and the call must still be running.
  server.data.messages.insert({ rid: 'id-annid-ben', msg: 'Still there?', u: { _id: 'id-ann' }, ts: new Date() })
  await laptop.getByText('Still there?', { exact: true }).waitFor()
  expect(server.data.rooms.findOne('id-annid-ben')!.cvpCall!.status).toBe('STARTED')
})

test('a ring gives way to the call that one is in, and declining it closes no other window', async () => {
  const { open, server } = await startJourney({ vylo: true })
  server.data.setSetting('bigbluebutton_Enabled', true)
  let declined = false
  // Only records that a hang-up was sent; the room's record stays as it is.
  server.replaceMethod('hangupCall', () => {
    declined = true
  })
  const ben = await open('ben', '/direct/ann')
  const ring = (caller: string) => {
    // Without a name, the dialog goes by the username, which is how the locator below finds it.
    const startedBy = { _id: `id-${caller}`, username: caller }
    server.notifyUser('id-ben', 'vylo-call-started', { rid: 'KITCHEN-ROOM-5', callId: caller, startedBy })
    return ben.getByRole('dialog', { name: caller }).waitFor()
  }
  await pressTabButton(ben, 'bbb_video')
  await ben.getByRole('button', { name: 'Start Meeting' }).click()
  const meeting = ben.locator('.pn-popout iframe[src*="ann"]')
  await meeting.waitFor()
  await ring('cy')
  await ben.getByRole('dialog').getByText('This ends your running call').waitFor()
  await ben.getByRole('dialog').getByRole('button', { name: 'Hang up' }).click()
  await expect.poll(() => declined).toBe(true)
  // Declining hangs up the call that rang, in another room, and must leave the meeting's window
  // open.
  expect(await meeting.count()).toBe(1)

  // Keeps Ben's own call on its way for two seconds, so that the next ring arrives before his
  // window opens. Once it opens, the ring has to go.
  server.faults.set({ method: 'startCall', delay: 2000 })
  await inHeader(ben, 'Start a call').click()
  const question = ben.getByRole('dialog', { name: 'Are you sure?' })
  await question.getByText('This ends your running call').waitFor()
  await question.getByRole('button', { name: 'Yes' }).click()
  await ring('dee')
  await windowOf(ben).waitFor()
  await ben.getByRole('dialog').waitFor({ state: 'detached' })
})

test('an unanswered direct call is hung up after 40 seconds, and shows as missed', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, ben] = await Promise.all([open('ann', '/direct/ben'), open('ben', '/direct/ann')])
  await inHeader(ben, 'Start a call').waitFor()
  // The caller gives up while the answer to "Join" is on its way.
  await inHeader(ann, 'Start a call').click()
  server.faults.set({ method: 'joinCall', delay: 1000 })
  await ben.getByRole('dialog').getByRole('button', { name: 'Join' }).click()
  // Both are in the call on the server while Ben's page still waits for the delayed answer. Ann's
  // hang-up then ends the call before his window could open.
  await expect.poll(() => server.data.rooms.findOne('id-annid-ben')!.cvpCall!.activeUsers).toHaveLength(2)
  await inHeader(ann, 'Hang up').click()
  await ben.getByText('The call has already ended').waitFor()
  expect(await windowOf(ben).count()).toBe(0)

  // Installed before the ring starts, so that its timer of 40 seconds runs on the fake clock.
  await ben.clock.install()
  await inHeader(ann, 'Start a call').click()
  await ben.getByRole('dialog', { name: 'is calling you' }).waitFor()
  await expect.poll(() => lastCall(ben).locator('button').allTextContents()).toEqual(['Hang up', 'Join'])
  await ben.clock.fastForward(40_000)
  await lastCall(ben).getByText('Missed Call').waitFor()
  // Ben never joined, and in a direct chat a missed call shows no length.
  expect(await lastCall(ben).innerText()).not.toContain('Lasted')
  await windowOf(ann).waitFor({ state: 'detached' })
})

test('a conference that never loads hangs up once, at 120 seconds', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const sent: string[] = []
  for (const method of ['pingCall', 'hangupCall'] as const) server.replaceMethod(method, () => void sent.push(method))
  const ann = await open('ann', kitchen)
  // A conference that takes listeners and can be disposed of, but never reports that it has
  // loaded. Only the load timer can end this call.
  await ann.evaluate('window.JitsiMeetExternalAPI = class extends EventTarget { dispose() {} }')
  await ann.clock.install()
  await inHeader(ann, 'Start a call').click()
  await windowOf(ann).getByRole('status').waitFor()
  await ann.clock.fastForward(110_000)
  // Fast-forwarding fires a due timer at most once, so 110 seconds give one ping rather than the
  // three that intervals of 30 seconds would.
  await expect.poll(() => sent).toEqual(['pingCall'])
  expect(await windowOf(ann).count()).toBe(1)
  // Reaches 110 + 10 = 120 seconds, the load limit, which closes the window and thereby hangs up.
  await ann.clock.fastForward(10_000)
  await expect.poll(() => sent).toEqual(['pingCall', 'hangupCall'])

  // By then its answer has come too. Without it, the page would take the jump for a cut, and repeat the call.
  server.data.messages.insert({ rid: 'KITCHEN-ROOM-5', msg: 'Hung up', u: { _id: 'id-ben' }, ts: new Date() })
  await ann.getByText('Hung up', { exact: true }).waitFor()
  await ann.clock.fastForward(120_000)
  // The replaced hang-up left the call running in the record, so the header offers Join. The
  // refused join fails before a window is opened.
  server.faults.set({ method: 'joinCall', error: 'CALL_MAX_PARTICIPANTS_REACHED' })
  await inHeader(ann, 'Join').click()
  await ann.getByText('Max call participants reached').waitFor()
  expect(await windowOf(ann).count()).toBe(0)
  // Another 120 seconds have passed since the hang-up without a ping or a second hang-up: closing
  // stopped both timers.
  expect(sent).toEqual(['pingCall', 'hangupCall'])
})

test('being removed from the room ends its ring and its call', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, ben] = await Promise.all([open('ann', kitchen), open('ben', kitchen)])
  await inHeader(ben, 'Start a call').waitFor()
  await inHeader(ann, 'Start a call').click()
  // One of each kind: Ann's open window and Ben's ring, which both watch the membership.
  const shown = [windowOf(ann), ben.getByRole('dialog')]
  for (const each of shown) await each.waitFor()
  // The selector names only the room, so both users lose their membership at once.
  server.data.subscriptions.remove({ rid: 'KITCHEN-ROOM-5' })
  for (const each of shown) await each.waitFor({ state: 'detached' })
})

test('on a phone the call stands above the room and covers none of it', async () => {
  const { open } = await startJourney({ vylo: true })
  const ann = await open('ann', kitchen, { viewport: { width: 390, height: 800 } })
  await inHeader(ann, 'Start a call').click()
  const call = (await windowOf(ann).boundingBox())!
  const room = (await ann.locator('.main-content').boundingBox())!
  // The room begins where the call ends and reaches the bottom of the screen: under a call from 0
  // to 300, it would span 300 to 800.
  expect([room.y, room.y + room.height]).toEqual([call.y + call.height, 800])
})

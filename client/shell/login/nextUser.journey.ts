/*
 * Plays whole sessions against a test server and checks what outlasts a login and what must not:
 * the open room, unsent texts, uploads, recordings, notices, and tokens in links. Logins end here
 * by revocation together with a cut connection, by a change of the stored login in another tab, by
 * a command from a frame's host, by a link, or by the logout button. The stored login, `pn-login`
 * in `localStorage`, is shared by the tabs and frames of one origin, and several tests read or
 * change it directly.
 */
import { expect, test, vi } from 'vitest'
import { signIn } from '../../../testing/controls'
import { watchTracks } from '../../../testing/devices'
import { startJourney } from '../../../testing/journey'
import { openPanel } from '../../../testing/tabButtons'

test('after a login has ended by itself, its room, its texts and its language are for the same user only', async () => {
  const { open, server, url } = await startJourney()
  const ann = server.data.users.findOne({ username: 'ann' })!
  // Ann's own language makes it visible whose texts the page shows: `de` for her, and `en` once
  // Ben has signed in.
  server.data.users.update(ann._id, { $set: { language: 'de' } })
  const page = await open('ann', '/channel/lunch')
  const room = page.locator('#chat-window-id-lunch')
  // Waits for the room and the language first, so that the login ends on a page that is fully
  // Ann's. The cut makes the client connect again, and its revoked login is then refused.
  const revoke = async () => {
    await room.waitFor()
    await page.locator('html[lang=de]').waitFor()
    server.credentials.revokeOthers(ann._id, undefined)
    server.faults.set({ disconnect: 1 })
    await page.locator('[name=pass]').waitFor()
    // `leaveRoomWithLogin` goes home, so the address no longer names the room while nobody is
    // signed in.
    expect(page.url()).toBe(`${url}/home`)
  }
  const box = room.locator('.js-input-message')
  await box.fill('Half a walrus')
  await revoke()
  await signIn(page, 'ann')
  // The box is looked up inside lunch, so this also proves that Ann was led back to the room she
  // had left.
  await expect.poll(() => box.inputValue()).toBe('Half a walrus')
  // Ends Ann's login a second time, so that her room and her draft are there to be wrongly handed
  // to Ben.
  await revoke()

  // The failed attempt leaves an alert, which has to be gone after the successful one.
  await signIn(page, 'ben', 'wrong')
  await page.getByRole('alert').waitFor()
  await signIn(page, 'ben')
  // Ben lands at home: `leaveRoomWithLogin` drops the address that was left under Ann's id instead
  // of following it.
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  expect(await page.getByRole('alert').count()).toBe(0)
  await page.locator('html[lang=en]').waitFor()
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toMatch(/walrus|lunch"/)
})

test('a text that was on its way as its login ended is named to nobody, and comes back to its user', async () => {
  const { open, server } = await startJourney()
  const page = await open('ann', '/channel/lunch')
  const box = page.locator('.shown .js-input-message')
  // Never answers, so the message is still on its way when the login ends.
  server.replaceMethod('sendMessage', () => new Promise(() => {}))
  await box.fill('A walrus')
  await box.press('Enter')
  // A second text, typed while the first is being sent. Both have to come back.
  await box.fill('/shrug')
  server.credentials.revokeOthers('id-ann', undefined)
  server.faults.set({ disconnect: 1 })
  await page.locator('[name=pass]').waitFor()
  expect(await page.locator('body').innerText()).not.toContain('walrus')
  await signIn(page, 'ann')
  // The draft takes the box first. The message that was never confirmed returns only when the box
  // is emptied.
  await expect.poll(() => box.inputValue()).toBe('/shrug')
  await box.fill('')
  await expect.poll(() => box.inputValue()).toBe('A walrus')
})

test('an upload, a recording, a draft and a notice end when another tab changes the user', async () => {
  const { open, server, url } = await startJourney()
  // Both users need an unverified address, since the reminder must end for Ann and appear anew for
  // Ben.
  for (const id of ['id-ann', 'id-ben']) server.data.users.update(id, { $set: { 'emails.0.verified': false } })
  const page = await open('ann', '/channel/lunch')
  // The handler neither continues nor answers the request, so the upload stays open until the page
  // itself ends it.
  await page.route(/\/ufs\//, () => {})
  const states = await watchTracks(page)
  const box = page.locator('.shown .js-input-message')
  await box.evaluate((input) => {
    const dataTransfer = new DataTransfer()
    dataTransfer.items.add(new File(['Salaries'], 'private-plan.txt'))
    input.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
  })
  // The wait starts together with the click. Started after it, it could miss the request.
  await Promise.all([page.waitForRequest(/\/ufs\//), page.locator('.pn-modal .js-confirm').click()])
  await page.getByRole('button', { name: 'Audio message' }).click()
  await expect.poll(states).toEqual(['live'])
  // The draft shares `private-plan` with the name of the file, so one search at the end finds a
  // trace of either.
  await box.fill('My private-plan')
  server.data.setSetting('Accounts_EmailVerification', true)
  // A notice stays for as long as it has the focus.
  const reminder = page.locator('.pn-toast--warning')
  await reminder.getByRole('button').focus()

  const otherTab = await page.context().newPage()
  // A text file of the same origin shares the storage without running a second client.
  await otherTab.goto(`${url}/notices.txt`)
  const cutOff = page.waitForEvent('requestfailed', (request) => request.url().includes('/ufs/'))
  // A change of `localStorage` raises a `storage` event only in other documents, which is why
  // another tab has to make it.
  await otherTab.evaluate(() => localStorage.removeItem('pn-login'))
  await Promise.all([cutOff, page.locator('[name=pass]').waitFor()])
  expect(await reminder.count()).toBe(0)
  expect(await states()).toEqual(['ended'])

  const login = JSON.stringify({ userId: 'id-ben', ...server.credentials.issue('id-ben') })
  // Signs Ben in without a form: the first page has to take over the login that it finds in the
  // storage.
  await otherTab.evaluate((login) => localStorage.setItem('pn-login', login), login)
  // The logout has deleted the session's mark that the reminder was shown, so Ben gets his own.
  await reminder.waitFor()
  await page.getByRole('link', { name: 'lunch' }).first().click()
  expect(await box.inputValue()).toBe('')
  expect(await page.evaluate(() => document.body.innerHTML + JSON.stringify(localStorage))).not.toContain(
    'private-plan',
  )
})

test('only a click on the logout button asks about what a logout would lose', async () => {
  const { open, server, url } = await startJourney()
  const page = await open('ann', '/channel/lunch')
  await page.route(/\/ufs\//, () => {})
  const box = page.locator('.shown .js-input-message')
  const question = page.getByRole('dialog', { name: 'Are you sure?' })
  const logOut = async () => {
    await page.getByRole('button', { name: 'Ann Adams, ' }).click()
    await page.getByRole('menuitem', { name: 'Logout' }).click()
  }
  // The first of two losses: a draft in lunch, and below it an edited topic in design whose panel
  // is closed without saving.
  await box.fill('Half a sentence')
  await page.getByRole('link', { name: 'design', exact: true }).click()
  await page.waitForURL(/design/)
  const panel = await openPanel(page, 'channel-settings')
  await panel.getByRole('button', { name: 'Edit' }).click()
  await panel.getByLabel('Topic').fill('Half a topic')
  await panel.getByRole('button', { name: 'Close' }).click()
  await logOut()
  await expect.poll(() => question.innerText()).toContain('unsent text in lunch')
  expect(await question.innerText()).toContain('will be lost: Room Info (design)')
  // Declines, so Ann stays logged in for the second round.
  await page.keyboard.press('Escape')
  await page.reload()
  await box.waitFor()
  // This message goes out from design, the room that the reloaded page shows, and doesn't get
  // through. The question must then name design as well as lunch, in either order.
  server.faults.set({ method: 'sendMessage', drop: true })
  await box.fill('Grey')
  await box.press('Enter')
  await logOut()
  await expect.poll(() => question.innerText()).toMatch(/in (design, lunch|lunch, design) will/)
  await question.getByRole('button', { name: 'Logout' }).click()
  await page.locator('[name=pass]').waitFor()

  server.data.setSetting('Iframe_Integration_receive_enable', true)
  server.data.setSetting('Iframe_Integration_receive_origin', '*')
  await signIn(page, 'ann')
  await page.goto(`${url}/channel/lunch`)
  await box.fill('Another half')
  // The text in the box would be reason enough to ask, but a logout by command has to reach the
  // sign-in form without an answer from anybody.
  await page.evaluate(() => postMessage({ externalCommand: 'logout' }))
  await page.locator('[name=pass]').waitFor()
})

test('the script for a logout leaves other ends of a login alone, and waits until the server has heard of it', async () => {
  const { open, server, url } = await startJourney()
  const { credentials, data, faults } = server
  const cleanUp = vi.fn()
  server.replaceMethod('logoutCleanUp', cleanUp)
  // The script leaves the client, so a run at the wrong moment would break the steps that follow.
  data.setSetting('Custom_Script_On_Logout', "location.href = 'notices.txt'")
  const page = await open('ann', '/home')
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  // The first end that is no logout: a revoked login. Ann can sign in again only if the script
  // hasn't led the page away.
  credentials.revokeOthers('id-ann', undefined)
  faults.set({ disconnect: 1 })
  await signIn(page, 'ann')
  await page.getByRole('button', { name: 'Ann Adams' }).waitFor()

  const { token } = credentials.issue('id-ben')
  // The second: Ben's link replaces Ann's login. The page is not in a frame and has a user, so it
  // asks first.
  await page.goto(`${url}/home?resumeToken=${token}`)
  await page.getByRole('dialog').getByRole('button', { name: 'Login' }).click()
  await page.getByRole('button', { name: 'Ben Brook' }).click()
  // The connection is cut just before the logout. `logOut` awaits the server's answers before it
  // runs the script, so the page may leave only after the client is connected again.
  faults.set({ disconnect: 1000 })
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await page.waitForURL(/notices/)
  // Once, for the button alone. Neither the revocation nor the link calls this method.
  expect(cleanUp).toHaveBeenCalledOnce()
  expect(credentials.find(token)).toBeUndefined()
})

test('a link in a message changes the user only if he agrees, and leaves no token in the address', async () => {
  const { open, server, url } = await startJourney()
  const secret = server.credentials.issue('id-ben').token
  // The kinds of address that `takeLogin` recognizes, among them a token on an unknown page, and a
  // path with a doubled slash.
  const paths = [
    `home?resumeToken=${secret}`,
    `login-token/${secret}`,
    `nowhere?msg=1&resumeToken=${secret}`,
    `reset-password/${secret}`,
    `/reset-password/${secret}`,
  ]
  const msg = paths.map((path, index) => `[link ${index}](${url}/${path})`).join(' ')
  server.data.messages.insert({
    _id: 'm',
    rid: 'id-general',
    msg,
    u: { _id: 'id-ben', username: 'ben' },
    ts: new Date(),
  })
  // In a frame, where the address that a page starts with is trusted.
  const outer = await open('ann', '/notices.txt')
  await outer.evaluate(() => {
    const src = '/channel/general?layout=embedded'
    document.body.append(Object.assign(document.createElement('iframe'), { src, width: 900, height: 600 }))
  })
  const page = outer.frameLocator('iframe')
  const question = page.getByRole('dialog', { name: 'Log in through this link?' })
  // A click on a link asks even in a frame: `followLoginLink` goes through `askFirst` in any case.
  for (const index of paths.keys()) {
    await page.getByText(`link ${index}`).click()
    await question.getByRole('button', { name: 'Cancel' }).click()
  }
  // After five refusals the frame still has its first address, so no link was followed.
  expect(outer.frames()[1].url()).toBe(`${url}/channel/general?layout=embedded`)
  await page.getByText('link 0').click()
  await question.getByRole('button', { name: 'Login' }).click()
  await expect.poll(() => outer.evaluate(() => localStorage.getItem('pn-login'))).toContain('id-ben')
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  // The token is gone, while the parameter for the layout is kept.
  expect(outer.frames()[1].url()).toBe(`${url}/home?layout=embedded`)
})

// Here the page around the frame is the client itself, so being in a frame must not spare the
// question.
test('the player of a link does not change the user by leading its frame to the client', async () => {
  const { open, server } = await startJourney()
  const page = await open('ann', '/channel/general')
  await page.locator('.message').first().waitFor()
  await page.evaluate((token) => {
    document.body.append(Object.assign(document.createElement('iframe'), { src: `/home?resumeToken=${token}` }))
  }, server.credentials.issue('id-ben').token)
  await page.frameLocator('iframe').getByRole('dialog', { name: 'Log in through this link?' }).waitFor()
  // The question is still open, and until it is answered the stored login has to remain Ann's.
  expect(await page.evaluate(() => localStorage.getItem('pn-login'))).toContain('id-ann')
})

test('a link to choose a new password changes the user only if he agrees, and names him to no password manager', async () => {
  const { open } = await startJourney()
  const page = await open('ann', '/reset-password/secret')
  const question = page.getByRole('dialog', { name: 'Log in through this link?' })
  await question.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  // Declining led to the home page, so the link's address is opened afresh.
  await page.goto(page.url().replace('home', 'reset-password/secret'))
  await question.waitFor()
  // The spaces would press a focused button. Whoever is typing when the question appears must not
  // agree to it by accident.
  await page.keyboard.type('As I said')
  await question.getByRole('button', { name: 'Login' }).click()
  await page.getByLabel('Type your new password').waitFor()
  expect(await page.locator('[name=username]').inputValue()).toBe('')
})

test('the script for a logout during a cut does not send away who has signed in since', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('Custom_Script_On_Logout', "location.href = 'notices.txt'")
  const page = await open('ann', '/home')
  await page.getByRole('button', { name: 'Ann Adams' }).click()
  // Cuts the connection after the menu is open, so that Ann's logout is still waiting for the
  // server when Ben signs in.
  server.faults.set({ disconnect: 3000 })
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await signIn(page, 'ben')
  await page.getByRole('button', { name: 'Ben Brook' }).waitFor()
  // That nothing happens can't be polled for. The pause gives a late script the time to lead the
  // page away.
  await page.waitForTimeout(1000)
  expect(page.url()).toContain('/home')
})

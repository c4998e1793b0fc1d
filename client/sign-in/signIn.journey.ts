/*
 * Drives the sign-in screens in real browser pages against a test server, from registration to
 * two-factor login, password reset, language switch and a browser without storage. Each test
 * starts a journey of its own, opens a page for each person or device, and works through labels
 * and roles as a user would. The steps within a test build on each other: a code spent or a
 * password set early on decides what a later step must see. Server data, mail and faults are
 * reached directly through `server`.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { oneTimeCode } from '../../server/core/credentials'
import { signIn } from '../../testing/controls'
import { startJourney } from '../../testing/journey'

test('a new user registers, signs out, resets the password, signs in and picks a username', async () => {
  const { open, server } = await startJourney()
  const letters: string[] = []
  // Keeps the text of each letter in memory, where the test can find the reset link later.
  server.mail = (_to, text) => letters.push(text)
  const zoe = await open()

  await zoe.getByRole('button', { name: 'Register a new account' }).click()
  await zoe.getByLabel('Name').fill('Zoë Zhu')
  // This address is taken, so the first attempt must fail. The other fields are not filled again
  // afterwards, which also checks that the form keeps them.
  await zoe.getByLabel('Email').fill('ann@parlonet.example')
  await zoe.getByLabel('Password', { exact: true }).fill('secret')
  await zoe.getByLabel('Confirm your password').fill('secret')
  await zoe.keyboard.press('Enter')
  await zoe.getByText('Email already exists').waitFor()
  await zoe.getByLabel('Email').fill('zoe@parlonet.example')
  await zoe.keyboard.press('Enter')
  await zoe.getByRole('button', { name: 'Logout' }).click()

  await signIn(zoe, 'zoe@parlonet.example', 'forgotten')
  await zoe.getByText('User not found or incorrect password').waitFor()
  await zoe.getByRole('button', { name: 'Forgot your password?' }).click()
  await zoe.getByLabel('Email').fill('zoe@parlonet.example')
  await zoe.keyboard.press('Enter')
  await zoe.getByText('If this email address is registered').waitFor()
  // Relies on the reset letter being the first one sent. The match runs from `http` to the next
  // white space, so the link must not be followed directly by punctuation.
  const [link] = /http\S+/.exec(letters[0])!
  await zoe.goto(link)
  await zoe.getByLabel('Type your new password').fill('a new secret')
  await zoe.keyboard.press('Enter')
  await zoe.getByText('Password changed successfully').waitFor()

  const name = zoe.getByLabel('Username')
  // Polls because `inputValue` doesn't wait for the suggestion to be filled in. 'Zoë Zhu' must
  // become 'zoe.zhu': lower case, no diaeresis, and a dot for the space.
  await expect.poll(() => name.inputValue()).toBe('zoe.zhu')
  // The error repeats the name, and the text is found with its angle brackets only if it was shown
  // as text and not parsed as markup.
  await name.fill('<i>Zoë</i>')
  await zoe.keyboard.press('Enter')
  await zoe.getByText('<i>Zoë</i> is not a valid username').waitFor()
  await name.fill('ann')
  await zoe.keyboard.press('Enter')
  await zoe.getByText('ann is already in use').waitFor()
  await name.fill('zoe')
  await zoe.keyboard.press('Enter')
  await zoe.getByRole('navigation').waitFor()

  // Signs in on another page, which shows that the server has kept both the new username and the
  // new password.
  const elsewhere = await open()
  await signIn(elsewhere, 'zoe', 'a new secret')
  await elsewhere.getByRole('navigation').waitFor()
})

test('a user with two-factor authentication signs in only with a valid code', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/account/security')
  await ann.getByRole('button', { name: 'Enable two-factor authentication' }).click()
  // The secret is picked out of the surrounding text as 32 characters of the Base32 alphabet. It
  // is needed below to compute a valid code.
  const secret = /[A-Z2-7]{32}/.exec(await ann.getByText('enter this code in the app').innerText())![0]
  const code = ann.getByLabel('Enter the authentication code')
  // The same wrong code goes in three times while the error set for the method changes. A lost
  // connection needs a message of its own, because the client can't know whether the server has
  // acted.
  for (const [error, text] of [
    [undefined, 'Invalid two-factor code'],
    ['invalid-totp', 'Invalid two-factor code'],
    ['connection-lost', 'This may have been done all the same'],
  ]) {
    server.faults.set({ method: '2fa:validateTempToken', error })
    await code.fill('000')
    await ann.keyboard.press('Enter')
    await ann.getByText(text!).waitFor()
    // Or it would pass for the next one.
    await ann.getByRole('alert').getByRole('button', { name: 'Close' }).click()
  }
  // Clears the fault before the valid code is entered, or the last error would still apply.
  server.faults.set({})
  await code.fill(oneTimeCode(secret))
  await ann.keyboard.press('Enter')
  const backupCodes = (await ann.getByRole('dialog').locator('code').innerText()).split(/\s+/)
  expect(backupCodes).toHaveLength(12)

  const phone = await open()
  const question = phone.getByRole('dialog', { name: 'Two-factor authentication' })
  const login = phone.getByRole('button', { name: 'Login' })
  await signIn(phone, 'ann', 'parlonet')
  await question.waitFor()
  // Dismissing the question makes `askForCode` resolve to undefined, so the login ends without an
  // error. The form must still be filled in, since the next click on Login uses what was typed
  // before.
  await phone.keyboard.press('Escape')
  await login.click()
  await question.getByRole('textbox').fill('000')
  await phone.keyboard.press('Enter')
  await phone.getByText('Invalid two-factor code').waitFor()
  await login.click()
  // A backup code is accepted in place of one from the app, and is used up by this login.
  await question.getByRole('textbox').fill(backupCodes[0])
  await phone.keyboard.press('Enter')
  await phone.getByRole('navigation').waitFor()

  await ann.getByRole('button', { name: 'Ok' }).click()
  await ann.getByRole('button', { name: 'Regenerate codes' }).click()
  const answer = ann.getByRole('dialog').getByRole('textbox')
  // The phone has spent this code, so it must be refused here, while the next one still works.
  await answer.fill(backupCodes[0])
  await ann.keyboard.press('Enter')
  await ann.getByText('Invalid two-factor code').waitFor()
  await answer.fill(backupCodes[1])
  await ann.keyboard.press('Enter')
  // The third old code was never used, so its absence shows that the whole set was replaced.
  expect(await ann.getByRole('dialog').locator('code').innerText()).not.toContain(backupCodes[2])
})

test('a reset email works once, and does not bypass the second factor', async () => {
  const { open, server } = await startJourney()
  // Sets up the second factor and issues the reset token directly on the server, so that the test
  // needs neither the security page nor a letter.
  const { _id } = server.data.users.findOne({ username: 'ann' })!
  server.data.users.update(_id, { $set: { 'services.totp.enabled': true } })
  const secret = server.credentials.newSecondFactor(_id)
  const letter = `/reset-password/${server.credentials.issue(_id, 'reset').token}`
  const choose = async (page: Page, password: string) => {
    await page.getByLabel('Type your new password').fill(password)
    await page.keyboard.press('Enter')
  }

  const ann = await open(undefined, letter)
  // After a lost connection the user can't tell whether the password was changed, so the same form
  // must allow another try, and that try must succeed.
  server.faults.set({ method: 'resetPassword', error: 'connection-lost' })
  await choose(ann, 'a new secret')
  await ann.getByText('This may have been done all the same').waitFor()
  server.faults.set({})
  await choose(ann, 'a new secret')
  await ann.getByText('Password changed successfully').waitFor()
  // Changing the password doesn't log in by itself: the new password is asked for, and then the
  // code.
  await signIn(ann, 'ann', 'a new secret')
  // Types the code in groups: '123456' becomes '123 456', since `$&` stands for the three
  // characters matched. `plainCode` takes the space out again before the code is sent.
  await ann.getByRole('dialog').getByRole('textbox').fill(oneTimeCode(secret).replace(/^.../, '$& '))
  await ann.keyboard.press('Enter')
  await ann.getByRole('navigation').waitFor()

  // Opens the same link after it has served its purpose, so the token must now be refused.
  const thief = await open(undefined, letter)
  await choose(thief, 'stolen')
  await thief.getByRole('dialog', { name: 'The password could not be changed' }).waitFor()
})

test('the language changes at once, to and fro, and what was typed stays', async () => {
  const { open, server } = await startJourney()
  server.data.settings.update('Language', { $set: { value: 'fr' } })
  // The browser prefers German while the server's setting is French, and the first label is
  // expected in French.
  const page = await open(undefined, '/', { locale: 'de' })
  await page.getByLabel('E-mail ou nom d’utilisateur').fill('zoe')
  await page.getByRole('button', { name: 'English Version' }).click()
  // The value is read through the label in the new language, so this checks both that the text was
  // translated and that the field was not emptied.
  expect(await page.getByLabel('Email or username').inputValue()).toBe('zoe')
  await page.getByRole('button', { name: 'Version française' }).click()
  expect(await page.getByLabel('E-mail ou nom d’utilisateur').inputValue()).toBe('zoe')
})

test('a browser that denies all its storage lets people in, to encrypted rooms too', async () => {
  const { open, server, url } = await startJourney()
  server.data.setSetting('E2E_Enable', true)
  // Starts on a plain text file, because an init script takes effect from the next navigation on.
  // The client is then loaded by `goto` with the denials in place.
  const ann = await open(undefined, '/notices.txt')
  await ann.addInitScript(() => {
    const deny = () => {
      throw new DOMException('', 'SecurityError')
    }
    // The getter itself throws, so merely reading `window.localStorage` fails, before any method
    // is called.
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get: deny })
    IDBFactory.prototype.open = deny
    // These two return promises, so the denial has to be a rejection. The `async` function turns
    // the throw into one.
    LockManager.prototype.request = LockManager.prototype.query = async () => deny()
  })
  await ann.goto(url)
  await signIn(ann, 'ann')
  await ann.getByRole('link', { name: 'lunch' }).first().click()
  // With storage denied, the draft can survive the visit to the other room only in the page's
  // memory.
  await ann.locator('.shown .js-input-message').fill('half written')
  await ann.getByRole('link', { name: 'general' }).first().click()
  await ann.getByRole('link', { name: 'lunch' }).first().click()
  await expect.poll(() => ann.locator('.shown .js-input-message').inputValue()).toBe('half written')
  await ann.getByText('Save your encryption password').waitFor()
})

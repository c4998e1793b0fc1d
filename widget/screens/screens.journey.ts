/*
 * Plays the widget's screens through in a browser, with a shop's page as the host and a server
 * that can be made to fail. Each test starts a journey of its own, so nothing carries over from
 * one to the next. The tests act as the visitor, the host page or an agent, and then compare what
 * the widget shows, what the host page has heard and what the server has stored. Within a test the
 * order matters, since each step starts from the screen that the one before has led to.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../testing/accessibility'
import { phone, startShopJourney, straightToChat } from '../../testing/shop'
import english from '../languages/tables/i18n.en.json'
import french from '../languages/tables/i18n.fr.json'

test('the registration form takes the host’s values when they change, and otherwise keeps what was typed', async () => {
  const { visit, server } = await startShopJourney({ Livechat_force_accept_data_processing_consent: false })
  const visitor = await visit()
  const field = (name: string) => visitor.widget.locator(`[name=${name}]`)
  await field('name').fill('Typed')
  // None of these commands concerns the name, so what was typed there has to outlast them.
  await visitor.command('setTheme', { color: 'rgb(0, 100, 0)' })
  await visitor.command('setDepartment', 'Returns')
  await visitor.command('setGuestEmail', 'known@home.example')
  // Only this check waits. Those after it count on the earlier commands having taken effect too.
  await expect.poll(() => field('email').inputValue()).toBe('known@home.example')
  expect(await field('name').inputValue()).toBe('Typed')
  // The host page gives the department's name, while the field holds its id.
  expect(await field('department').inputValue()).toBe('id-returns')
  expect(await visitor.widget.locator('.header').evaluate((header) => getComputedStyle(header).backgroundColor)).toBe(
    'rgb(0, 100, 0)',
  )

  // The host page has set the department, so register() does not try another but throws the
  // refusal on. It gets no further than that, and the host page must not hear of a submitted form.
  server.faults.set({ rest: 'livechat/visitor', error: 'Not today' })
  await visitor.press('Start chat')
  await visitor.sees('Not today')
  expect(await field('name').inputValue()).toBe('Typed')
  expect(await visitor.heard('onPrechatFormSubmit')).toEqual([])

  server.faults.set({})
  // A registration by the host page has to lead out of the form without its being sent.
  await visitor.command('registerGuest', { name: 'By the shop' })
  await visitor.composer.waitFor()
})

test('a department that is deleted while the form is open keeps nobody out, and its choice is asked for again', async () => {
  const { visit, departments, visitors } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
    Livechat_name_field_registration_form: false,
    Livechat_email_field_registration_form: false,
  })
  // Copies of a working department, different in nothing but id and name.
  const add = (name: string) => departments.insert({ ...departments.findOne('id-returns')!, _id: name, name })
  for (const name of ['A', 'B']) add(name)
  // The one leaves the department open and the other chooses B, because register() treats a
  // refusal differently in the two cases.
  const [one, other] = [await visit(), await visit()]
  const choice = other.widget.locator('[name=department]')
  await choice.selectOption('B')
  // Both forms must have loaded their departments before two of them are removed.
  await one.widget.locator('[name=department]').waitFor()
  for (const name of ['A', 'B']) departments.remove(name)

  // Nothing was chosen, so register() sends the first department it knows. If that one is gone,
  // the server refuses, and after loading the configuration register() tries again with the first
  // that is left, here id-orders.
  await one.press('Start chat')
  await one.composer.waitFor()
  expect(visitors.find()).toMatchObject([{ department: 'id-orders' }])
  // B was chosen, so its refusal is shown and not passed over. The configuration that is loaded on
  // the way no longer has B, which clears the field.
  await other.press('Start chat')
  await other.widget.getByRole('alert').waitFor()
  await expect
    .poll(() => choice.evaluate((select: HTMLSelectElement) => select.selectedOptions[0].text))
    .toMatch('Choose an option')
  // The cleared field no longer counts as a choice, so the first department left is sent and the
  // visitor gets in.
  await other.press('Start chat')
  await other.composer.waitFor()
})

test('while nobody is online, the visitor leaves a message and learns what became of it', async () => {
  const { visit, server } = await startShopJourney({ ...straightToChat, Livechat_enabled: false })
  const emails: string[] = []
  // Notes whom the server writes to, so that the mails can be counted at the end.
  server.mail = (to) => emails.push(to)
  const visitor = await visit()
  const fields = { name: 'Vera', email: 'vera@home.example', message: 'Call me' }
  for (const [name, value] of Object.entries(fields)) await visitor.widget.locator(`[name=${name}]`).fill(value)

  // Without a connection there is no answer at all, and the visitor has to be told that instead of
  // a reason from the server.
  await visitor.page.context().setOffline(true)
  await visitor.press('Send')
  await visitor.sees('Livechat is not connected.')
  await visitor.page.context().setOffline(false)
  // Nothing is filled in again: the failed attempt must have left the fields as they were.
  await visitor.press('Send')
  await visitor.sees('Your message has been sent')
  // One entry only, since the host page must not hear of the attempt that failed.
  await expect.poll(() => visitor.heard('onOfflineFormSubmit')).toEqual([{ ...fields, department: '' }])
  expect(await visitor.heard('onServiceOffline')).not.toEqual([])
  expect(emails).toEqual(['help@parlonet.example'])
  expect(await visitor.widget.getByRole('button', { name: 'Send' }).isDisabled()).toBe(true)
})

test('a transfer is told as refused only when it was, and the visitor can have their data removed', async () => {
  const { visit, takeChat, server, visitors } = await startShopJourney({ Livechat_registration_form: false })
  const visitor = await visit()
  await visitor.press('I Agree')
  await visitor.say('Hello')
  const { rid } = await takeChat()
  await visitor.choose('Change department')
  await visitor.widget.getByLabel('Departments').selectOption('Returns')
  // Sends the form as it stands and confirms, so a department has to be selected beforehand.
  const transfer = async () => {
    await visitor.press('Start chat')
    await visitor.press('Yes')
  }

  // With this agent offline nobody can take the chat. The warning leaves the screen open with its
  // selection, so the next attempt needs no new choice.
  server.data.users.update('id-uma', { $set: { status: 'offline' } })
  await transfer()
  await visitor.sees('No available agents to transfer')

  server.data.users.update('id-uma', { $set: { status: 'online' } })
  // The transfer works and only the loading of the configuration fails. refresh() swallows that,
  // so the visitor must still be told of the success.
  server.faults.set({ rest: 'livechat/config', error: 500 })
  await transfer()
  await visitor.sees('Department switched')
  await visitor.press('OK')
  server.faults.set({})
  const uma = await takeChat('uma')
  await visitor.widget.getByRole('heading', { name: 'Uma Voss' }).waitFor()
  // The agent sends the chat to id-orders without the visitor's doing, so what the widget knows of
  // its department is out of date.
  await uma.call('livechat:transfer', { roomId: rid, departmentId: 'id-orders' })
  await visitor.choose('Change department')
  const offered = () => visitor.widget.locator('option:not([disabled])').allInnerTexts()
  // Polled because the screen first shows the list it knows and corrects it when its own refresh()
  // is through. The chat's present department is left out, which leaves Returns.
  await expect.poll(offered).toEqual(['Returns'])
  // Only the answer is lost.
  await visitor.page.route('**/room.transfer', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await visitor.widget.getByLabel('Departments').selectOption('Returns')
  await transfer()
  // The server has made the transfer before the answer is dropped. The refresh finds the room in
  // the chosen department, and transfer() takes that as success.
  await visitor.sees('Department switched')
  await visitor.press('OK')

  await visitor.composer.fill('My card number is')
  // The deletion fails while the configuration still loads and names the guest, so it counts as
  // not done and the draft has to stay.
  server.faults.set({ rest: 'livechat/visitor/:token', error: 500 })
  await visitor.choose('Forget/Remove my data')
  await visitor.press('Yes')
  await visitor.sees('Error removing user data.')
  expect(await visitor.composer.inputValue()).toBe('My card number is')
  server.faults.set({})
  // Also if the server can't be asked right afterwards.
  await visitor.page.route('**/livechat/config*', (route) => route.abort())
  await visitor.choose('Forget/Remove my data')
  await visitor.press('Yes')
  await visitor.sees('Thanks for talking with us')
  // Neither the visitor nor the messages of the chat may remain on the server.
  expect([...visitors.find(), ...server.data.messages.find({ rid })]).toEqual([])
  await visitor.page.unroute('**/livechat/config*')
  await visitor.press('New Chat')
  // The draft belonged to the removed visitor and must not turn up in the next chat.
  expect(await visitor.composer.inputValue()).toBe('')
  await visitor.say('Again')
  await expect.poll(visitor.texts).toEqual(['Again'])
})

test('a screen that could not be loaded comes once the connection is back', async () => {
  const { newBrowser, enter, server } = await startShopJourney()
  const visitor = await enter(await newBrowser())
  await visitor.chatButton.waitFor()
  server.faults.set({ disconnect: 60_000 })
  await visitor.widget.locator('.alert').waitFor({ state: 'attached' })
  await visitor.page.context().setOffline(true)
  // The widget is opened for the first time while offline, so the screen can't be fetched.
  await visitor.chatButton.click()
  // One alert was there before the click; the second comes from the screen that failed to load.
  await expect.poll(() => visitor.widget.getByRole('alert').count()).toBe(2)
  await visitor.page.context().setOffline(false)
  server.faults.set({})
  // The chat button is not clicked again: the screen has to appear by itself.
  await visitor.press('I Agree')
})

test('all six screens are accessible, and turn French when the host asks, default titles included', async () => {
  // A light colour, on which white could not be read. The offline form's is dark.
  const { visit, enter, server } = await startShopJourney({ Livechat_title_color: '#ffe08a' })
  const visitor = await visit()
  const { widget, page } = visitor
  // A text that is the same in both languages could not show whether it was translated.
  const translated = Object.entries(english.en).filter(
    ([key, text]) => text !== french.fr[key as keyof typeof french.fr],
  )
  // Attributes are read too, because labels, placeholders and titles are also texts that need
  // translating.
  const shownTexts = () =>
    widget
      .locator('#app')
      .evaluate((app) => [
        ...[...app.querySelectorAll('h1, p, button, option, label > span')].map(({ textContent }) =>
          textContent!.replace(' *', ''),
        ),
        ...[...app.querySelectorAll('*')].flatMap(({ attributes }) => [...attributes].map(({ value }) => value)),
      ])

  // Takes a selector whose appearance shows that the screen has come, and leaves the widget in
  // English for the next step.
  const inspect = async (screen: string) => {
    await widget.locator(screen).waitFor()
    // The first frame is the page itself, and the second is taken to be the widget's.
    expect(await accessibilityFaults(page.frames()[1])).toEqual([])
    const englishOnes = async () => {
      const shown = await shownTexts()
      // The tables mark emphasis with asterisks, which are dropped before comparing with the shown
      // text.
      return translated.map(([, text]) => text).filter((text) => shown.includes(String(text).replaceAll('**', '')))
    }
    // Without this, a screen on which no texts were found would pass the French check below.
    expect((await englishOnes()).length).toBeGreaterThan(5)
    await visitor.command('setLanguage', 'fr')
    await expect.poll(englishOnes).toEqual([])
    await visitor.command('setLanguage', 'en')
    // The steps that follow find their buttons by the English names.
    await widget.locator('html[lang=en]').waitFor()
  }

  await inspect('.gdpr')
  await visitor.press('I Agree')
  await inspect('[name=email]')
  await visitor.command('registerGuest', { name: 'Vera' })
  await visitor.say('Hello')
  await inspect('.message')
  await visitor.choose('Change department')
  await inspect('select')
  await visitor.press('Cancel')
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await inspect('.chat-finished')
  // The form for messages comes only while the chat is disabled, so the page is entered once more
  // after the change.
  server.data.setSetting('Livechat_enabled', false)
  await enter(page)
  await inspect('[name=message]')
})

test('on a phone the keyboard stays in the open widget from screen to screen, and returns to its button', async () => {
  const { newBrowser, enter } = await startShopJourney()
  const { page, widget, chatButton, composer } = await enter(await newBrowser(phone))
  // Matches as long as the focus is on the screen or on anything in it.
  const focusInside = widget.locator('.screen__inner:focus-within')
  await chatButton.press('Enter')
  await focusInside.waitFor()
  expect(await accessibilityFaults(page, '.parlonet-widget')).toEqual([])
  await widget.getByRole('button', { name: 'I Agree' }).press('Enter')
  // Filling a field focuses it, so the selector asks for the focus to be in the new screen
  // already.
  await widget.locator('main:focus-within [name=name]').fill('Vera')
  await widget.locator('[name=email]').fill('vera@home.example')
  await page.keyboard.press('Enter')
  await composer.waitFor()
  await focusInside.waitFor()

  // Ten steps forward and ten back. After each one the focus must still be in the widget, and not
  // have slipped out to the host page.
  for (const key of [...Array(10).fill('Tab'), ...Array(10).fill('Shift+Tab')]) {
    await page.keyboard.press(key)
    expect(await focusInside.count()).toBe(1)
  }
  await widget.getByRole('button', { name: 'Minimize chat' }).press('Enter')
  await widget.locator('.screen__chat-button:focus').waitFor()
})

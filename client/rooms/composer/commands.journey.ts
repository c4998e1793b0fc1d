/*
 * Plays through slash commands in browser pages against a server whose methods can be replaced,
 * delayed or made to fail. Each test starts its own journey, types into the message box and checks
 * the page, the server's data or what is kept in `localStorage`. The steps of a test build on one
 * another: a replaced method or a fault stays in force until it is changed.
 */
import { expect, test } from 'vitest'
import { slashCommands } from '../../../server/chat/commands'
import { startJourney } from '../../../testing/journey'
import { chooseMessageAction } from '../../../testing/messageMenu'
import { box, said, write } from '../../../testing/shownRoom'

test('commands show their result at once, offer the newest previews, and open rooms', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/lunch')
  const box = ann.locator('.js-input-message:visible')
  const send = async (text: string) => {
    // The trailing space closes the suggestions, which would capture Enter.
    await box.fill(`${text} `)
    await box.press('Enter')
  }

  const asked: string[] = []
  const answers = new Map<string, () => void>()
  // Holds back the answer for `old` until the test releases it, so that it can arrive after the
  // one for `new`. Each call is noted in `asked`.
  server.replaceMethod('getSlashCommandPreviews', async (call) => {
    const { params } = call as { params: string }
    asked.push(params)
    if (params === 'old') await new Promise<void>((answer) => answers.set(params, answer))
    return {
      i18nTitle: 'Emoji',
      items: ['approved', 'shipped'].map((id) => ({ id, type: 'text', value: `${params} ${id}` })),
    }
  })
  // The client has no `sticker` command of its own, so this option shows that the server's list
  // has arrived.
  await box.fill('/stick')
  await ann.getByRole('option', { name: /sticker/ }).waitFor()
  await box.fill('/sticker old')
  // The request must have gone out before the text changes, or there would be no late answer to
  // release.
  await expect.poll(() => asked, { timeout: 10_000 }).toEqual(['old'])
  await box.fill('/sticker new')
  await ann.getByRole('option', { name: 'new approved' }).waitFor()
  // The outdated answer must not replace the previews of `new`, which are looked at again after
  // Escape.
  answers.get('old')!()
  await box.press('Escape')
  await ann.locator('.preview-items').waitFor({ state: 'detached' })
  await box.press('End')
  await ann.getByRole('option', { name: 'new approved' }).waitFor()
  // A choice that the server refuses brings the text back, and its previews can be opened again.
  server.faults.set({ method: 'executeSlashCommandPreview', error: 'error-not-allowed' })
  await box.press('Enter')
  await ann.locator('.pn-toast--error').waitFor()
  await expect.poll(() => box.inputValue()).toBe('/sticker new')
  server.faults.set({})
  await box.press('End')
  await ann.getByRole('option', { name: 'new approved' }).waitFor()
  // With two previews, ArrowUp is expected to land on the last one, `shipped`.
  await box.press('ArrowUp')
  await box.press('Enter')
  await ann.locator('.message .emoji[data-emoji=shipped]').waitFor()
  // The previews of `new` were opened three times, but asked for just twice.
  expect([await box.inputValue(), asked]).toEqual(['', ['old', 'new', 'new']])

  // She may archive only her own rooms.
  await send('/archive')
  // A command that she has no permission for is answered as if it did not exist.
  await ann.locator('.message', { hasText: 'No such command' }).waitFor()
  server.data.setSetting('Message_AllowUnrecognizedSlashCommand', true)
  // The setting takes a moment to reach the page, so the text is sent again until it is posted as
  // a plain message. That may happen more than once, hence a count above zero.
  await expect.poll(() => send('/usr is full').then(() => said(ann, '/usr is full').count())).toBeGreaterThan(0)
  server.data.setSetting('Message_AllowUnrecognizedSlashCommand', false)
  await send('/join #nowhere')
  await ann.getByText('Invalid room').waitFor()
  // `toContain` leaves room for the space that `send` adds.
  await expect.poll(() => box.inputValue()).toContain('/join #nowhere')
  await send('/join #help')
  await ann.getByRole('heading', { name: /^help/ }).waitFor()
  await send('/open @cy')
  await ann.getByText('back at five').waitFor()

  const created = () => server.data.rooms.findOne({ name: 'fresh' })
  await send('/create #fresh')
  await expect.poll(created).toMatchObject({ t: 'c' })
  await ann.getByRole('link', { name: 'fresh' }).click()
  await ann.getByRole('heading', { name: /^fresh/ }).waitFor()
  // The command that was unknown in `lunch` works here, because she has created this room herself.
  await send('/archive')
  await expect.poll(created).toMatchObject({ archived: true })
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await ann.getByRole('heading', { name: /^lunch/ }).waitFor()

  // A method that never answers leaves the client's own stub as the one source of the message.
  server.replaceMethod('slashCommand', () => new Promise(() => {}))
  await send('/tableflip again')
  await ann.locator('.message.temp', { hasText: 'again (╯°□°）╯︵ ┻━┻' }).waitFor()
})

test('a command whose answer is lost has posted its text once, and a late one leads nobody away', async () => {
  const { open, server } = await startJourney()
  server.data.subscriptions.remove({ t: 'd', 'u._id': 'id-ann' })
  const ann = await open('ann', '/channel/general')
  // The method runs, but its answer is lost: the message is stored while the client still waits.
  server.faults.set({ method: 'slashCommand', drop: true })
  await write(ann, '/shrug who knows')
  await expect.poll(() => server.data.messages.find({ msg: /who knows ¯/ })).toHaveLength(1)
  server.faults.set({})
  server.faults.set({ disconnect: 0 })
  // A text that awaits its answer is kept under such a key, so an empty list means that the client
  // has settled everything.
  const unsent = () => ann.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('_pending_')))
  await expect.poll(unsent, { timeout: 15_000 }).toEqual([])
  expect([await box(ann).inputValue(), await said(ann, 'who knows ¯').count()]).toEqual(['', 1])

  // Keeps the answer back until she has moved on to `lunch`, where it must not open the room
  // `late`.
  let answer = () => {}
  server.replaceMethod('createDirectMessage', () => new Promise((resolve) => (answer = () => resolve({ rid: 'late' }))))
  await write(ann, '/open @eve ')
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await ann.getByRole('heading', { name: /^lunch/ }).waitFor()
  answer()
  await expect.poll(unsent).toEqual([])
  expect(new URL(ann.url()).pathname).toBe('/channel/lunch')

  // Two ways to have gone on before `/join` is answered: first she changes the room, then she
  // stays but types. Neither time may `help` open.
  server.faults.set({ method: 'slashCommand', delay: 1500 })
  await write(ann, '/join #help ')
  await ann.getByRole('link', { name: 'general', exact: true }).click()
  await ann.getByRole('heading', { name: /^general/ }).waitFor()
  await expect.poll(unsent, { timeout: 10_000 }).toEqual([])
  await write(ann, '/join #help ')
  await ann.keyboard.type('Next')
  await expect.poll(unsent, { timeout: 10_000 }).toEqual([])
  // Typing on after the answer shows that the box has kept both its text and the focus.
  await ann.keyboard.type(' week')
  expect([new URL(ann.url()).pathname, await box(ann).inputValue()]).toEqual(['/channel/general', 'Next week'])
})

test('a command goes by what was typed: it takes neither the quote above it nor the lines behind it, and returns alone', async () => {
  const { open, server } = await startJourney()
  // Makes her an owner, so that she may set the topic.
  server.data.subscriptions.update({ rid: 'id-general', 'u._id': 'id-ann' }, { $set: { roles: ['owner'] } })
  const ann = await open('ann', '/channel/general')
  const last = () => server.data.messages.find({ rid: 'id-general' }, { sort: { ts: -1 }, limit: 1 })[0]
  const quoted = said(ann).last()
  // Taken now, because `last()` looks afresh at each call and will soon return another message.
  const { _id } = last()
  await chooseMessageAction(quoted, 'Quote')
  await write(ann, '/topic Soup at one')
  await expect.poll(() => server.data.rooms.findOne('id-general')!.topic).toBe('Soup at one')
  await write(ann, '+:tada:')
  const reacted = () => server.data.messages.find({ rid: 'id-general', 'reactions.:tada:': { $exists: true } })
  await expect.poll(() => reacted().length).toBeGreaterThan(0)
  await write(ann, '/shrug one\ntwo')
  // The quote has outlasted the topic and the reaction, and goes out with the first command that
  // posts a message. The second line stays behind in the box.
  await expect.poll(() => last().msg).toMatch(new RegExp(`^\\[ \\]\\(.+msg=${_id}\\) one ¯`))
  expect(await box(ann).inputValue()).toBe('two')

  await quoted.hover()
  await quoted.getByRole('button', { name: 'Reply in thread' }).click()
  await box(ann).fill('/sticker shipped')
  await ann.getByRole('option', { name: 'shipped' }).waitFor()
  await box(ann).press('Enter')
  // `tmid` shows that the chosen preview went into the thread, not into the room.
  await expect.poll(last).toMatchObject({ msg: ':shipped:', tmid: expect.any(String) })

  await write(ann, '/join #halp')
  // The failure arrives in the middle of this text and must not get mixed up with it. The command
  // returns once the box is empty again.
  await ann.keyboard.type('Hello all, the soup is ready', { delay: 30 })
  await ann.getByText('Invalid room').waitFor()
  await ann.keyboard.press('Enter')
  await expect.poll(() => last().msg).toBe('Hello all, the soup is ready')
  await expect.poll(() => box(ann).inputValue()).toBe('/join #halp')
})

test('a command that is typed before the lists of commands are here waits for them, and comes back without them', async () => {
  const { open, server } = await startJourney()
  // Known to the server alone, so the client can't tell whether it exists until the list is here.
  slashCommands(server).add('wave', {
    description: '',
    run: (caller, _, message) => server.call(caller, 'sendMessage', [{ ...message, msg: 'Hello, all!' }]),
  })
  server.faults.set({ rest: 'commands.list', delay: 3000 })
  const ann = await open('ann', '/channel/general')
  await write(ann, '/wave')
  await said(ann, 'Hello, all!').waitFor()

  server.faults.set({ rest: 'commands.list', error: 500 })
  const ben = await open('ben', '/home')
  // Installed before the room is loaded, so that the timers of that page can be moved forward.
  await ben.clock.install()
  await ben.goto(ann.url())
  await write(ben, '/wave')
  await ben.clock.fastForward(20_000)
  await ben.getByText('The server did not answer').waitFor()
  // Without the list nobody can say that the command is unknown, so the text returns with an error
  // about the server instead.
  expect(await box(ben).inputValue()).toBe('/wave')
  expect(await said(ben, 'No such command').count()).toBe(0)
})

test('a reaction and a chosen preview whose answers are lost are done once, and do not come back', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  const last = () => server.data.messages.find({ rid: 'id-general' }, { sort: { ts: -1 }, limit: 1 })[0]
  // Takes in drafts as well as pending texts, so an empty list means that nothing is left to come
  // back.
  const unsent = () => ann.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('messagebox_')))
  const cut = async () => {
    server.faults.set({})
    server.faults.set({ disconnect: 0 })
    await expect.poll(unsent, { timeout: 15_000 }).toEqual([])
    expect(await box(ann).inputValue()).toBe('')
  }
  server.faults.set({ method: 'setReaction', drop: true })
  await write(ann, '+:tada:')
  // The reaction has to be on the server before the connection is cut, or this would not be a lost
  // answer.
  await expect.poll(() => last().reactions?.[':tada:']).toEqual({ usernames: ['ann'] })
  await cut()
  // Had the call been repeated as a toggle, the reaction would be gone again.
  expect(last().reactions?.[':tada:']).toEqual({ usernames: ['ann'] })

  server.faults.set({ method: 'executeSlashCommandPreview', drop: true })
  await box(ann).fill('/sticker shipped')
  await ann.getByRole('option', { name: 'shipped' }).waitFor()
  await box(ann).press('Enter')
  await expect.poll(() => last().msg).toBe(':shipped:')
  await cut()
  expect(server.data.messages.find({ msg: ':shipped:' })).toHaveLength(1)
})

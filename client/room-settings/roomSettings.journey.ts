/*
 * Runs the room's side panels in real browser pages against a test server: the settings editor,
 * notifications, pruning and mailing. Each test starts its own journey, acts through the visible
 * controls and then looks at the server's data, at a second user's page or at recorded calls.
 * Server faults are set by method name and cleared again, to delay or refuse one call. Since
 * saving is asynchronous, results are mostly awaited or polled; a plain check stands where the
 * state must already hold.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { outbox } from '../../server/areas/mailer'
import { createRoom } from '../../server/chat/rooms'
import { accessibilityFaults } from '../../testing/accessibility'
import { button } from '../../testing/controls'
import { startJourney } from '../../testing/journey'
import { openPanel } from '../../testing/tabButtons'
import { randomId } from '../platform/random'

const design = 'id-design'

const said = (page: Page, text: string) => page.locator('.message').getByText(text)

/**
 * Returns save as a function, so that a test can press the button several times in the same open
 * editor.
 */
const openEditor = async (page: Page) => {
  const panel = await openPanel(page, 'channel-settings')
  await panel.getByRole('button', { name: 'Edit' }).click()
  return { panel, save: () => panel.getByRole('button', { name: 'Save' }).click() }
}

test('others follow a room to its new name and type, and a cancelled question holds back only its own change', async () => {
  const { open, server } = await startJourney()
  // Ben's address carries an extra parameter and a link to a message, to show below which of them
  // outlives the move.
  const [ann, ben] = await Promise.all([open('ann', '/group/design'), open('ben', '/group/design?x=1&msg=id-design-1')])
  const room = () => server.data.rooms.findOne(design)!
  const bensPanel = await openPanel(ben, 'channel-settings')
  // Waits for a button that Ben does have, since a panel that is still loading would pass the next
  // check for the wrong reason.
  await bensPanel.getByRole('button', { name: 'Leave' }).waitFor()
  expect(await bensPanel.getByRole('button', { name: /Edit|Delete/ }).count()).toBe(0)

  const { panel, save } = await openEditor(ann)
  // The form has the keys.
  await ann.keyboard.press('ControlOrMeta+a')
  await ann.keyboard.type('New Look!')
  // Turns the private group into a channel, so the address changes in both its type and its name.
  await panel.getByRole('switch', { name: 'Private' }).click()
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])
  await save()
  // The name loses its space, capital and exclamation mark in the address. The parameter x stays,
  // the link to the message goes.
  await ben.waitForURL('**/channel/newlook?x=1')
  await said(ben, 'Room type changed to: Channel by ann').waitFor()

  // Markup in a topic has to appear as the typed characters, both in the message and in Ben's
  // panel.
  await panel.getByLabel('Topic').fill('<b>R&D</b>')
  await panel.getByRole('switch', { name: 'Archived' }).click()
  await save()
  // Declines only the question about archiving. The topic from the same save must go through all
  // the same.
  await ann.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await said(ben, 'Room topic changed to: <b>R&D</b> by ann').waitFor()
  await bensPanel.getByText('<b>R&D</b>').waitFor()
  expect(room().archived).toBeUndefined()

  // Only the archiving is still unsaved. The count of topic messages at the end proves that the
  // topic is not sent a second time.
  await save()
  await button(ann, 'Yes, archive it!').click()
  await bensPanel.getByText('Room archived').waitFor()
  expect(server.data.messages.find({ rid: design, t: 'room_changed_topic' })).toHaveLength(1)
})

test('the editor keeps what is typed during a save, and refuses an age that would prune everything', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('RetentionPolicy_Enabled', true)
  const admin = await open('admin', '/channel/lunch')
  const room = () => server.data.rooms.findOne('id-lunch')!
  const { panel, save } = await openEditor(admin)

  // Holds the first save open for 400 milliseconds, long enough to type "second" while "first" is
  // under way.
  server.faults.set({ method: 'saveRoomSettings', delay: 400 })
  await panel.getByLabel('Description').fill('first')
  await save()
  await panel.getByLabel('Description').fill('second')
  await admin.getByText('Room description changed successfully').waitFor()
  server.faults.set({})

  await panel.getByRole('switch', { name: 'Hide System Messages' }).click()
  await panel.locator('.room-editor__kinds').click()
  await admin.getByRole('option', { name: 'Hide "User Join" messages' }).click()
  await button(admin, 'Automatically prune old messages: Disabled (Default)').click()
  await admin.getByRole('radio', { name: 'Enabled' }).click()
  await admin.keyboard.press('Escape')
  // This is the age from the global settings, shown before the room overrides it.
  await panel.getByText('Messages older than 30 days are automatically pruned here').waitFor()
  await panel.getByRole('switch', { name: 'Override global retention policy' }).click()
  const age = panel.getByLabel('Maximum message age')
  // An empty field and a negative number are both refused with the same notice, and nothing about
  // retention reaches the room.
  for (const typed of ['', '-1']) {
    await age.fill(typed)
    await save()
    await panel.getByText('Enter a number of days').waitFor()
  }
  expect(room().retention).toBeUndefined()

  await age.fill('365')
  await save()
  // The text typed during the first save arrives with this one, which shows that the finished save
  // did not overwrite it.
  await expect.poll(room).toMatchObject({ description: 'second', sysMes: ['uj'], retention: { maxAge: 365 } })
  await panel.getByRole('button', { name: 'Cancel' }).click()
  // An age of 365 days is put into words as one year.
  await panel.getByText('Messages older than 1 year are automatically pruned here').waitFor()
})

test('a picture is chosen by file, address or initials, and a default channel asks before it turns private', async () => {
  const { open, server } = await startJourney()
  const sent: unknown[] = []
  // Records each change without the room's id and stores nothing, so the room itself stays as it
  // was throughout the test.
  server.replaceMethod('saveRoomSettings', (_rid, ...change) => void sent.push(change))
  const admin = await open('admin', '/channel/general')
  const { panel, save } = await openEditor(admin)
  const saves = async (...change: unknown[]) => {
    await save()
    // Taking the calls out of the list while polling leaves it empty for the next use, so each
    // check sees only its own save.
    await expect.poll(() => sent.splice(0)).toEqual([change])
  }

  await panel
    .locator('input[type=file]')
    .setInputFiles({ name: 'a.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF') })
  // The three bytes "GIF" are "R0lG" in base64, and the type comes from the chosen file.
  await saves('roomAvatar', { service: 'upload', blob: 'data:image/gif;base64,R0lG', contentType: 'image/gif' })
  await panel.getByRole('textbox', { name: 'URL' }).fill('/logo.png')
  // Enter takes over the typed address; the save follows separately.
  await admin.keyboard.press('Enter')
  await saves('roomAvatar', { service: 'url', blob: '/logo.png', contentType: '' })
  await panel.getByRole('button', { name: 'Initials' }).click()
  await saves('roomAvatar', { service: 'initials', blob: '@general', contentType: '' })

  await panel.getByRole('switch', { name: 'Private' }).click()
  await save()
  await admin.getByRole('dialog').getByText('This is a default channel').waitFor()
  // The question is still open, so nothing may have been sent yet.
  expect(sent).toEqual([])
  await button(admin, 'Yes').click()
  await expect.poll(() => sent).toEqual([['roomType', 'p']])
})

test('notification preferences are saved one by one, and a refused one can be saved again', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/group/design')
  // Read anew from the server at each poll, because the form saves through several calls.
  const own = () => server.data.subscriptions.findOne({ rid: design, 'u.username': 'ann' })
  const panel = await openPanel(ann, 'push-notifications')
  const choose = async (row: RegExp, name: string) => {
    // Several rows begin with "Alerts"; the first one belongs to the desktop section.
    await panel.getByRole('button', { name: row }).first().click()
    await ann.getByRole('radio', { name }).click()
    // Closes the list of choices, so that the next row can be reached.
    await ann.keyboard.press('Escape')
  }
  await choose(/^Alerts/, 'Mentions')
  await choose(/^Sound/, 'Droplet')
  await choose(/^Notifications Duration/, '3 seconds')
  await panel.getByRole('switch', { name: 'Show counter' }).click()
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])

  // Refuses only the method for the sound. The level, the duration and the counter go through
  // other methods and must be stored in spite of it.
  server.faults.set({ method: 'saveAudioNotificationValue', error: 'error-not-allowed' })
  await button(ann, 'Save').click()
  await ann.getByRole('alert').waitFor()
  await expect
    .poll(own)
    .toMatchObject({ desktopNotifications: 'mentions', desktopNotificationDuration: 3, hideUnreadStatus: true })
  server.faults.set({})
  // Nothing is chosen again: the refused sound is still an unsaved change, so the same button
  // sends it.
  await button(ann, 'Save').click()
  await expect.poll(own).toMatchObject({ audioNotificationValue: 'droplet' })
})

test('pruning goes on in batches, spares what is pinned, and reaches the others', async () => {
  const { open, server } = await startJourney()
  const { messages } = server.data
  const u = { _id: 'id-cy', username: 'cy' }
  // Of 4016 messages one is pinned, which leaves 4015 to delete. The times rise by about a
  // millisecond each and end about a second in the past.
  const old = Array.from({ length: 4016 }, (_, n) => {
    const ts = new Date(Date.now() - 5000 + n)
    return { _id: `old-${n}`, rid: design, msg: `note ${n}`, u, ts, pinned: n === 4010 }
  })
  // Replaces the messages of this room only and keeps those of the others.
  messages.fill([...messages.find({ rid: { $ne: design } }), ...old])
  let batches = 0
  server.data.rooms.onChange((_, room, before) => {
    // A batch changes the room's message count once, so counting these changes counts the batches.
    if (room.msgs !== before?.msgs) batches++
  })
  const [ann, ben] = await Promise.all([open('ann', '/group/design'), open('ben', '/group/design')])
  // Ben must have the old messages on screen first, or their disappearance would prove nothing.
  await said(ben, 'note 4015').waitFor()

  const start = async () => {
    const panel = await openPanel(ann, 'clean-history')
    await panel.getByLabel('Exclude pinned messages').check()
    await panel.getByText('This will delete all messages in #design! (except those that are pinned)').waitFor()
    await button(ann, 'Prune').click()
    await button(ann, 'Yes, prune them!').click()
    return panel
  }
  server.faults.set({ method: 'cleanRoomHistory', error: 'error-not-allowed' })
  const panel = await start()
  await panel.getByText('Not allowed').waitFor()
  // After a failure the outcome stays in place of the form, so the panel is closed and opened
  // again for the second run.
  await panel.getByRole('button', { name: 'Close' }).click()

  server.faults.set({})
  await start()
  await panel.getByText('Prune finished').waitFor()
  expect(await panel.locator('.prune-outcome__count').textContent()).toBe('4015')
  // Batches of 2000, 2000 and 15 messages. The last falls short of the limit and ends the run.
  expect(batches).toBe(3)
  // Ben did nothing himself, and only the pinned message is left on his page.
  await expect.poll(() => ben.locator('.message .body').allTextContents()).toEqual(['note 4010'])
})

test('selected messages are mailed once recipients and messages are there, also from a phone', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/group/design', { viewport: { width: 390, height: 800 } })
  const panel = await openPanel(ann, 'mail-messages')
  // Presses Send and waits for the reason why it is refused. The three uses below follow the order
  // of the checks: recipients, addresses, messages.
  const refused = async (warning: string) => {
    await panel.getByRole('button', { name: 'Send' }).click()
    await panel.getByRole('alert').getByText(warning).waitFor()
  }
  await refused('You must select one or more users')
  await panel.getByLabel('To Users').fill('Be')
  await ann.getByRole('option', { name: '@ben' }).click()
  await panel.getByRole('button', { name: 'Remove Ben Brook' }).waitFor()
  const addresses = panel.getByLabel('To additional emails')
  // The comma completes the first address, which is why it is still among the recipients after the
  // field is filled with another.
  await addresses.pressSequentially('a@example.org,b')
  await refused('invalid emails: b')
  await addresses.fill('b@example.org')
  await refused("You haven't selected any messages")

  // While the panel is open, a click on a message selects it, even on a screen as narrow as this
  // one.
  await said(ann, 'Then let it cover the room there.').click()
  await panel.getByText('1 Messages selected').waitFor()
  // Enter in the subject must not send the mail, although by now everything needed is there.
  await panel.getByLabel('Subject').press('Enter')
  expect(outbox(server)).toEqual([])
  await panel.getByRole('button', { name: 'Send' }).click()
  await panel.getByText('Click the messages you would like to send').waitFor()
  expect(outbox(server)).toEqual([
    {
      to: ['ben@parlonet.example', 'a@example.org', 'b@example.org'],
      subject: "Here's a selected portion of design messages",
      text: 'ben: Then let it cover the room there.',
    },
  ])
  // After sending, the panel is back at its start, with no recipients left over.
  expect(await panel.locator('.pn-tags__tag').count()).toBe(0)
})

test('the title of a discussion is typed as it is meant, in its own editor and in the administration', async () => {
  const { open, server } = await startJourney()
  const { rooms, users } = server.data
  const title = 'Soup or salad?'
  // A discussion has a random id as its name, its title in fname and its parent room in prid.
  const fields = { t: 'c', name: randomId(), fname: title, prid: 'id-lunch' }
  const { _id, name } = createRoom(server, fields, users.findOne('id-admin')!)
  const admin = await open('admin', `/channel/${name}`)
  const { panel, save } = await openEditor(admin)
  await panel.getByLabel('Name').press('End')
  // Adds to the end of what the field shows, so the expected result also proves that it showed the
  // title and not the id.
  await admin.keyboard.type(' Or two?')
  await save()
  // The name, and with it the address, stays the same; only the title changes, with its spaces and
  // question marks intact.
  await expect.poll(() => rooms.findOne(_id)).toMatchObject({ name, fname: `${title} Or two?` })

  await admin.goto(new URL('/admin/rooms', admin.url()).href)
  await admin.getByLabel('Discussions').check()
  await admin.locator('tbody tr', { hasText: title }).click()
  const info = admin.locator('.contextual-bar')
  await info.getByRole('button', { name: 'Edit Name' }).click()
  await admin.keyboard.press('End')
  await admin.keyboard.type(' Or 3?')
  await info.getByRole('button', { name: 'Save' }).click()
  // The second addition builds on the first, so the administration has loaded the title as saved
  // by the room's own editor.
  await expect.poll(() => rooms.findOne(_id)).toMatchObject({ name, fname: `${title} Or two? Or 3?` })
})

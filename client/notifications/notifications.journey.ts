/*
 * Follows notifications from a message posted on the server to what the page shows and plays. The
 * page runs with a fake desktop that records texts and sounds, and `heard` returns both records
 * from their beginning. The expected lists therefore grow from step to step, and whatever should
 * have been silent would show up in a later comparison. The order of the steps matters, since each
 * builds on the preferences and the open room left by the one before.
 */
import { expect, test } from 'vitest'
import { customSounds } from '../../server/areas/sounds'
import { postMessage } from '../../server/chat/messages'
import { type Desktop, fakeDesktop } from '../../testing/desktop'
import { startJourney } from '../../testing/journey'

/**
 * Exists in the page, not in this process, so it may be used only inside `evaluate`.
 */
declare const desktop: Desktop

test('a message in another room is announced once, as the user wants it, and leads there', async () => {
  const { open, server } = await startJourney()
  const { users, subscriptions, messages } = server.data
  server.data.setSetting('UI_Use_Real_Name', false)
  users.update('id-ann', { $set: { settings: { preferences: { notificationsSoundVolume: 33 } } } })
  const ann = await open('ann', '/home')
  await ann.addInitScript(fakeDesktop)
  // An init script takes effect at the next load, so the page that is already open must load
  // again.
  await ann.reload()
  await ann.getByRole('link', { name: 'lunch', exact: true }).click()
  await ann.getByText('Soup, at half past twelve?').waitFor()

  const say = (rid: string, msg: string) => postMessage(server, { rid, msg, u: users.findOne('id-ben')! })
  const heard = () => ann.evaluate(() => [desktop.shown.map(({ text }) => text), desktop.played])
  /** Waits until the page has had all events up to now. */
  const sayHere = async (msg: string) => {
    say('id-lunch', `@ann ${msg}`)
    await ann.locator('.message', { hasText: msg }).waitFor()
  }

  await sayHere('in sight')
  // Busy only while this one message is posted. It must stay unannounced even though the user is
  // online again right after.
  users.update('id-ann', { $set: { status: 'busy' } })
  say('id-design', '@ann while busy')
  users.update('id-ann', { $set: { status: 'online' } })
  subscriptions.update('id-help-ann', { $set: { audioNotificationValue: 'none' } })
  say('id-help', '@ann <b>quietly</b>')
  // Of the three messages only the last is listed: the first was in sight and the second came
  // while busy. Its tags are gone, and 'none' kept it silent.
  await expect.poll(heard).toEqual([['#help | ben: @ann quietly'], []])

  say('id-design', '@ann 1 < 2 > 0')
  // Here '<' begins no tag, so the text stays whole. The volume preference of 33 becomes 0.33.
  await expect.poll(heard).toEqual([['#help | ben: @ann quietly', '#design | ben: @ann 1 < 2 > 0'], ['chime 0.33']])

  // The reply goes to the room of the notification, although another room is open.
  await ann.evaluate(() => desktop.shown[0].dispatchEvent(Object.assign(new Event('reply'), { response: 'Yes?' })))
  await expect.poll(() => messages.find({ rid: 'id-help', msg: 'Yes?' })).toHaveLength(1)
  await ann.evaluate(() => desktop.shown[1].dispatchEvent(new Event('click')))
  await ann.getByRole('heading', { name: /^design/ }).waitFor()
  expect(await ann.evaluate(() => desktop.shown[1].isClosed)).toBe(true)

  // A room that the user has never seen rings with the sound of their choice, here an uploaded one.
  server.files.set('/custom-sounds/1gong.mp3', { name: '1gong', type: 'audio/mpeg', bytes: Buffer.from('ID3') })
  customSounds(server).insert({ _id: '1gong', name: 'Gong', extension: 'mp3' })
  // This replaces the whole `settings` object, so the volume of 33 is gone and the sounds from
  // here on play at 1.
  users.update('id-ann', { $set: { settings: { preferences: { newRoomNotification: '1gong' } } } })
  // A subscription without `ls` counts as a room the user has never seen.
  subscriptions.update('id-news-ann', { $unset: { ls: 1 } })
  await expect.poll(async () => (await heard())[1]).toEqual(['chime 0.33', '1gong 1'])

  // The room that the user has left for the home page is no longer in sight.
  await ann.evaluate(() => {
    // `pushState` fires no `popstate` itself, so the event is dispatched for the router to notice
    // the new address.
    history.pushState(null, '', '/home')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await ann.getByRole('heading', { name: 'Home' }).waitFor()
  say('id-design', '@ann come back')
  await expect
    .poll(heard)
    .toEqual([expect.arrayContaining(['#design | ben: @ann come back']), ['chime 0.33', '1gong 1', 'chime 1']])

  // Decodes the built-in sound files without playing them. A missing or damaged file would make
  // the decoding reject, and an almost empty one would fail the limit of 0.2 seconds.
  const lengths = await ann.evaluate(async () => {
    const files = [...document.querySelectorAll<HTMLAudioElement>('audio[src^="sounds/"]')].map(({ src }) => fetch(src))
    const decoder = new OfflineAudioContext(1, 1, 24_000)
    return Promise.all(
      files.map(async (file) => (await decoder.decodeAudioData(await (await file).arrayBuffer())).duration),
    )
  })
  expect(lengths.filter((seconds) => seconds > 0.2)).toHaveLength(8)
})

test('a room that is new to the user rings also at the first login in a browser', async () => {
  const { open, server, url } = await startJourney()
  // Prepared before the login, so the room arrives with the first load of subscriptions and not as
  // a later change.
  server.data.subscriptions.update('id-news-ann', { $unset: { ls: 1 }, $set: { alert: true } })
  const page = await open()
  await page.addInitScript(fakeDesktop)
  const login = JSON.stringify({ userId: 'id-ann', ...server.credentials.issue('id-ann') })
  // Storage belongs to an origin, so the login is written from a page that is already open there,
  // and the next navigation finds it.
  await page.evaluate((login) => localStorage.setItem('pn-login', login), login)
  await page.goto(`${url}/home`)
  await expect.poll(() => page.evaluate(() => desktop.played)).toEqual(['door 1'])
})

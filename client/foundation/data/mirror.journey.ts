/*
 * Runs whole journeys in a browser page against the test server, to show how the page recovers
 * when its copy of the data falls behind or holds bad records. The tests change the server's data
 * directly or through server functions, then wait until the page shows the result. The order
 * matters: what is changed before `open` arrives with the first load, and what is changed later
 * has to reach a running page.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { removeMember } from '../../../server/chat/rooms'
import { startJourney } from '../../../testing/journey'

test('a room closes when access is lost, however the server reports it, and other pages stay open', async () => {
  const { open, server, url } = await startJourney()
  const { _id } = server.data.users.findOne({ username: 'ann' })!
  const ann = await open('ann', '/channel/lunch')
  const room = (name: string) => ann.locator(`#chat-window-id-${name}`)
  const row = (name: string) => ann.locator('.rooms-list').getByRole('link', { name })
  await room('lunch').waitFor()
  // `pushState` fires no event of its own, so `popstate` is dispatched by hand to make the page
  // follow the new address.
  await ann.evaluate(() => {
    history.pushState(null, '', '/room-not-found/c/nowhere')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await room('lunch').waitFor({ state: 'hidden' })

  server.faults.set({ disconnect: 1 })
  removeMember(server, _id, 'id-lunch')
  await room('lunch').waitFor({ state: 'detached' })
  await row('lunch').waitFor({ state: 'detached' })
  // Lunch was open but not in front, so losing it must leave the address alone. Help is in front
  // when it goes, which is why that case ends at `/home`.
  expect(ann.url()).toBe(`${url}/room-not-found/c/nowhere`)

  await row('help').click()
  await room('help').waitFor()
  // Only the event is sent here, without `removeMember`, so the event alone has to close the room.
  server.notifyUser(_id, 'rooms-changed', 'removed', { _id: 'id-help' })
  await room('help').waitFor({ state: 'detached' })
  await expect.poll(() => ann.url()).toBe(`${url}/home`)
})

test('roles are loaded again after a reconnection, and after the browser’s Back', async () => {
  const { open, server, url } = await startJourney()
  const appoint = (roles: string[]) =>
    server.data.subscriptions.update({ rid: 'id-lunch', 'u.username': 'ben' }, { $set: { roles } })
  appoint(['leader'])
  const ann = await open('ann', '/channel/lunch')
  await ann.locator('.room-leader').waitFor()

  server.faults.set({ disconnect: 1 })
  appoint([])
  await ann.locator('.room-leader').waitFor({ state: 'detached' })

  // This leaves the page altogether. Back may restore it from memory with the old description, or
  // start it anew, and 'Cook' has to appear in both cases.
  await ann.goto(`${url}/avatar/ann`)
  server.data.roles.update('owner', { $set: { description: 'Cook' } })
  await ann.goBack()
  await ann.locator('.message').getByText('Cook').first().waitFor()
})

test('only the malformed records are dropped', async () => {
  const { open, server } = await startJourney()
  const { data } = server
  const ben = data.users.findOne({ username: 'ben' })!
  const rid = 'id-lunch'
  // `fields` is spread last so that it can override the defaults: `u: undefined` takes the sender
  // away.
  const broken = (fields: object) => data.messages.insert({ rid, msg: '', ts: new Date(), u: ben, ...fields })
  data.subscriptions.update({ rid: 'id-help' }, { $set: { name: 404, fname: null } })
  data.rooms.update(rid, { $set: { sysMes: [null] } })
  data.roles.update('admin', { $set: { scope: null } })
  data.roles.update('owner', { $set: { scope: 'Planets' } })
  broken({ msg: 'From nobody', u: undefined, blocks: [] })
  const ann = await open('ann', '/channel/lunch')
  const shown = (text: string) => ann.locator('.messages-box').getByText(text).waitFor()
  await shown('From nobody')
  // The numeric name has to show up as text, so this subscription is repaired rather than dropped.
  await ann.getByRole('link', { name: '404' }).waitFor()

  broken({ msg: 'Timeless', ts: 'soon' })
  broken({ msg: 'From nobody again', u: undefined })
  // Posted after the two broken messages, so its arrival shows that they haven't stopped the ones
  // that follow.
  postMessage(server, { rid, msg: 'Still here', u: ben })
  await shown('Still here')
  const box = ann.locator('.pn-message-box__textarea')
  await box.press('ArrowUp')
  await box.fill('@')
  await ann.getByRole('option', { name: '@ben' }).waitFor()
})

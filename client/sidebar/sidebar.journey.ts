/*
 * Follows the sidebar through a browser page: the actions in a room's menu, presence, last
 * messages and the start room. Each test starts its own server and changes its data directly where
 * the page offers no way or another user would act. Most checks poll, because the page learns of
 * such changes later; a check without polling comes after a step that has already waited for the
 * result.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { addMember, removeMember } from '../../server/chat/rooms'
import { startJourney } from '../../testing/journey'
import { chooseRoomAction } from '../../testing/roomMenu'

/** The names in a section of the sidebar. */
const listed = (page: Page, section: string) =>
  page.getByRole('list', { name: section }).locator('.sidebar-item__ellipsis').allTextContents()

/**
 * Finds a row by the exact text of its name, so a room whose name merely contains the wanted one
 * doesn't match.
 */
const row = (page: Page, room: string) =>
  page.locator('.sidebar-item__link').filter({ has: page.locator(`.sidebar-item__ellipsis:text-is("${room}")`) })

test('the menu of a room favours, marks, hides and leaves it', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/lunch')
  await expect.poll(() => listed(ann, 'Favorites')).toEqual(['general', 'design'])
  await chooseRoomAction(ann, 'lunch', 'Favorite')
  await expect.poll(() => listed(ann, 'Favorites')).toContain('lunch')
  await chooseRoomAction(ann, 'news', 'Mark Read')
  await expect.poll(() => listed(ann, 'Unread')).toEqual(['Ben Brook', 'help'])
  await chooseRoomAction(ann, 'lunch', 'Mark Unread')
  await expect.poll(() => listed(ann, 'Unread')).toContain('lunch')
  // The room on the screen can't stay open once it is marked unread, or it would count as read
  // again, so the page goes home.
  await expect.poll(() => new URL(ann.url()).pathname).toBe('/home')

  await ann.getByRole('link', { name: 'news' }).click()
  await expect.poll(() => new URL(ann.url()).pathname).toBe('/channel/news')
  await chooseRoomAction(ann, 'news', 'Hide Room')
  await ann.getByRole('button', { name: 'Yes, hide it!' }).click()
  await ann.getByRole('link', { name: 'news' }).waitFor({ state: 'detached' })
  await expect.poll(() => new URL(ann.url()).pathname).toBe('/home')

  await ann.getByRole('link', { name: 'design' }).click()
  await chooseRoomAction(ann, 'design', 'Leave room')
  await ann.getByRole('button', { name: 'Yes, leave it!' }).click()
  // Ann is the only owner, so leaving is refused, and the room must still be open after the dialog
  // is closed.
  await ann.getByRole('dialog').getByText('You are the last owner').waitFor()
  await ann.keyboard.press('Escape')
  expect(new URL(ann.url()).pathname).toBe('/group/design')
  const { _id } = server.data.subscriptions.findOne({ name: 'design', 'u.username': 'ben' })!
  // Makes Ben a second owner directly in the server's data, after which the same action succeeds.
  server.data.subscriptions.update(_id, { $set: { roles: ['owner'] } })
  await chooseRoomAction(ann, 'design', 'Leave room')
  await ann.getByRole('button', { name: 'Yes, leave it!' }).click()
  await ann.getByRole('link', { name: 'design' }).waitFor({ state: 'detached' })
  await expect.poll(() => new URL(ann.url()).pathname).toBe('/home')
})

test('a refused action leaves the rooms unchanged and shows the reason', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  const rooms = () => ann.locator('.rooms-list').innerText()
  await expect.poll(rooms).toContain('lunch')
  const before = await rooms()
  for (const [method, choice] of [
    ['toggleFavorite', 'Unfavorite'],
    ['unreadMessages', 'Mark Unread'],
    ['hideRoom', 'Hide Room'],
  ]) {
    // The refusal comes 300 ms late. Anything the page has changed ahead of the answer must be
    // undone by the time the alert shows.
    server.faults.set({ method, delay: 300, error: `no ${method}` })
    await chooseRoomAction(ann, 'general', choice)
    if (method === 'hideRoom') await ann.getByRole('button', { name: 'Yes, hide it!' }).click()
    await ann.getByRole('alert').getByText(`no ${method}`).waitFor()
    // Compares the whole text of the list, so a lost badge, a moved room or a missing section
    // would all be noticed.
    expect(await rooms()).toBe(before)
  }
  server.faults.set({ method: 'readMessages', error: 'no readMessages' })
  await chooseRoomAction(ann, 'news', 'Mark Read')
  await ann.getByRole('alert').getByText('no readMessages').waitFor()
  expect(await rooms()).toBe(before)
})

test('presence is fetched in batches for users in view, once per connection', async () => {
  const { open, server } = await startJourney({ subscriptions: 1000 })
  // With rooms grouped by type and no section for unread ones, the direct messages form a single
  // list in which a row's position can be calculated.
  const preferences = { sidebarGroupByType: true, sidebarShowUnread: false }
  server.data.users.update({ username: 'ann' }, { $set: { settings: { preferences } } })
  for (const { _id } of server.data.users.find({ username: /^colleague/ })) {
    // Busy differs from the Offline that shows without a connection, so seeing it proves that a
    // presence has been fetched and drawn.
    server.data.users.update(_id, { $set: { status: 'busy' } })
  }
  const ann = await open('ann', '/home')
  const asked: string[][] = []
  // Only requests with an ids parameter are recorded, so each entry in the list is the batch of
  // one presence request.
  ann.on('request', (request) => {
    const ids = new URL(request.url()).searchParams.get('ids')
    if (ids) asked.push(ids.split(','))
  })
  const list = ann.locator('.rooms-list')
  // The position attribute counts from one, so row 0 is looked up as position 1.
  const person = (row: number, status: string) =>
    ann
      .locator(`.type-d [aria-posinset="${row + 1}"]`)
      .getByRole('img', { name: status })
      .waitFor()
  // Rows are taken to be 32 pixels high: row 50 begins 1600 pixels below the start of its section.
  // The row is handed over as an argument because the function runs in the page and can't see the
  // test's variables.
  const scrollTo = (row: number) =>
    list.evaluate((element, row) => {
      element.scrollTop = element.querySelector<HTMLElement>('.type-d')!.offsetTop + row * 32
    }, row)

  // Waits for the heading to exist, not to be visible, as it may lie below the part of the list in
  // view.
  await list.getByRole('heading', { name: 'Direct Messages' }).waitFor({ state: 'attached' })
  await scrollTo(0)
  await person(0, 'Busy')
  expect(asked).toHaveLength(1)
  const shown = await list.evaluate((element) => element.clientHeight / 32)
  // The batch may differ from the visible rows by one or so: a list 640 pixels high shows 20 rows,
  // so 19 to 21 ids pass.
  expect(Math.abs(asked[0].length - shown)).toBeLessThan(2)

  await scrollTo(50)
  await person(50, 'Busy')
  await scrollTo(0)
  // Gives a repeated request for the first rows time to appear. There must be none, since their
  // presence is known already.
  await ann.waitForTimeout(1500)
  expect(asked).toHaveLength(2)

  // Covers more users than fit in one URL, rows that only scrolled past, and a server that fails at first.
  server.faults.set({ rest: 'users.presence', error: 500 })
  // The first two requests get HTML with a status of 200, which can't be read as JSON. Later ones
  // reach the server and its error 500 until the fault is cleared.
  await ann.route('**/users.presence*', (route) => route.fulfill({ body: '<p>Back soon</p>' }), { times: 2 })
  await ann.setViewportSize({ width: 1280, height: 5000 })
  // The scrolling doesn't pause, so the rows in between pass by without being looked at. It ends
  // at row 0, where some 156 rows fit into 5000 pixels.
  for (const row of [90, 110, 130, 150, 0]) await scrollTo(row)
  await expect.poll(() => asked.length).toBeGreaterThan(3)
  // Entries 0 and 1 are the requests from before, so this is the first batch of the tall view,
  // filled up to 100 ids. The remaining users have to follow in the next one.
  expect(asked[2]).toHaveLength(100)
  // Rows just outside the view are rendered and may count; rows that only scrolled past would fill this request.
  expect(asked[3].length).toBeLessThan(100)
  server.faults.set({})
  // Row 140 lies beyond the first hundred, so it turns busy only if the later batch is also tried
  // again after its failures.
  await person(140, 'Busy')

  server.faults.set({ disconnect: 60_000 })
  // A lost connection makes the known presences void. Busy can return only when they are fetched
  // again over the new connection.
  await person(140, 'Offline')
  server.faults.set({})
  await person(140, 'Busy')
})

test('a room’s last message shows on one line, with its author where needed', async () => {
  const { open, server } = await startJourney()
  const { rooms, users } = server.data
  users.update({ username: 'ann' }, { $set: { settings: { preferences: { sidebarViewMode: 'extended' } } } })
  const ann = await open('ann', '/home')
  const [own, ben] = ['ann', 'ben'].map((username) => {
    const { _id, name } = users.findOne({ username })!
    return { _id, username, name }
  })
  // Replaces the room's last message on the server and waits for the row to show the expected
  // text. An undefined message stays undefined and so clears the field. The direct room is found
  // by its two members instead of by a name.
  const say = async (room: 'lunch' | 'Ben Brook', lastMessage: object | undefined, expected: string) => {
    const selector = room === 'lunch' ? { name: room } : { t: 'd', usernames: ['ann', 'ben'] }
    rooms.update(selector, {
      $set: { lastMessage: lastMessage && { _id: 'last', msg: '', ts: new Date(), ...lastMessage } },
    })
    const text = row(ann, room).locator('.sidebar-item__message')
    await expect.poll(() => text.innerText()).toBe(expected)
  }
  // The line break inside the message becomes a space and the asterisks vanish, while "<b>"
  // appears as plain text. The break in the expected text separates the author from the message.
  await say('lunch', { u: ben, msg: 'One\n*two* <b>' }, 'Ben Brook:\nOne two <b>')
  await say('lunch', { u: own, msg: 'Mine' }, 'You:\nMine')
  await say('lunch', { u: own }, 'You sent an attachment')
  await say('lunch', { u: ben }, 'Ben Brook sent an attachment')
  await say('lunch', { u: ben, t: 'vylo_call' }, 'Ben Brook started a call')
  await say('lunch', { u: ben, t: 'e2e', msg: 'Xy3' }, '******')
  await say('lunch', undefined, 'No messages yet')
  // In a direct room the other person's name is left out, as the row already bears it, but "You"
  // is kept for one's own messages.
  await say('Ben Brook', { u: ben, msg: 'Soup?' }, 'Soup?')
  await say('Ben Brook', { u: ben }, 'Sent an attachment')
  await say('Ben Brook', { u: own, t: 'vylo_call' }, 'You started a call')
})

test('whoever was removed from a room and added again while away still sees its last message', async () => {
  const { open, server } = await startJourney()
  const { rooms, subscriptions, users } = server.data
  users.update('id-ann', { $set: { settings: { preferences: { sidebarViewMode: 'extended' } } } })
  const ann = await open('ann', '/home')
  const text = row(ann, 'lunch').locator('.sidebar-item__message')
  const before = await text.innerText()
  // The page must be offline for both changes, so that it meets only their outcome: a membership
  // that exists, as before.
  server.faults.set({ disconnect: 60_000 })
  removeMember(server, 'id-ann', 'id-lunch')
  addMember(server, users.findOne('id-ann')!, rooms.findOne('id-lunch')!)
  // This later change serves as a signal. Once news is among the favourites, the page has caught
  // up, and the check of the lunch row says something.
  subscriptions.update('id-news-ann', { $set: { f: true } })
  server.faults.set({})
  await expect.poll(() => listed(ann, 'Favorites')).toContain('news')
  await expect.poll(() => text.innerText()).toBe(before)
})

test('the root URL opens the start room that the administrator has chosen', async () => {
  const { open, server } = await startJourney()
  server.data.settings.update('First_Channel_After_Login', { $set: { value: 'lunch' } })
  // The chosen start room applies to the root and to /home, but a URL that names a room wins over
  // it.
  for (const [path, expected] of [
    ['/', '/channel/lunch'],
    ['/home', '/channel/lunch'],
    ['/channel/help', '/channel/help'],
  ]) {
    const ann = await open('ann', path)
    // Waits for the link that is marked as current. Its name is the third part of the path:
    // "/channel/lunch" splits into an empty string, "channel" and "lunch".
    await ann
      .getByRole('link', { name: expected.split('/')[2] })
      .and(ann.locator('[aria-current]'))
      .waitFor()
    expect(new URL(ann.url()).pathname).toBe(expected)
  }
})

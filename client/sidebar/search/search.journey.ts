/*
 * Drives the search in a browser page against a test server, covering typing, arrow keys, late
 * answers, focus and the drawer on a phone. Faults and replaced methods on the server decide when
 * and what it answers, so they have to be set before the step they affect.
 */
import { expect, test } from 'vitest'
import { createRoom } from '../../../server/chat/rooms'
import { startJourney } from '../../../testing/journey'

test('a search asks the server once for what was typed last, and arrow keys lead to a result', async () => {
  const { open, server, url } = await startJourney()
  const asked: unknown[][] = []
  const names: Record<string, string[]> = { gene: ['general', 'genetics', 'gene-pool'] }
  // Only the complete word "gene" has rooms here, and each call is recorded. A request for a
  // shorter prefix would therefore show up as an extra entry in the list.
  server.replaceMethod('spotlight', (...args) => {
    asked.push(args)
    const rooms = (names[String(args[0])] ?? []).map((name) => ({ _id: `id-${name}`, t: 'c', name, fname: name }))
    return { rooms }
  })
  const ann = await open('ann', '/home?layout=wide&msg=elsewhere')
  await ann.getByRole('navigation').getByRole('link', { name: 'general' }).waitFor()
  // With the page's clock stopped, a busy machine can't turn the gaps between keys into pauses.
  await ann.clock.pauseAt(Date.now() + 10_000)
  await ann.keyboard.press('Control+k')
  const field = ann.getByRole('combobox', { name: 'Search' })
  await field.pressSequentially('#gene')
  await ann.clock.resume()
  const options = ann.getByRole('option')
  await expect.poll(() => options.allInnerTexts()).toEqual(['general', 'genetics', 'gene-pool'])
  // The "#" is cut off and turns the search for users off. The exceptions hold just Ann's own
  // username, as no direct room is among her matches.
  expect(asked).toEqual([['gene', ['ann'], { users: false, rooms: true }]])

  await field.press('ArrowDown')
  await field.press('ArrowUp')
  // The selection wraps round: going up past the first option ends on gene-pool, the last one, and
  // the next ArrowDown leads back to general.
  await field.press('ArrowUp')
  expect(await ann.getByRole('option', { selected: true }).innerText()).toBe('gene-pool')
  await field.press('ArrowDown')
  await field.press('Enter')
  // The layout parameter survives the change of room, while the msg parameter of the start URL is
  // dropped.
  await expect.poll(() => ann.url()).toBe(`${url}/channel/general?layout=wide`)
  expect(await field.count()).toBe(0)
})

test('a late answer for an earlier text never replaces what a later one has found', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  // The page is loaded again because its first socket may have opened before anyone listened. The
  // wait is registered ahead of the reload so that the new socket can't be missed.
  const [socket] = await Promise.all([ann.waitForEvent('websocket'), ann.reload()])
  const holds = (text: string) => (frame: { payload: string | Buffer }) => frame.payload.includes(text)
  await ann.getByRole('button', { name: 'Search' }).click()
  const field = ann.getByRole('combobox', { name: 'Search' })
  server.faults.set({ method: 'spotlight', delay: 1500 })
  const lateAnswer = socket.waitForEvent('framereceived', holds('"username":"eve"'))
  // The delay may be lifted only once the frame for "ev" has left, or that query could be answered
  // at once. The closing quote in the pattern keeps it from matching a longer text.
  await Promise.all([socket.waitForEvent('framesent', holds('"params":["ev"')), field.fill('ev')])
  server.faults.set({})
  await field.fill('dee')
  const options = ann.getByRole('option')
  await expect.poll(() => options.allInnerTexts()).toEqual(['Dee Diaz'])
  // Without this wait the last check could pass simply because the late answer had not arrived
  // yet.
  await lateAnswer
  expect(await options.allInnerTexts()).toEqual(['Dee Diaz'])
})

test('on a phone the search by keys takes the sidebar away again', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/home', { viewport: { width: 390, height: 700 } })
  await ann.getByRole('main').waitFor()
  const sidebar = ann.getByRole('navigation')
  await ann.keyboard.press('Control+k')
  const field = ann.getByRole('combobox', { name: 'Search' })
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true)
  await field.press('Escape')
  await sidebar.waitFor({ state: 'hidden' })

  await ann.keyboard.press('Control+k')
  // A click into the field makes the difference from the first round: Escape then removes the
  // search but leaves the sidebar open.
  await field.click()
  await field.press('Escape')
  // The visibility check below doesn't wait, so the search must be gone before it runs.
  await field.waitFor({ state: 'detached' })
  expect(await sidebar.isVisible()).toBe(true)
})

test('a room that is found has its menu, from which one returns to the search', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  await ann.getByRole('button', { name: 'Search' }).click()
  const field = ann.getByRole('combobox', { name: 'Search' })
  await field.fill('lun')
  await ann.getByRole('option', { name: 'lunch' }).hover()
  await ann.getByRole('listbox').locator('.sidebar-item__menu').click()
  await ann.getByRole('menuitem', { name: 'Favorite' }).click()
  await expect.poll(() => server.data.subscriptions.findOne('id-lunch-ann')?.f).toBe(true)
  expect(await field.evaluate((element) => element === document.activeElement)).toBe(true)
})

test('a room that comes late leaves the focus where one has gone to search', async () => {
  const { open, server } = await startJourney()
  // Ben creates the room and its lookup is delayed by a second, so the search field is there
  // before the room is.
  createRoom(server, { t: 'c', name: 'garden' }, server.data.users.findOne('id-ben')!)
  server.faults.set({ method: 'getRoomByTypeAndName', delay: 1000 })
  const ann = await open('ann', '/channel/garden')
  await ann.getByRole('button', { name: 'Search' }).click()
  const field = ann.getByRole('combobox', { name: 'Search' })
  await field.waitFor()
  await ann.locator('.shown .js-input-message').waitFor()
  // These keys go to whatever has the focus, not to the field as such. Typing starts after the
  // message box has appeared, which is when the room could have taken the focus.
  await ann.keyboard.type('eve')
  expect(await field.inputValue()).toBe('eve')
})

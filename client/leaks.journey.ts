/*
 * Checks that closed rooms and ended logins let go of their views, event listeners and
 * subscriptions. watchCounts reads these from the websocket frames and from the browser's
 * debugging protocol. The test takes the counts after one round through some rooms as its measure,
 * then repeats the round with other rooms and after a new login. Each round ends in the same
 * rooms, or the counts could not be compared.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../server/chat/messages'
import { createRoom, directRoom } from '../server/chat/rooms'
import { signIn } from '../testing/controls'
import { startJourney } from '../testing/journey'
import { openPanel } from '../testing/tabButtons'

/** Counts what a page holds on to. */
const watchCounts = async (page: Page) => {
  const subscriptions = new Set<string>()
  page.on('websocket', (socket) => {
    // Subscriptions belong to a connection, so a new socket starts from none.
    subscriptions.clear()
    socket.on('framesent', ({ payload }) => {
      const { msg, id } = JSON.parse(String(payload))
      if (msg === 'sub') subscriptions.add(id)
      if (msg === 'unsub') subscriptions.delete(id)
    })
  })
  // Opens a socket that is counted from its first frame, as the handler above misses one that is
  // already open. The list of views is created afterwards, because a reload would wipe it.
  await page.reload()
  const tools = await page.context().newCDPSession(page)
  await page.evaluate('window.views = []')

  const listenersOn = async (expression: string) => {
    // Yields a handle to the object rather than a copy, and its objectId is what the request for
    // listeners needs.
    const { result } = await tools.send('Runtime.evaluate', { expression })
    return (await tools.send('DOMDebugger.getEventListeners', { objectId: result.objectId! })).listeners.length
  }

  return {
    count: async () => ({
      subscriptions: subscriptions.size,
      listeners: (await listenersOn('window')) + (await listenersOn('document')),
    }),
    // A weak reference keeps no view alive, so noting one does not itself cause a leak.
    noteView: () => page.evaluate(`views.push(new WeakRef(document.querySelector('.shown')))`),
    /** How many of the noted views have left the page and still survive a garbage collection. */
    async closedViews() {
      await tools.send('HeapProfiler.collectGarbage')
      // A collected view gives undefined, which is not false, and a view still in the page gives
      // true. Neither is counted.
      return page.evaluate<number>('views.filter((view) => view.deref()?.isConnected === false).length')
    },
  }
}

test('closed rooms, their panels and ended logins leave no nodes, listeners or subscriptions', async () => {
  const { open, server } = await startJourney()
  const { users } = server.data
  const ann = users.findOne('id-ann')!
  server.data.setSetting('E2E_Enable', true)
  const page = await open(undefined, '/home')
  const { count, noteView, closedViews } = await watchCounts(page)

  const go = async (path: string, rid: string) => {
    // pushState fires no event, so popstate is sent by hand. A real page load would free the
    // memory and hide a leak.
    await page.evaluate(`history.pushState(null, '', '${path}'); dispatchEvent(new PopStateEvent('popstate'))`)
    await page.locator(`.shown #chat-window-${rid} .message`).first().waitFor()
    await noteView()
  }

  // Makes a channel, an encrypted group and a direct conversation for each name. Each gets a
  // message with a file and a reply, so that there is a thread to open.
  const newRooms = (name: string) => {
    const other = users.insert({ ...ann, _id: name, username: name, emails: [] })
    const rooms = {
      [`/channel/${name}-open`]: createRoom(server, { t: 'c', name: `${name}-open` }, ann),
      [`/group/${name}-secret`]: createRoom(server, { t: 'p', name: `${name}-secret`, encrypted: true }, ann),
      [`/direct/${name}`]: directRoom(server, ann, other),
    }
    return Object.entries(rooms).map(([path, { _id: rid }]) => {
      const u = { _id: name, username: name }
      const file = { _id: 'menu', name: 'menu.pdf', type: 'application/pdf' }
      const attachments = [{ type: 'file', title: file.name, title_link: '/file-upload/menu/menu.pdf' }]
      const { _id: tmid } = postMessage(server, { rid, u, msg: 'Lunch?', file, attachments })
      postMessage(server, { rid, u, msg: 'Yes', tmid })
      return { path, rid }
    })
  }
  // Four names give twelve rooms: three for each of the two compared rounds, and six that end
  // both.
  const [first, second, ...resting] = ['first', 'second', 'third', 'fourth'].map(newRooms)

  /** Always ends in the same rooms, enough of them to close all others. */
  const use = async (rooms: typeof first) => {
    for (const [index, { path, rid }] of rooms.entries()) {
      await go(path, rid)
      // The index pairs each room with another panel: the channel with the members, the group with
      // the settings and the direct conversation with the starred messages.
      await (await openPanel(page, ['members-list', 'channel-settings', 'starred-messages'][index])).waitFor()
      await page.locator('.shown .js-open-thread').first().dispatchEvent('click')
      await page.locator('.shown .thread .js-input-message').waitFor()
    }
    for (const { path, rid } of resting.flat()) await go(path, rid)
  }

  const logIn = async () => {
    await signIn(page, 'ann')
    await page.locator('.pn-alerts').waitFor()
  }

  await logIn()
  await use(first)
  // Taken after a whole round, so that what is set up once and then kept is already part of the
  // measure.
  const before = await count()
  const expectFlat = async () => {
    for (const kind of ['subscriptions', 'listeners'] as const) {
      // Polled, since cleaning up may take a moment. Fewer than before is fine too.
      await expect.poll(async () => (await count())[kind], { message: kind }).toBeLessThanOrEqual(before[kind])
    }
    // The browser's own caches may keep the odd view, but not one for each room.
    await expect.poll(closedViews).toBeLessThanOrEqual(2)
  }

  // These rooms have not been opened yet, so anything kept for each room would raise the counts
  // here.
  await use(second)
  await expectFlat()

  await page.locator('.sidebar').getByRole('button', { name: 'Ann Adams' }).first().click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  // The encryption password has yet to be saved.
  await page.getByRole('dialog').getByRole('button', { name: 'Logout' }).click()
  await logIn()
  await use(first)
  await expectFlat()
})

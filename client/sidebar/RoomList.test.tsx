/*
 * Tests the sidebar's room list in a real browser page: its sections and their order, the drawing
 * of rows near the viewport, keyboard focus, and the delay before rows change places. Each test
 * sets the preferences and fills `ChatSubscription`, then draws the whole `sideNav` template with
 * `drawList` and reads the rows back from the DOM by name. The collections and the session are
 * shared by the tests, so a test must replace what it depends on before it draws.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { setSettings, signInAs } from '../../testing/given'
import { registerRoomTypes } from '../foundation/chat/builtInRoomTypes'
import { AuthzCachedCollection, ChatPermissions, ChatSubscription, Roles, Users } from '../foundation/data/collections'
import type { SubscriptionRecord } from '../foundation/data/records'
import { flush, session } from '../platform/reactivity'
import { extend, Include } from '../platform/templates'
import { menu } from '../shell/drawer/menu'
import '../shell/look/look.css'
import { subscriptions } from '../../testing/manyRooms'
import './Sidebar'

registerRoomTypes()
signInAs('ann')
// A header with one button gives the keyboard test a known tab stop before the list.
extend('sidebarHeader', { view: () => <button type="button">Search</button> })

/**
 * Replaces the whole collection, so no preference of an earlier test is left over. The id has to
 * match the user signed in above.
 */
const prefer = (preferences: Record<string, unknown>) =>
  Users.replaceAll([{ _id: 'ann', username: 'ann', roles: ['user'], settings: { preferences } }])

// Access is granted through the role `user`, which `prefer` gives to ann.
beforeEach(() => {
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  ChatPermissions.replaceAll(['view-c-room', 'view-p-room', 'view-d-room'].map((_id) => ({ _id, roles: ['user'] })))
  AuthzCachedCollection.ready.set(true)
  setSettings({ Favorite_Rooms: true })
})

/**
 * The fixed size matters to the row counts expected below, and the button in `main` is the tab
 * stop after the list.
 */
const drawList = async () => {
  await page.viewport(1000, 600)
  draw(() => (
    <div style={{ display: 'flex', height: '600px' }}>
      <Include name="sideNav" />
      <main>
        <button type="button">Write</button>
      </main>
    </div>
  ))
  // `Rows` draws nothing until its list element exists and has a row height, so what the first
  // flush mounts can leave work for the second.
  flush()
  flush()
}

const list = () => document.querySelector<HTMLElement>('.rooms-list')!
const rows = () => [...list().querySelectorAll<HTMLElement>('.sidebar-item')]
/**
 * Works from any element inside a row. The name is the first `.pn-line` there, ahead of a possible
 * badge with the same class; outside a row the result is undefined.
 */
const nameOf = (element: Element | null | undefined) => element?.closest('li')?.querySelector('.pn-line')?.textContent

/**
 * Each key becomes the id and name, and the fields here override the defaults of an open public
 * room. The keys are in alphabetical order and `lm` is the index, so sorting by activity gives
 * exactly the reverse of sorting by name. `gone` is closed and is expected in no list.
 */
const rooms: Record<string, Partial<SubscriptionRecord> & { cvpAllowedOrganizations?: { id: number }[] }> = {
  call: { t: 'd' },
  chat: { t: 'l', alert: true },
  den: { t: 'p', cvpAllowedOrganizations: [{ id: 7 }] },
  fair: { f: true, alert: true },
  gone: { open: false },
  idea: { t: 'p', prid: 'den' },
  loud: { alert: true },
  mute: { alert: true, hideUnreadStatus: true },
  numb: { alert: true, hideUnreadStatus: true, unread: 2 },
  open: {},
}

// The expected text has each heading followed by its rooms, with `|` between sections. With both
// sections on, `fair` is listed under Unread and Favorites alike. `mute` does not count as unread,
// but `numb` does, through its count of 2.
test.each<[Record<string, unknown>, string]>([
  [{}, 'Conversations call den fair idea loud mute numb open'],
  [{ sidebarSortby: 'activity' }, 'Conversations open numb mute loud idea fair den call'],
  [{ sidebarShowUnread: true }, 'Unread chat fair loud numb | Conversations call den idea mute open'],
  [{ sidebarShowFavorites: true }, 'Favorites fair | Conversations call den idea loud mute numb open'],
  [
    { sidebarShowUnread: true, sidebarShowFavorites: true, sidebarGroupByType: true },
    'Unread chat fair loud numb | Favorites fair | Public Forums mute open | Private Forums den idea | Direct Messages call',
  ],
  // No section takes them, so they stay where they are.
  [
    { sidebarShowDiscussion: true, sidebarGroupByType: true },
    'Public Forums fair loud mute numb open | Private Forums den idea | Direct Messages call',
  ],
  [
    { organisation: 7, sidebarShowUnread: true, sidebarGroupByType: true },
    'Unread chat fair loud numb | Public Forums mute open | Private Forums den idea | Direct Messages —',
  ],
])('%j lists %s', async (preferences, expected) => {
  // The organisation is kept in the session, not among the user's preferences, so it is split off
  // here.
  const { organisation, ...chosen } = preferences
  prefer(chosen)
  session.set('vylo.currentOrganization', organisation ? { id: Number(organisation) } : undefined)
  ChatSubscription.replaceAll(
    Object.entries(rooms).map(([name, more], index) => ({
      _id: name,
      rid: name,
      t: 'c',
      name,
      fname: name,
      u: { _id: 'ann' },
      open: true,
      lm: new Date(index),
      ...more,
    })),
  )
  await drawList()
  const sections = [...list().children]
    .filter((section) => section.textContent)
    .map((section) => {
      // The dash stands for a section that shows its heading without rooms, as Direct Messages
      // does for organisation 7.
      const names = [...section.querySelectorAll('li')].map(nameOf)
      return [section.querySelector('h3')?.textContent, ...(names.length > 0 ? names : ['—'])].join(' ')
    })
  expect(sections.join(' | ')).toBe(expected)
  // The session outlives this test, and the tests below don't set the organisation themselves.
  session.delete('vylo.currentOrganization')
})

test('of 10,000 rooms those in view are drawn, with pictures once they stay, and a change touches its own row', async () => {
  prefer({})
  ChatSubscription.replaceAll(subscriptions)
  await drawList()
  // Counts rows that overlap the visible box of the list, which leaves out the spare ones drawn
  // beyond its ends.
  const inView = () => {
    const { top, bottom } = list().getBoundingClientRect()
    return rows().filter((row) => row.getBoundingClientRect().bottom > top && row.getBoundingClientRect().top < bottom)
  }
  for (const place of [0, 5000, 160_000, 1_000_000, 20]) {
    list().scrollTop = place
    await vi.waitFor(() => expect(inView().length).toBeGreaterThan(15))
    expect(rows().length).toBeLessThan(50)
  }

  const pictures = () => rows().filter((row) => row.querySelector('img')?.src).length
  list().scrollTop = 100_000
  // The jump leads far from the last place, so the rows drawn now are new. Checking right after
  // the scroll event catches them before the list counts as still, when none may have a picture
  // yet.
  await new Promise((scrolled) => list().addEventListener('scroll', scrolled, { once: true }))
  flush()
  expect([rows().length > 15, pictures()]).toEqual([true, 0])
  await vi.waitFor(() => expect(pictures()).toBe(rows().length))

  const changed: (string | null | undefined)[] = []
  // The target of a text change is a text node, which has no `closest`, so its parent is used. A
  // change outside the rows is recorded as undefined and would fail the comparison too.
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) changed.push(nameOf(target instanceof Element ? target : target.parentElement))
  })
  observer.observe(list(), { subtree: true, childList: true, characterData: true, attributes: true })
  const { _id } = subscriptions.find(({ name }) => name === nameOf(rows()[3]))!
  ChatSubscription.update(_id, { $set: { unread: 3, alert: true } })
  // This room is far from the place shown, so its change must not touch the DOM.
  ChatSubscription.update('subscription9000', { $set: { unread: 3, alert: true } })
  flush()
  // Mutation observers report in a microtask, which has run once this await is over.
  await Promise.resolve()
  expect(new Set(changed)).toEqual(new Set([nameOf(rows()[3])]))
  observer.disconnect()
})

test('the keyboard goes through thousands of rooms in one stop, and keeps its place when they move', async () => {
  prefer({ sidebarSortby: 'activity' })
  // `lm` falls as the index rises, so sorting by activity puts `name-0` first and the others after
  // it by number.
  ChatSubscription.replaceAll(subscriptions.map((room, index) => ({ ...room, lm: new Date(1e6 - index) })))
  await drawList()
  const focused = () => nameOf(document.activeElement)
  // A row under the pointer shows its button, which would be one more stop.
  await page.getByText('Write').hover()
  await userEvent.tab()
  await userEvent.tab()
  expect(focused()).toBe('name-0')
  // The frame after each key gives the list time to scroll and draw the next neighbours before the
  // next key.
  for (let step = 0; step < 35; step++) {
    await userEvent.keyboard('{ArrowDown}')
    await new Promise(requestAnimationFrame)
  }
  expect(focused()).toBe('name-35')

  // Out of view, and then at another place in the list.
  list().scrollTop = 200_000
  // `name-45` is ten rows below the focused one, the spare at that end. Once another row is last,
  // the list has drawn its new place.
  await vi.waitFor(() => expect(nameOf(rows().at(-1))).not.toBe('name-45'))
  expect(focused()).toBe('name-35')
  // 2e6 is later than the 1e6 of `name-0`, so the focused row moves to the top and `name-0` comes
  // right after it.
  ChatSubscription.update('subscription35', { $set: { lm: new Date(2e6) } })
  flush()
  expect(focused()).toBe('name-35')
  await userEvent.keyboard('{ArrowDown}')
  expect(focused()).toBe('name-0')

  // The focused row offers its menu button as the next stop. On the way back from Write the button
  // is no stop, and the focus goes straight to the row.
  await userEvent.tab()
  expect(document.activeElement?.className).toContain('sidebar-item__menu')
  await userEvent.tab()
  expect(document.activeElement?.textContent).toBe('Write')
  await userEvent.tab({ shift: true })
  expect(focused()).toBe('name-35')
  await userEvent.tab({ shift: true })
  expect(document.activeElement?.textContent).toBe('Search')
})

test('rows that have changed places keep them for a while, for fingers, mice and keys', async () => {
  prefer({ sidebarSortby: 'activity', sidebarShowUnread: true })
  // Nine read rooms, so a mark can come only from a write made in this test.
  ChatSubscription.replaceAll(subscriptions.slice(0, 9).map((room) => ({ ...room, alert: false, unread: 0 })))
  await drawList()
  await page.getByText('Write').hover()
  // `requestAnimationFrame` stays real, because `after` waits for frames while the clock stands
  // still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())

  /** The rooms by number, unread ones with a mark, some time after messages have come in the given ones. */
  const after = async (pause: number, ...written: number[]) => {
    for (const room of written) {
      // The room's number is also its time, so among unread rooms a higher number goes further up.
      ChatSubscription.update(`subscription${room}`, { $set: { lm: new Date(room), alert: true, unread: 1 } })
    }
    flush()
    vi.advanceTimersByTime(pause)
    for (let frames = 3; frames > 0; frames--) {
      flush()
      await new Promise(requestAnimationFrame)
    }
    return rows()
      .map((row) => nameOf(row)?.replace('name-', '') + (row.querySelector('.badge') ? '!' : ''))
      .join(' ')
  }
  const move = (movementY: number) => rows()[3].dispatchEvent(new MouseEvent('mousemove', { bubbles: true, movementY }))
  const click = (element: Element) => element.dispatchEvent(new MouseEvent('click', { bubbles: true }))

  // What belongs together may come in two steps.
  expect(await after(100, 1)).toBe('1! 0 2 3 4 5 6 7 8')
  expect(await after(200, 2)).toBe('2! 1! 0 3 4 5 6 7 8')
  // Room 1 was written at 0 ms and room 2 at 100 ms, and both moved at once. Room 3, written at
  // 300 ms, gets its mark but keeps its place until 5200 ms, and has moved by 5300 ms.
  expect(await after(4900, 3)).toBe('2! 1! 0 3! 4 5 6 7 8')
  expect(await after(100)).toBe('3! 2! 1! 0 4 5 6 7 8')

  // A click on a row shows what has waited, and holds the rows anew.
  await after(300)
  expect(await after(1000, 4)).toBe('3! 2! 1! 0 4! 5 6 7 8')
  click(rows()[8])
  expect(await after(300)).toBe('4! 3! 2! 1! 0 5 6 7 8')
  // Written 300 ms after the click and still waiting 4900 ms later, so the click did start a new
  // hold.
  expect(await after(4900, 5)).toBe('4! 3! 2! 1! 0 5! 6 7 8')

  // What is chosen elsewhere shows at once, and so does its refusal.
  click(document.querySelector('main')!)
  expect(await after(500)).toBe('5! 4! 3! 2! 1! 0 6 7 8')
  expect(await after(500, 6)).toBe('6! 5! 4! 3! 2! 1! 0 7 8')

  // A mouse holds them for as long as it may be on its way, and neither for a hand that rests on it nor once it has left.
  move(0)
  move(1)
  // Six turns of 800 ms bring the clock to 4800 ms. Room 7 still waits at 4900 ms and has moved by
  // 5000 ms, so the later moves have not put off the end of the hold.
  for (let time = 0; time < 4800; time += 800) {
    vi.advanceTimersByTime(800)
    move(1)
  }
  expect(await after(100, 7)).toBe('6! 5! 4! 3! 2! 1! 0 7! 8')
  expect(await after(100)).toBe('7! 6! 5! 4! 3! 2! 1! 0 8')
  await after(300)
  expect(await after(1000, 8)).toBe('7! 6! 5! 4! 3! 2! 1! 0 8!')
  // Sent to the list itself, since `mouseleave` does not bubble.
  list().dispatchEvent(new MouseEvent('mouseleave'))
  expect(await after(5300)).toBe('8! 7! 6! 5! 4! 3! 2! 1! 0')

  // A finger may come down at any time once the drawer is open, or has been scrolled.
  await page.viewport(390, 600)
  await vi.waitUntil(menu.isDrawer)
  menu.open()
  await after(300)
  // Room 0 gets the oldest time and belongs last among the unread ones, where it already stood, so
  // only its mark is new.
  expect(await after(4900, 0)).toBe('8! 7! 6! 5! 4! 3! 2! 1! 0!')
  rows()[3].dispatchEvent(new Event('touchmove', { bubbles: true }))
  expect(await after(4900)).toBe('8! 7! 6! 5! 4! 3! 2! 1! 0!')
  ChatSubscription.update('subscription0', { $set: { lm: new Date(9) } })
  expect(await after(100)).toBe('0! 8! 7! 6! 5! 4! 3! 2! 1!')

  // The first row of a section moves all below it.
  await after(5300)
  // The nine others are unread by now, so this read room is the first row of the section below
  // them. Its arrival holds the rows: room 1, the newest with time 10, still waits 5200 ms after
  // it and has moved by 5300 ms.
  ChatSubscription.insert({ ...subscriptions[9], f: true, alert: false, unread: 0 })
  await after(300)
  ChatSubscription.update('subscription1', { $set: { lm: new Date(10) } })
  expect(await after(4900)).toBe('0! 8! 7! 6! 5! 4! 3! 2! 1! 9')
  expect(await after(100)).toBe('1! 0! 8! 7! 6! 5! 4! 3! 2! 9')
})

/*
 * Drives the one shared `router` in a real page, by `go` and by clicks on links, and compares what
 * its hooks and actions write to `log` with the expected order. The routes are registered once,
 * before `start`, and stay for the whole run, as do those that single tests add. Before each test
 * the router goes to `home` and the log is emptied, so that a first move to another page logs
 * "exit home". `went` both reads and empties the log, so each call covers only what has happened
 * since the last one.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { autorun, flush, ReactiveVar } from './reactivity'
import type { Path } from './router'

// All tests use a path prefix: what works with one also works without.
const base = document.createElement('base')
base.href = '/chat/'
document.head.prepend(base)
/**
 * The router works out its prefix once, when its module is evaluated. A static import would run
 * before the <base> element is in place.
 */
const { router } = await import('./router')

const historyPage = 'admin-integrations-outgoing-history'

const log: string[] = []
const say = (word: string) => () => void log.push(word)
const went = () => log.splice(0)
const address = () => location.pathname + location.search

const back = async () => {
  // The router's own `popstate` listener was added in `start` and so runs first: once this promise
  // resolves, the page has followed.
  const arrived = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  history.back()
  await arrived
}

/** Clicks a link and returns whether the router took the click over. */
const click = (attributes: Record<string, string>, event: MouseEventInit = {}) => {
  const link = document.createElement('a')
  for (const name in attributes) link.setAttribute(name, attributes[name]!)
  document.body.append(link)
  let taken = false
  // Runs after the router's listener, and keeps the test page from navigating.
  addEventListener(
    'click',
    (click) => {
      taken = click.defaultPrevented
      click.preventDefault()
    },
    { once: true },
  )
  // The router listens on the window, so a click that didn't bubble would never reach it.
  link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...event }))
  link.remove()
  return taken
}

/**
 * Resolves the latest load of "/slow"; each visit to that page replaces it.
 */
let arrive: () => void

beforeAll(() => {
  router.route('/', { name: 'index', action: () => router.go('home') })
  router.route('/home', { name: 'home', enter: say('enter home'), exit: say('exit home') })
  // Fits the same path as the route above, which was registered first and therefore wins.
  router.route('/home', { action: say('never') })
  router.route('/channel/:name/:tab?/:context?', {
    name: 'channel',
    enter: ({ params }) => log.push(`enter ${params.name}`),
    // `router.param` still gives the old name here, because exit hooks run before the router takes
    // over the new values.
    exit: ({ params }) => log.push(`exit ${params.name}, still ${router.param('name')}`),
    action: ({ name, tab }, { msg }) => log.push(`show ${[name, tab, msg].filter(Boolean)}`),
  })
  const admin = router.group({ prefix: '/admin', enter: say('enter admin') })
  admin.route('/integrations/:id?/history', {
    name: historyPage,
    action: ({ id }) => log.push(`history of ${id}`),
  })
  admin.route('/secret', { enter: () => router.go('home'), action: say('never') })
  router.route('/slow', { load: () => new Promise<void>((r) => (arrive = r)), action: say('slow') })
  router.notFound({ action: say('not found') })
  // `start` shows whatever the address says. This makes it the index page, whose action leads on
  // to `home`.
  history.replaceState(null, '', '/chat/')
  router.start()
})

beforeEach(() => {
  router.go('home')
  went()
})

// Only the last entry counts, as exit and enter hooks log before the action. For
// "/admin/integrations/history", `:id?` first takes "history", which leaves nothing for the last
// segment, so it is matched again as missing and `id` is undefined. "%E4%zz" can't be decoded and
// is passed on as it stands.
test.each<[Path, string]>([
  ['/', 'enter home'],
  ['/channel/general', 'show general'],
  ['/channel/general/thread/x?msg=1', 'show general,thread,1'],
  ['/channel/general/', 'show general'],
  ['/channel/%E4%zz', 'show %E4%zz'],
  ['/admin/integrations/history', 'history of undefined'],
  ['/admin/integrations/7/history', 'history of 7'],
  ['/admin/integrations/7/8/history', 'not found'],
  ['/channel', 'not found'],
  ['//elsewhere.example/', 'not found'],
])('%s: %s', (path, shown) => {
  router.go(path)
  expect(went().at(-1)).toBe(shown)
})

// Each name is encoded once and decoded once: "%2F" travels as "%252F", and "a/b" as "a%2Fb",
// which remains a single segment.
test.each(['a/b', '100%', '?', 'a#b', 'two words', '%2F', 'ünï &=+'])('the name "%s" survives the URL', (text) => {
  router.go('channel', { name: text }, { msg: text })
  expect(went().at(-1)).toBe(`show ${text},${text}`)
  expect([router.param('name'), router.query('msg')]).toEqual([text, text])
  expect(new URL(router.url('channel', { name: text })).pathname).toBe(location.pathname)
})

test('paths are built by name or by path, with or without the prefix', () => {
  expect(router.path('channel', { name: 'a', context: 'c' }, { x: 1, y: undefined })).toBe('/chat/channel/a/c?x=1')
  // Null deletes `x` from the query that the path brought along, `y` is kept and `z` is added.
  expect(router.path('/channel/a?x=1&y=2', {}, { x: null, z: 3 })).toBe('/chat/channel/a?y=2&z=3')
  // Half a surrogate pair becomes U+FFFD; `encodeURIComponent` alone would throw on it.
  expect(router.path('channel', { name: 'a\ud83d' })).toBe('/chat/channel/a%EF%BF%BD')
  expect(router.path(router.path('home'))).toBe('/chat/home')
  // URL parsing turns the backslash into a slash, and the slashes at the start are then reduced to
  // one.
  expect(router.path('/\\elsewhere.example')).toBe('/chat/elsewhere.example')
  expect(router.url('index')).toBe(`${location.origin}/chat/`)
})

test('an exit hook still reads the old page; a change of the query alone runs no exit hook', () => {
  router.go('channel', { name: 'a' })
  router.setQuery({ msg: '1' })
  router.setQuery({ other: '2' })
  const length = history.length
  // This link leads to the present address, so the action runs again but the history entry is
  // replaced, not added.
  click({ href: router.path('channel', { name: 'a' }, router.queryParams()) })
  expect(history.length).toBe(length)
  router.go('channel', { name: 'b' })
  expect(went()).toEqual([
    'exit home',
    'enter a',
    'show a',
    'show a,1',
    'show a,1',
    'show a,1',
    'exit a, still a',
    'enter b',
    'show b',
  ])
})

test('an enter hook redirects: the page is neither shown nor kept in the history', () => {
  const length = history.length
  router.go('/admin/secret')
  expect(went()).toEqual(['exit home', 'enter admin', 'enter home'])
  // "/admin/secret" adds one entry, and the redirect replaces it because it happens while the
  // router is still arriving.
  expect([address(), history.length]).toEqual(['/chat/home', length + 1])
})

test('global hooks can be limited to some routes', () => {
  router.go(historyPage)
  router.go('home')
  expect(went()).toEqual(['exit home', 'enter admin', 'history of undefined', 'enter home'])
})

test('a page that loads after the user has navigated away is dropped', async () => {
  router.go('/slow')
  // `load` is called before `go` returns, so `arrive` already belongs to this visit. The second
  // visit below will overwrite it.
  const late = arrive
  router.go('home')
  late()
  // A timer fires after the pending promise callbacks. Without this wait, the log would lack
  // "slow" even if the late page were shown.
  await new Promise((resolve) => setTimeout(resolve))
  expect(went()).not.toContain('slow')
  router.go('/slow')
  arrive()
  await new Promise((resolve) => setTimeout(resolve))
  expect(went()).toContain('slow')
})

test('a reader of one parameter reruns only when that one changes', () => {
  const names = vi.fn()
  const messages = vi.fn()
  const reader = autorun(() => names(router.param('name')))
  const other = autorun(() => messages(router.query('msg')))
  router.go('channel', { name: 'a', tab: 'x' })
  flush()
  router.go('channel', { name: 'a', tab: 'y' }, { msg: '1' })
  flush()
  router.go('home')
  flush()
  // Three navigations cause two reruns: the second one changes only `tab` and `msg`, and `name`
  // stays "a".
  expect(names.mock.calls).toEqual([[undefined], ['a'], [undefined]])
  expect(messages.mock.calls).toEqual([[undefined], ['1'], [undefined]])
  reader.stop()
  other.stop()
})

test('what an action starts ends with the page, not with the computation that navigated', () => {
  const tick = new ReactiveVar(0)
  const seen: number[] = []
  router.route('/clock', { action: () => autorun(() => seen.push(tick.get())) })
  // Stopping this computation must not stop the inner `autorun`, which still has to see the 1.
  autorun(() => router.go('/clock')).stop()
  tick.set(1)
  flush()
  // Showing the next page disposes of what the action started, so the 2 goes unseen.
  router.go('home')
  tick.set(2)
  flush()
  expect(seen).toEqual([0, 1])
})

test('ordinary clicks on links to pages of the client are taken over, all others left to the browser', () => {
  const href = '/chat/channel/a'
  // A followed link gets its `layout` from the current query, not from its own. `home` has none,
  // so the parameter disappears.
  expect(click({ href: `${href}?layout=embedded` })).toBe(true)
  expect(address()).toBe(href)
  expect(click({ href: '#place' })).toBe(true)
  expect(address()).toBe(href)
  const others: Record<string, string>[] = [
    { href, target: '_blank' },
    { href, download: '' },
    { href: '/channel/b' },
    { href: '/chat/file-upload/x.pdf' },
    { href: 'https://elsewhere.example/chat/home' },
    { name: 'no link' },
  ]
  for (const attributes of others) expect(click(attributes), JSON.stringify(attributes)).toBe(false)
  for (const event of [{ ctrlKey: true }, { metaKey: true }, { shiftKey: true }, { altKey: true }, { button: 1 }]) {
    expect(click({ href: '/chat/home' }, event), JSON.stringify(event)).toBe(false)
  }
  // This runs before the router's listener on the window, which leaves prevented clicks alone.
  // `click` would return true here all the same, so the address is checked instead.
  document.body.addEventListener('click', (event) => event.preventDefault(), { once: true })
  click({ href: '/chat/home' })
  expect(address()).toBe(href)
  expect(went().at(-1)).toBe('show a')
})

test('going back restores the scroll position, and a new page starts at the top', async () => {
  document.body.style.height = '5000px'
  router.go('channel', { name: 'a' })
  scrollTo(0, 700)
  // The path stays the same, so `go` doesn't scroll, but it does add a history entry. Going back
  // from "b" therefore leads to "a" with `msg=1`.
  router.setQuery({ msg: '1' })
  expect(scrollY).toBe(700)
  router.go('channel', { name: 'b' })
  expect(scrollY).toBe(0)
  went()
  await back()
  expect(went()).toEqual(['exit b, still b', 'enter a', 'show a,1'])
  // The router scrolls only in `go`; after Back the browser restores the position in its own time.
  await expect.poll(() => scrollY).toBe(700)
  document.body.style.height = ''
})

test('a route that is registered late takes its path from a fallback, also while that shows', () => {
  router.route('/tools/:group?', { fallback: true, action: ({ group }) => log.push(`any ${group}`) })
  router.go('/tools/sounds')
  expect(went().at(-1)).toBe('any sounds')
  router.route('/tools/sounds', { enter: say('enter sounds'), action: say('sounds') })
  // The path is unchanged but another route now serves it, which counts as an arrival and so runs
  // the enter hook too.
  router.repeat()
  expect(went()).toEqual(['enter sounds', 'sounds'])
})

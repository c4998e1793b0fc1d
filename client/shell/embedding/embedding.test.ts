/*
 * Checks the traffic between the client and a page that embeds it: events posted outwards, sign-in
 * through another site, and commands coming in. Settings drive all three, so the tests change them
 * and watch what the reactive code does. Messages arrive later but in order, so a marker message
 * or a listener added last tells when the earlier work is done. Session values outlive a test, so
 * tests that expect no buttons delete them first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSettings, setSettings } from '../../../testing/given'
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { session } from '../../platform/reactivity'
import { fireGlobalEvent, IframeLogin } from './embedding'
import { runCommand } from './externalCommands'

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  clearSettings()
})

// Until the enabling setting is defined, the event waits in a queue. Switching to true sends it,
// with the blank after the origin trimmed. With false, `later` is taken off the queue unsent, so
// switching on again leaves the count at 1.
test('an event fires in the page at once, and reaches the embedding page once the settings allow it', () => {
  const post = vi.spyOn(parent, 'postMessage').mockImplementation(() => {})
  const here = vi.fn()
  addEventListener('startup', here, { once: true })
  fireGlobalEvent('startup', true)
  expect(here.mock.calls[0][0].detail).toBe(true)
  expect(post).not.toHaveBeenCalled()
  setSettings({ Iframe_Integration_send_enable: true, Iframe_Integration_send_target_origin: 'https://outer.example ' })
  expect(post.mock.calls).toEqual([[{ eventName: 'startup', data: true }, 'https://outer.example']])
  setSettings({ Iframe_Integration_send_enable: false })
  fireGlobalEvent('later')
  setSettings({ Iframe_Integration_send_enable: true })
  expect(post).toHaveBeenCalledTimes(1)
})

// `outer.example` has no scheme, so `postMessage` throws, which is caught and logged. A missing
// origin must not turn into `*`, which would let any embedding page read the event.
test.each(['outer.example', undefined])('nobody hears events whose target origin is %s', async (origin) => {
  const heard = vi.fn()
  const last = new Promise<void>((resolve) =>
    parent.addEventListener('message', ({ data }) => (data === 'last' ? resolve() : data?.eventName && heard())),
  )
  setSettings({ Iframe_Integration_send_enable: true, Iframe_Integration_send_target_origin: origin })
  fireGlobalEvent('startup')
  parent.postMessage('last', '*')
  await last
  expect(heard).not.toHaveBeenCalled()
})

// `record` is what `accounts.login` must receive, `page` the sign-in page that must show. An
// answer with neither token leads to no login, so that row waits for the address instead.
test.each([
  ['a token of this server', { loginToken: 'x' }, { resume: 'x' }, undefined],
  ['a token of the other site', { token: 'y' }, { iframe: true, token: 'y' }, undefined],
  ['nobody signed in there', {}, undefined, 'https://id.example/login?a=1'],
])('signing in through another site: %s', async (_name, answer, record, page) => {
  const fetched = vi.fn(async () => Response.json(answer))
  vi.stubGlobal('fetch', fetched)
  const login = vi.spyOn(accounts, 'login').mockResolvedValue()
  const iframe = new IframeLogin()
  setSettings({ Accounts_iframe_enabled: true, Accounts_iframe_url: 'https://id.example/login?a=1' })
  // Two of the four settings are there, so the constructor's autorun keeps waiting. The next call
  // completes them and starts the attempt.
  expect(fetched).not.toHaveBeenCalled()
  setSettings({ Accounts_Iframe_api_url: 'https://id.example/me', Accounts_Iframe_api_method: 'POST' })
  await vi.waitFor(() =>
    expect(record ? login.mock.lastCall?.[0] : iframe.reactiveIframeUrl.get()).toEqual(record ?? page),
  )
  // No count is checked, because importing the module also creates `iframeLogin`, which watches
  // the same settings and may fetch too.
  expect(fetched).toHaveBeenCalledWith('https://id.example/me', { method: 'POST', credentials: 'include' })
  expect([iframe.reactiveEnabled.get(), iframe.reactiveIframeUrl.get()]).toEqual([true, page])
})

// Both failures reach the `catch` in `tryLogin`, which shows the page and throws again. The 401
// comes without a status text, so its number becomes the message.
test.each([
  ['the other site refuses', () => new Response(null, { status: 401 }), '401'],
  ['we refuse the token of the other site', () => Response.json({ token: 'z' }), 'refused'],
])('when %s, its sign-in page shows', async (_, answer, reason) => {
  vi.stubGlobal('fetch', async () => answer())
  vi.spyOn(accounts, 'login').mockRejectedValue(new Error('refused'))
  const iframe = new IframeLogin()
  setSettings({
    Accounts_iframe_enabled: true,
    Accounts_iframe_url: 'https://id.example/login',
    Accounts_Iframe_api_url: 'https://id.example/me',
    Accounts_Iframe_api_method: 'GET',
  })
  // The settings have already started one attempt, whose error the constructor swallows. This
  // direct call makes the rejection visible.
  await expect(iframe.tryLogin()).rejects.toThrow(reason)
  expect(iframe.reactiveIframeUrl.get()).toBe('https://id.example/login')
})

test('who is logged in here is not replaced by the user of the other site', () => {
  const fetched = vi.fn(async () => Response.json({ loginToken: 'x' }))
  vi.stubGlobal('fetch', fetched)
  vi.spyOn(accounts, 'stored').mockReturnValue({ userId: 'ann', token: 't' })
  new IframeLogin()
  setSettings({
    Accounts_iframe_enabled: true,
    Accounts_iframe_url: 'https://id.example/login',
    Accounts_Iframe_api_url: 'https://id.example/me',
    Accounts_Iframe_api_method: 'GET',
  })
  expect(fetched).not.toHaveBeenCalled()
})

test('a token from the other site is not used while signing in there is off', async () => {
  const login = vi.spyOn(accounts, 'login').mockResolvedValue()
  const iframe = new IframeLogin()
  setSettings({ Accounts_iframe_enabled: false })
  await iframe.loginWithToken({ token: 'y' })
  await iframe.loginWithToken({ loginToken: 'x' })
  expect(login).not.toHaveBeenCalled()
})

/**
 * Lets this page play the embedding page by posting to itself. The blank before the second origin
 * is trimmed when the list is split. Calling this again adds no second listener, as `runCommand`
 * is the same function.
 */
const allowCommands = () => {
  setSettings({
    Site_Url: 'https://chat.example/',
    Iframe_Integration_receive_enable: true,
    Iframe_Integration_receive_origin: `https://other.example, ${location.origin}`,
  })
  addEventListener('message', runCommand)
}

// Button `a` is set twice and keeps the later icon. `constructor` is inherited by the command
// table but not its own, so `Object.hasOwn` turns it away.
test('the embedding page adds, changes and removes buttons', async () => {
  allowCommands()
  for (const [externalCommand, id, icon] of [
    ['set-toolbar-button', 'a', 'bell'],
    ['set-toolbar-button', 'b', 'book'],
    ['set-toolbar-button', 'a', 'ban'],
    ['remove-toolbar-button', 'b'],
    ['constructor', 'a'],
  ]) {
    postMessage({ externalCommand, id, icon, label: 'Call' }, '*')
  }
  // The blank path is refused with a logged error. As messages arrive in order, that error means
  // the five before it have been handled.
  postMessage({ externalCommand: 'go', path: '  ' }, '*')
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledWith('`path` not defined'))
  expect(session.get('toolbarButtons')).toEqual({ buttons: { a: { icon: 'ban', i18nTitle: 'Call' } } })
})

// Each row spoils one condition that `allowCommands` meets. The last entry begins with this page's
// origin but goes on, so it would pass a prefix test; whole entries are compared.
test.each([
  ['they are switched off', { Iframe_Integration_receive_enable: false }],
  ['nobody has switched them on', { Iframe_Integration_receive_enable: undefined }],
  ['only another site may give them', { Iframe_Integration_receive_origin: 'https://other.example' }],
  ['only a site may whose address begins alike', { Iframe_Integration_receive_origin: `${location.origin}.example` }],
])('commands are not run when %s', async (_, changed) => {
  session.delete('toolbarButtons')
  allowCommands()
  setSettings(changed)
  // Added after `runCommand` and therefore called after it, so once this resolves, the command has
  // been run or refused.
  const received = new Promise<void>((resolve) =>
    addEventListener('message', ({ data }) => data.externalCommand && resolve()),
  )
  postMessage({ externalCommand: 'set-toolbar-button', id: 'a', icon: 'bell', label: 'Call' }, '*')
  await received
  expect(session.get('toolbarButtons')).toBeUndefined()
})

test('a frame inside the client gives no commands, whatever its origin', async () => {
  session.delete('toolbarButtons')
  allowCommands()
  const received = new Promise<void>((resolve) =>
    addEventListener('message', ({ data }) => data.externalCommand && resolve()),
  )
  const command = JSON.stringify({ externalCommand: 'set-toolbar-button', id: 'a', icon: 'bell', label: 'Call' })
  // A `srcdoc` frame inherits the origin of its page, which is on the list here. Only the
  // comparison of `event.source` can refuse its message.
  const frame = Object.assign(document.createElement('iframe'), {
    srcdoc: `<script>parent.postMessage(${command}, '*')</script>`,
  })
  document.body.append(frame)
  await received
  frame.remove()
  expect(session.get('toolbarButtons')).toBeUndefined()
})

test.each([
  ['https://chat.example/back', 'https://chat.example/back'],
  ['https://chat.example.evil.example/', 'https://chat.example/'],
  [undefined, 'https://chat.example/'],
])('a login through a service leads back to %s only within this site', async (redirectUrl, used) => {
  const login = vi.fn(async () => {})
  accounts.loginFunctions.loginWithMyID = login
  LoginServices.replaceAll([{ _id: '1', service: 'myID' }])
  allowCommands()
  const answered = new Promise<MessageEvent>((resolve) =>
    addEventListener('message', (event) => event.data.event === 'custom-oauth-callback' && resolve(event)),
  )
  postMessage({ externalCommand: 'call-custom-oauth-login', service: 'myID', redirectUrl }, '*')
  expect((await answered).data).toEqual({ event: 'custom-oauth-callback', response: undefined })
  expect(login).toHaveBeenLastCalledWith({ redirectUrl: used })
})

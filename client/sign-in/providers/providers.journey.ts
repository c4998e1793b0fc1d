/*
 * Plays whole logins through outside providers in a browser, against a server that each test
 * starts for itself. A test first sets up the settings or service records, then opens the page and
 * acts at the provider in a popup, in the same tab or in a frame. Success shows as the user menu
 * of Ann, failure as a message on the page. Several tests first send refused or forged answers and
 * then log in on the same page, which proves that a failed attempt leaves nothing behind that
 * blocks the next.
 */
import { randomBytes } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { makeAuthResponse } from '@stacks/auth'
import type { FrameLocator, Page } from 'playwright'
import { expect, onTestFinished, test, vi } from 'vitest'
import { loginServices, outsideURL } from '../../../server/areas/externalLogins/outside'
import { loginHandlers } from '../../../server/chat/login'
import { createRoom } from '../../../server/chat/rooms'
import { samplePassword } from '../../../server/sample/users'
import { press } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

/**
 * The settings are in place before the caller opens a page, so the client has them from its first
 * load.
 */
const start = async (settings: Record<string, unknown>) => {
  const journey = await startJourney()
  for (const [id, value] of Object.entries(settings)) journey.server.data.setSetting(id, value)
  return journey
}

/**
 * Works for a popup, a redirected tab and a frame alike. The click may close the popup or leave
 * the page, so it does not wait for what follows.
 */
const signInAt = async (provider: Page | FrameLocator) => {
  await provider.getByLabel('Company username').fill('ann')
  await provider.getByLabel('Company password').fill(samplePassword)
  await provider.getByRole('button', { name: 'Sign in' }).click({ noWaitAfter: true })
}
const refuseAt = (provider: Page) => provider.getByRole('button', { name: 'Refuse' }).click({ noWaitAfter: true })

const popupOf = async (page: Page, name: string) => {
  // The wait starts before the press, or the popup could open unnoticed.
  const [popup] = await Promise.all([page.waitForEvent('popup'), press(page, name)])
  // Once the form is there, redirects on the way are over and the popup's address is the
  // provider's.
  await popup.getByLabel('Company username').waitFor()
  return popup
}

const userMenu = (page: Page) => page.getByRole('button', { name: /^Ann Adams, / })
const logOut = async (page: Page) => {
  await userMenu(page).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
}

test('OAuth in a popup survives a closed popup, a refusal and forged answers, also over the proxy', async () => {
  const { open, url } = await start({ Accounts_OAuth_Drupal: true, Accounts_OAuth_Proxy_services: 'drupal' })
  const page = await open()
  // Closed without an answer, so the end of the wait for the popup decides the attempt.
  await (await popupOf(page, 'Drupal')).close()
  await page.getByText('The login was not completed').waitFor()
  await refuseAt(await popupOf(page, 'Drupal'))
  await page.getByText('The provider refused').waitFor()

  const strayed = await popupOf(page, 'Drupal')
  // Brings the popup to the chat's own origin. Its message then passes the checks of window and
  // origin, and only the token is wrong.
  await strayed.evaluate((address) => location.assign(address), `${url}/images/mark.svg`)
  await strayed.waitForURL('**/mark.svg')
  await strayed.evaluate(() => opener.postMessage({ credentialToken: 'another', credentialSecret: 'x' }))
  // The foreign token makes the page close the popup, which ends the attempt.
  await page.locator('.external-login[aria-busy=false]').waitFor()
  // This is the server's reply to an unknown token. Its absence shows that the page did not pass
  // the token on.
  expect(await page.getByText('No matching login attempt').count()).toBe(0)

  const popup = await popupOf(page, 'Drupal')
  const asked = new URL(popup.url())
  expect(asked.pathname).toBe('/outside/oauth/oauth2/authorize')
  expect(asked.searchParams.get('scope')).toBe('openid email profile offline_access')
  expect(asked.searchParams.get('redirect_uri')).toContain('/proxy/oauth_redirect')
  // Over the proxy, our own state follows a '!', so only the part behind it is decoded.
  const { credentialToken } = JSON.parse(
    String(Buffer.from(asked.searchParams.get('state')!.split('!')[1], 'base64url')),
  )
  // If accepted, either forgery would end the login: one has the wrong origin, the other the wrong window.
  const forged = { credentialToken, credentialSecret: 'guessed' }
  // The popup is at another origin than its opener. Without the '*' the browser would drop the
  // message before the page could refuse it.
  await popup.evaluate((answer) => opener.postMessage(answer, '*'), forged)
  await page.evaluate((answer) => postMessage(answer), forged)
  await signInAt(popup)
  await userMenu(page).waitFor()
})

test('OAuth works at a provider that cuts the popup off from the page', async () => {
  const { open, server } = await start({})
  // Sends the popup on to the sample provider with the same path and query. The opener policy on
  // this first page makes the browser cut the tie to the chat page.
  const provider = createServer((request, answer) => {
    const next = outsideURL(server, `oauth${request.url}`)
    answer.setHeader('cross-origin-opener-policy', 'same-origin')
    answer.setHeader('content-type', 'text/html')
    answer.end(`<script>location.replace(${JSON.stringify(next)})</script>`)
  })
  // Port 0 lets the system pick a free port, which is read back for the server address.
  await new Promise<void>((ready) => provider.listen(0, '127.0.0.1', ready))
  onTestFinished(() => void provider.close())
  const serverURL = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`
  loginServices(server).insert({ service: 'my-corp', custom: true, clientId: 'chat', serverURL })
  const page = await open()
  const popup = await popupOf(page, 'My-corp')
  expect(await popup.evaluate('opener')).toBe(null)
  // A popup that is cut off looks closed to the page, so the attempt already counts as ended here.
  // The later answer must still log the user in.
  await page.locator('.external-login[aria-busy=false]').waitFor()
  await page.evaluate(() => {
    const forged = { credentialToken: 'guessed', credentialSecret: 'guessed' }
    // Any page of this origin can post on the channel, so an answer with a foreign token must
    // neither log in nor end the wait for the right one.
    new BroadcastChannel('pn-oauth-answer').postMessage(forged)
  })
  await signInAt(popup)
  await userMenu(page).waitFor()
  await expect.poll(() => popup.isClosed()).toBe(true)
})

test('a user who changes to another service while the popup is open sees no error', async () => {
  const { open } = await start({ Accounts_OAuth_Drupal: true, Accounts_OAuth_Gitlab: true })
  const page = await open()
  const popup = await popupOf(page, 'Drupal')
  // Both services open a window of the same name, so the second press reuses the popup. The scope
  // in its address shows that it has moved on to Gitlab.
  await Promise.all([popup.waitForURL(/scope=read_user/), press(page, 'Gitlab')])
  await refuseAt(popup)
  // Both buttons must be idle, or a message from the abandoned Drupal attempt could still come
  // after the check.
  await expect.poll(() => page.locator('.external-login[aria-busy=false]').count()).toBe(2)
  expect(await page.locator('.pn-toast').allTextContents()).toEqual([expect.stringContaining('The provider refused')])
})

test('a custom OAuth server that arrives later logs in by redirect, with its own state only', async () => {
  const { open, server } = await start({ Accounts_OAuth_Gitlab: true })
  const page = await open(undefined, '/channel/general')
  // With this button the login form has its services, so the record inserted next arrives late.
  await page.getByRole('button', { name: 'Gitlab' }).waitFor()
  loginServices(server).insert({
    service: 'my-corp',
    custom: true,
    clientId: 'chat',
    loginStyle: 'redirect',
    serverURL: outsideURL(server, 'oauth'),
    authorizePath: '/auth?realm=staff',
  })
  await press(page, 'My-corp')
  await refuseAt(page)
  await page.getByText('The provider refused').waitFor()

  await press(page, 'My-corp')
  // The configured path already has a query, so the parameters are joined with '&' instead of a
  // second '?'.
  await page.waitForURL(/realm=staff&client_id=chat/)
  const foreign = new URL(page.url())
  const state = { loginStyle: 'redirect', credentialToken: 'another', redirectUrl: `${server.url}/channel/general` }
  // A well-formed state with a token that this tab did not generate. The provider returns it
  // unchanged, and it then differs from the pending token in session storage.
  foreign.searchParams.set('state', Buffer.from(JSON.stringify(state)).toString('base64url'))
  await page.goto(foreign.href)
  await signInAt(page)
  await page.getByText('The login was not completed').waitFor()

  await press(page, 'My-corp')
  await signInAt(page)
  await userMenu(page).waitFor()
  // The redirect style returns to the address where the login began.
  expect(page.url()).toBe(`${server.url}/channel/general`)
  // Both the pending token and the answer have 'oauth' in their keys, and both must be removed
  // after use.
  expect(await page.evaluate(() => JSON.stringify(sessionStorage))).not.toContain('oauth')
})

test('CAS reports a blocked popup, a refusal and a missing address, and logs in', async () => {
  const { open, server } = await start({ CAS_enabled: true })
  const page = await open()
  // Blocks a single popup: the replacement puts the real function back when it is called.
  await page.evaluate(() => {
    const { open } = window
    window.open = () => {
      window.open = open
      return null
    }
  })
  await press(page, 'CAS')
  await page.getByText('blocked').waitFor()
  // The popup does not report the refusal. The page asks the server with its token anyway, and the
  // message is the server's.
  await refuseAt(await popupOf(page, 'CAS'))
  await page.getByText('No matching login attempt').waitFor()
  await signInAt(await popupOf(page, 'CAS'))
  await userMenu(page).waitFor()
  // Without an address the login fails before a popup is opened. The open page has to notice the
  // change without a reload.
  server.data.setSetting('CAS_login_url', '')
  await logOut(page)
  await press(page, 'CAS')
  await page.getByText('not set up').waitFor()
})

test('SAML logs in by redirect, and cleans up before it leaves for the single logout', async () => {
  const { open, server, url } = await start({ SAML_Enable: true })
  const cleanUp = vi.fn()
  server.replaceMethod('logoutCleanUp', cleanUp)
  const page = await open(undefined, '/channel/general')
  await press(page, 'SAML')
  // A refusal leads back to a page where the next press can start over.
  await refuseAt(page)
  await press(page, 'SAML')
  await signInAt(page)
  await logOut(page)
  await page.getByText('You are signed out of Example Corp').waitFor()
  // The browser is already at the identity provider's page, so the clean-up must have been called
  // before it left.
  expect(cleanUp).toHaveBeenCalledOnce()
  // The login form shows that the user is logged out of the chat as well, not only at the
  // provider.
  await page.goto(url)
  await page.getByRole('button', { name: 'SAML' }).waitFor()
})

test.each(['LDAP', 'CROWD'])('the form logs in through %s', async (way) => {
  const { open, server } = await start({ [`${way}_Enable`]: true })
  // The real handler runs inside the mock, so the login works as usual and its calls are counted.
  const handler = vi.fn(loginHandlers(server).get(way.toLowerCase())!)
  loginHandlers(server).set(way.toLowerCase(), handler)
  const page = await open()
  await page.getByLabel('Email or username').fill('ann')
  await page.getByLabel('Password', { exact: true }).fill(samplePassword)
  await page.keyboard.press('Enter')
  await userMenu(page).waitFor()
  // The user menu alone would not tell which handler had accepted the password.
  expect(handler).toHaveBeenCalledOnce()
})

test('a login token in the address is used once, also where somebody else was logged in', async () => {
  const { open, server } = await start({})
  const handler = vi.fn(loginHandlers(server).get('loginToken')!)
  loginHandlers(server).set('loginToken', handler)
  // Ben is logged in while the token belongs to Ann, so a dialog asks before his login is
  // replaced.
  const page = await open('ben', `/login-token/${server.credentials.issue('id-ann', 'one-time').token}`)
  await page.getByRole('dialog').getByRole('button', { name: 'Login' }).click()
  await userMenu(page).waitFor()
  // With the token gone from the address, a reload or a copied link does not try it again.
  expect(page.url()).not.toContain('login-token')
  expect(handler).toHaveBeenCalledOnce()
})

test('only the framed site may log in, learns of a failure, and is asked again after a logout', async () => {
  const { open, server } = await start({ Accounts_iframe_enabled: true })
  const page = await open()
  const site = page.frameLocator('.outer-login')
  await site.getByLabel('Company username').waitFor()
  const { token: loginToken } = server.credentials.issue('id-ben')
  // The token is genuine, but the message comes from the chat's own origin. If it were accepted,
  // Ben would be logged in and the framed form would go.
  await page.evaluate((loginToken) => postMessage({ event: 'login-with-token', loginToken }), loginToken)
  const reply = await site.locator('body').evaluate(
    () =>
      new Promise((resolve) => {
        addEventListener('message', ({ data }) => resolve(data))
        // The listener is in place before the message is sent. The error goes back to the window
        // that asked.
        parent.postMessage({ event: 'login-with-token', token: 'guessed' }, '*')
      }),
  )
  expect(reply).toEqual({ event: 'login-error', response: expect.stringContaining('No matching login attempt') })
  await signInAt(site)
  // The wait starts before the logout, since the request for a new token follows it at once.
  await Promise.all([page.waitForRequest('**/outside/site/token'), logOut(page)])
  await userMenu(page).waitFor()
})

test('a framed site that knows the user logs them in as it loads', async () => {
  const { open, server, url } = await start({ Accounts_iframe_enabled: true })
  // Opens a plain file of the same server first, so that the routes below are in place before the
  // client loads.
  const page = await open(undefined, '/languages/en.json')
  const message = { event: 'login-with-token', loginToken: server.credentials.issue('id-ann').token }
  const body = `<script>parent.postMessage(${JSON.stringify(message)}, '*')</script>`
  await page.route('**/outside/site/login', (route) => route.fulfill({ contentType: 'text/html', body }))
  // Every script comes half a second late. A listener that was loaded only after the frame would
  // miss the message that the frame posts as it loads.
  await page.route('**/*.js', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.continue()
  })
  await page.goto(url)
  await userMenu(page).waitFor()
})

test('Blockstack logs in only with a signed answer that this browser has asked for', async () => {
  const { open, server, url } = await start({})
  const redirectURI = `${url}/_blockstack/validate`
  loginServices(server).insert({ service: 'blockstack', redirectURI, manifestURI: `${url}/_blockstack/manifest` })
  // Takes the place of the server's own check and records exactly what the client sends.
  const handler = vi.fn(() => server.data.users.findOne('id-ann')!)
  loginHandlers(server).add('blockstack', handler)
  const signed = await makeAuthResponse(randomBytes(32).toString('hex'), { name: 'Ann' }, {})
  const other = await makeAuthResponse(randomBytes(32).toString('hex'), { name: 'Eve' }, {})
  // The first answer has the header and payload of `signed` but the signature of `other`, as only
  // the part after the last dot is replaced. The second is intact. They are used up in this order,
  // one for each press.
  const answers = [signed.replace(/[^.]+$/, other.split('.')[2]), signed]
  // This answer is properly signed, but the browser has not asked for one and so holds no key for
  // it.
  const page = await open(undefined, `/_blockstack/validate?authResponse=${other}`)
  await page.getByText('The login was not completed').waitFor()
  // Plays the authenticator, so that no request leaves this machine.
  await page.route(/^https:/, (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>location.replace('${redirectURI}?authResponse=${answers.shift()}')</script>`,
    }),
  )
  await press(page, 'Blockstack')
  await page.getByText('Invalid authentication response').waitFor()
  await press(page, 'Blockstack')
  await userMenu(page).waitFor()
  const userData = expect.objectContaining({ profile: { name: 'Ann' } })
  // A single call: the unrequested and the wrongly signed answer were both refused in the browser.
  expect(handler.mock.calls).toEqual([[{ blockstack: true, authResponse: signed, userData }]])
})

test('a Tokenpass user is offered token rooms, and an owner edits the requirement', async () => {
  const { open, server } = await start({ Accounts_OAuth_Tokenpass: true })
  server.data.setSetting('API_Tokenpass_URL', outsideURL(server, 'oauth'))
  const tokenpass = { require: 'all' as const, tokens: ['gold', 'silver'].map((token) => ({ token, balance: '10' })) }
  createRoom(server, { t: 'c', name: 'holders', tokenpass })
  // Ann owns this room, so she may edit its requirement. The other one exists to be offered to
  // her.
  const own = createRoom(server, { t: 'p', name: 'vault', tokenpass }, server.data.users.findOne('id-ann'))
  const page = await open(undefined, '/group/vault')
  await signInAt(await popupOf(page, 'Tokenpass'))
  const offered = page.getByRole('list', { name: 'Token Channels' }).getByRole('link')
  await offered.waitFor()
  // Reading the attribute fails if there is more than one link, so this also proves that nothing
  // else is offered.
  expect(await offered.getAttribute('href')).toBe('/channel/holders')

  await pressTabButton(page, 'channel-settings')
  await press(page, 'Edit Tokenpass')
  await press(page, 'Remove silver')
  // Cancelling must restore silver, which the saved result below still contains.
  await press(page, 'Cancel')
  await press(page, 'Edit Tokenpass')
  // The requirement starts as 'all', so one click turns it into 'any'.
  await page.getByLabel('Require all tokens').click()
  await page.getByLabel('Tokens required').fill('gold')
  await page.getByLabel('Minimum needed').fill('20')
  // Gold is already required with a balance of 10. Adding it again replaces that entry instead of
  // doubling it, and the new one with 20 goes to the end.
  await press(page, 'Add')
  await press(page, 'Save')
  // The button returns when the editor has closed, and only then is the server's record compared.
  await page.getByRole('button', { name: 'Edit Tokenpass' }).waitFor()
  expect(server.data.rooms.findOne(own._id)?.tokenpass).toEqual({
    require: 'any',
    tokens: [
      { token: 'silver', balance: '10' },
      { token: 'gold', balance: '20' },
    ],
  })
})

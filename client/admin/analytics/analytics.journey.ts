/*
 * Runs a real browser against a test server and compares what the page queues for Piwik, Google
 * Analytics and the tag manager. Both tests start with Piwik's script answered by an empty file,
 * so nothing takes commands out of `window._paq` and it can be read back as a record of what was
 * pushed. Settings are changed on the server while the page is open, which is how the tests decide
 * when a service loads.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

/**
 * An empty list also stands for a `_paq` that is a page element and no queue, as an element's id
 * makes it a global.
 */
const queue = (page: Page) => page.evaluate(() => (Array.isArray(window._paq) ? window._paq : []))

const u = { _id: 'id-ben', username: 'ben' }

/**
 * Leaves out the site id. `usesPiwik` stays falsy without it, so Piwik loads only when a test sets
 * the id.
 */
const startWithPiwik = async () => {
  const journey = await startJourney()
  const set = (id: string, value: unknown) => journey.server.data.setSetting(id, value)
  journey.server.route('GET', '/piwik/js/', () => ({
    status: 200,
    headers: { 'Content-Type': 'text/javascript' },
    body: '',
  }))
  set('PiwikAnalytics_enabled', true)
  set('PiwikAnalytics_url', `${journey.url}/piwik/`)
  return { ...journey, set }
}

test('Piwik loads once it is configured, and is told the events that are switched on', async () => {
  const { open, server, set, url } = await startWithPiwik()
  // The ids of their rows, which make them globals.
  for (const _id of ['_paq', 'ga']) server.data.messages.insert({ _id, rid: 'id-general', msg: _id, u, ts: new Date() })
  set('PiwikAnalytics_domains', 'a.example\n\n b.example ')
  // Text that is no JSON counts as no trackers, so the queue expected below has no `addTracker`.
  set('PiwikAdditionalTrackers', '{broken')
  const ann = await open('ann', '/channel/general')
  const send = async (text: string) => {
    await ann.locator('.js-input-message').fill(text)
    await ann.keyboard.press('Enter')
    await ann.locator('.message:not(.temp)', { hasText: text }).waitFor()
  }
  await send('Nobody is counting')
  expect(await queue(ann)).toEqual([])

  set('PiwikAnalytics_siteId', '7')
  await expect
    .poll(() => queue(ann))
    .toEqual([
      ['setUserId', 'id-ann'],
      ['trackPageView'],
      ['enableLinkTracking'],
      ['setDomains', ['*.a.example', '*.b.example']],
      ['setTrackerUrl', `${url}/piwik/js/`],
      ['setSiteId', 7],
    ])
  await send('One for the record')
  set('Analytics_features_messages', false)
  // The new title is the sign that the settings have reached the browser. Without that wait the
  // next message could still be counted.
  set('Site_Name', 'Uncounted')
  await expect.poll(() => ann.title()).toContain('Uncounted')
  await send('Left out')
  await ann.locator('a[href$="/channel/news"]').first().click()
  // The first six commands are those checked above. "Left out" must leave no trace between the
  // counted message and the change of room.
  await expect
    .poll(async () => (await queue(ann)).slice(6))
    .toEqual([
      ['trackEvent', 'Message', 'Send', 'general (id-general)'],
      ['setCustomUrl', 'http://localhost/channel/news'],
      ['trackPageView'],
    ])
})

test('the token of a link reaches no service', async () => {
  const { open, set, url } = await startWithPiwik()
  // An image is opened first, so that the block on outside requests is in place before the app
  // starts.
  const page = await open(undefined, '/icons.svg')
  // The request for Google's library must not leave this machine.
  await page.route(/^https:/, (route) => route.abort())
  set('PiwikAnalytics_siteId', '7')
  set('GoogleAnalytics_enabled', true)
  set('GoogleAnalytics_ID', 'UA-1')
  set('GoogleTagManager_id', 'GTM-1')
  // Listens before the page is opened, and reads the address at the moment of the request. It must
  // be `/home`, as the tag manager waits until no token is in the address.
  const tagManager = page.waitForRequest(/gtm\.js\?id=GTM-1/).then(() => page.url())
  await page.goto(`${url}/reset-password/secret-1`)
  await page.waitForFunction(() => window._paq)
  await page.evaluate(() => {
    history.pushState(null, '', '/invite/secret-2')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  const commands = await page.evaluate(() => [...window._paq!, ...(window.ga?.q ?? [])])
  expect(commands.slice(0, 2)).toEqual([['setCustomUrl', 'http://localhost/reset-password'], ['trackPageView']])
  expect(commands).toContainEqual(['set', 'location', 'http://localhost/reset-password'])
  expect(commands).toContainEqual(['send', 'pageview', '/invite'])
  expect(JSON.stringify(commands)).not.toContain('secret')
  await page.evaluate(() => {
    history.pushState(null, '', '/home')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  expect(await tagManager).toBe(`${url}/home`)

  // Here the token is in the query, which the reported address leaves out altogether.
  await page.goto(`${url}/_blockstack/validate?authResponse=secret-3`)
  await page.waitForFunction(() => window._paq)
  expect((await queue(page))[0]).toEqual(['setCustomUrl', expect.not.stringContaining('secret')])
})

/*
 * Walks through the life of one OAuth application in real pages: an administrator registers it, a
 * user consents to it, and the administrator deletes it. The steps build on each other, since the
 * consent uses the client id read from the form and the addresses of the second save. Delays and a
 * faked answer bring about the moments when input or navigation overtakes the server.
 */
import { expect, test } from 'vitest'
import { oauthApps } from '../../../server/areas/oauthApps'
import { samplePassword } from '../../../server/sample/users'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('a client is registered, and its consent page leads from the sign-in to its address', async () => {
  const { open, server, url } = await startJourney()
  // The test server also plays the outside application, so the final redirect has somewhere to
  // land.
  server.route('GET', '/callback', () => ({ body: 'The outside application' }))
  const admin = await open('admin', '/admin/oauth-apps')
  await admin.getByRole('link', { name: 'New Application' }).click()
  // The spaces must be gone by the time the consent page and the deletion dialog show the name.
  await admin.getByLabel('Application Name').fill(' Planner ')
  await admin.getByRole('button', { name: 'Save changes' }).click()
  await admin.locator('.pn-input__error', { hasText: 'The redirect URI is required' }).waitFor()
  // Two addresses, with the one used for consent in second place, so that a match against the
  // first line alone would fail.
  const addresses = `${url}/other\n${url}/callback`
  await admin.getByLabel('Redirect URI').fill(url)
  // Holds the answer back by 300 ms, so that the next `fill` changes the addresses while the first
  // save is still under way. That later input must outlive the move to the new record's address.
  server.faults.set({ method: 'addOAuthApp', delay: 300 })
  await admin.getByRole('button', { name: 'Save changes' }).click()
  await admin.getByLabel('Redirect URI').fill(addresses)
  // This field exists only once the new record has been loaded, so reading it also waits for the
  // save.
  const clientId = await admin.getByRole('textbox', { name: 'Client ID' }).inputValue()
  expect(await admin.getByLabel('Redirect URI').inputValue()).toBe(addresses)
  await admin.getByRole('button', { name: 'Save changes' }).click()
  await admin.getByText('Application updated').waitFor()
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  // The `state` contains '&' and a space, so it comes back whole only if every step encodes it
  // properly.
  const consent = (redirect_uri: string) =>
    `/oauth/authorize?${new URLSearchParams({ client_id: clientId, redirect_uri, state: 'a&b c' })}`
  const ann = await open(undefined, consent(`${url}/callback`))
  await ann.getByLabel('Email or username').fill('ann')
  await ann.getByLabel('Password', { exact: true }).fill(samplePassword)
  await ann.keyboard.press('Enter')
  await ann.getByText('Planner will be able to').waitFor()
  await ann.getByRole('button', { name: 'Authorize' }).click()
  await ann.getByText('The outside application').waitFor()
  // Compares all the parameters, so an extra one on the callback address would fail too.
  expect(Object.fromEntries(new URL(ann.url()).searchParams)).toEqual({ code: expect.any(String), state: 'a&b c' })

  // Authorized before, so the form posts itself.
  await ann.goto(url + consent(`${url}/elsewhere`), { waitUntil: 'commit' })
  // '/elsewhere' was never registered. Arriving here without a click shows that the form posted
  // itself and that earlier consent doesn't excuse a wrong address.
  await ann.getByText('Redirect URL does not match').waitFor()

  // As of an application that somebody else has deleted.
  await admin.route('**/oauth-apps.get*', (route) => route.fulfill({ json: { success: true } }), { times: 1 })
  // The faked answer without a record serves one request only, so the reload fails and the later
  // 'Retry' reaches the real server.
  await admin.reload()
  await admin.getByText('Not Found').waitFor()
  expect(await admin.getByRole('button', { name: 'Save changes' }).count()).toBe(0)
  await admin.getByRole('button', { name: 'Retry' }).click()
  // The delay leaves time to close the dialog and go to another page while the deletion is
  // running. When it ends, the message must still appear, but the administrator must not be pulled
  // away from the info page.
  server.faults.set({ method: 'deleteOAuthApp', delay: 500 })
  await admin.getByLabel('Application Name').fill('Another one')
  await admin.getByRole('button', { name: 'Delete' }).click()
  await admin.getByRole('dialog').getByText('Planner').waitFor()
  await admin.getByRole('button', { name: 'Yes, delete it!' }).click()
  await admin.keyboard.press('Escape')
  await admin.getByRole('link', { name: 'Info' }).click()
  await admin.getByText('Your entry has been deleted').waitFor()
  expect(admin.url()).toBe(`${url}/admin/info`)
  expect(oauthApps(server).findOne({ clientId })).toBeUndefined()
})

import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

/** Another site, which embeds the client in a frame and records its messages. */
const startOuterSite = async (client: string, host = 'localhost') => {
  const page = `<iframe src="${client}" width="900" height="600"></iframe>
    <script>heard = []; onmessage = ({ data }) => heard.push(data)</script>`
  const site = createServer((_request, answer) => answer.setHeader('content-type', 'text/html').end(page))
  await new Promise<void>((ready) => site.listen(0, host, ready))
  onTestFinished(() => {
    site.close()
  })
  return `http://${host}:${(site.address() as AddressInfo).port}`
}

const heard = (page: Page, name: string) =>
  page.evaluate(
    (name) =>
      (window as never as { heard: { eventName: string; data: unknown }[] }).heard
        .filter(({ eventName }) => eventName === name)
        .map(({ data }) => data),
    name,
  )

const command = (page: Page, externalCommand: string, fields = {}) =>
  page.evaluate((message) => frames[0].postMessage(message, '*'), { externalCommand, ...fields })

test('an embedding page controls the client only if its origin is allowed', async () => {
  const { open, server, url } = await startJourney({ prefix: '/chat' })
  const client = `${url}/home?layout=embedded`
  const [allowed, other] = [await startOuterSite(client), await startOuterSite(client)]
  const set = (_id: string, value: unknown) => server.data.settings.update(_id, { $set: { value } })
  set('Iframe_Integration_receive_enable', true)
  set('Iframe_Integration_receive_origin', `https://first.example, ${allowed}`)
  set('Iframe_Integration_send_enable', true)
  set('Iframe_Integration_send_target_origin', allowed)

  const errors: string[] = []
  const visit = async (site: string) => {
    const page = await open('ann')
    page.on('console', (message) => errors.push(message.text()))
    await page.goto(site)
    const frame = page.frames()[1]
    await frame.getByRole('heading', { name: 'Home' }).waitFor()
    return { page, frame, path: () => new URL(frame.url()).pathname + new URL(frame.url()).search }
  }
  const { page, frame, path } = await visit(allowed)
  const stranger = await visit(other)
  const ann = () => server.data.users.findOne({ username: 'ann' })!

  await command(stranger.page, 'logout')
  await expect.poll(() => errors).toContain(`Origin not allowed ${other}`)
  expect(await heard(stranger.page, 'startup')).toEqual([])
  expect(await heard(page, 'startup')).toEqual([true])
  expect(await page.evaluate('heard[0].eventName')).toBe('startup')

  await command(page, 'go', { path: '/channel/general?msg=1' })
  await expect.poll(path).toBe('/chat/channel/general?layout=embedded&msg=1')
  await frame.locator('.message a[href*="msg="]').last().click()
  await expect.poll(() => heard(page, 'click-message-link')).toHaveLength(1)
  const [{ link }] = (await heard(page, 'click-message-link')) as { link: string }[]
  await command(page, 'go', { path: link })
  await expect.poll(path).toBe(link.replace('?', '?layout=embedded&'))
  await command(page, 'set-user-status', { status: 'busy' })
  await expect.poll(() => ann().statusDefault).toBe('busy')

  const notification = { title: 'ben', text: 'Lunch?', payload: { rid: 'another' } }
  server.notifyUser(ann()._id, 'notification', notification)
  await expect
    .poll(() => heard(page, 'notification'))
    .toEqual([{ notification, fromOpenedRoom: false, hasFocus: expect.any(Boolean) }])

  await command(page, 'logout')
  await frame.getByRole('textbox', { name: 'Password' }).waitFor()
  await command(page, 'login-with-token', { token: server.credentials.issue(ann()._id).token })
  await frame.getByRole('heading', { name: 'Home' }).waitFor()
  expect(await frame.locator('.sidebar').count()).toBe(0)
  expect(await stranger.frame.getByRole('heading', { name: 'Home' }).count()).toBe(1)
})

test('also in a frame of another site, uploaded files come with the login, and only with it', async () => {
  const { open, url } = await startJourney()
  const ann = await open('ann')
  const login = await ann.evaluate(() => localStorage.getItem('pn-login')!)
  await ann.goto(await startOuterSite(url, '127.0.0.1'))
  const frame = ann.frames()[1]
  await frame.locator('.sidebar, [type=password]').first().waitFor()
  const fetched = () => frame.evaluate(async () => (await fetch('/file-upload/bell.mp3')).status)
  for (const [stored, status] of [
    [login, 200],
    ['null', 403],
  ] as const) {
    await frame.evaluate((stored) => {
      localStorage.setItem('pn-login', stored)
      dispatchEvent(new StorageEvent('storage'))
    }, stored)
    await expect.poll(fetched).toBe(status)
  }
})

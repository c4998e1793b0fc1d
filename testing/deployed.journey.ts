import { devices, type Page } from 'playwright'
import { expect, test } from 'vitest'
import { html } from '../server/core/replies'
import type { Server } from '../server/core/server'
import { signIn } from './controls'
import { startJourney } from './journey'
import { nginx, startNginx } from './nginx'
import { straightToChat } from './shop'

/** One empty page. */
const pdf = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 400 200]>> endobj
trailer <</Root 1 0 R>>`

/**
 * Drops a made file on the message box and confirms the dialog. Spaces fill the content up to size
 * within the page, so "x" with 6,000,000 makes a large file though only one letter is sent to the
 * browser.
 */
const drop = async (page: Page, name: string, content: string, size = content.length) => {
  await page.locator('.js-input-message').evaluate(
    (box, [name, content, size]) => {
      // Built inside the page, since a File and its DataTransfer cannot be passed in from the
      // test.
      const dataTransfer = new DataTransfer()
      dataTransfer.items.add(new File([content.padEnd(size)], name))
      box.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
    },
    [name, content, size] as const,
  )
  await page.locator('.pn-modal .js-confirm').click()
}

/** The server has none of the client's files, and is known by the address of nginx. */
const deploy = async (prefix = '', serverPrefix = prefix) => {
  // serverPrefix follows prefix unless given. They differ where nginx serves under a path that the
  // server does not know.
  const journey = await startJourney({ dist: 'nowhere', prefix: serverPrefix })
  const { server, port } = journey
  const { url, app } = await startNginx(port, prefix, serverPrefix)
  server.url = url
  // Set only now, since the address is known once nginx has started.
  for (const [id, value] of Object.entries({ Site_Url: url, ...straightToChat })) server.data.setSetting(id, value)
  return { ...journey, url, app }
}

/** French texts, a picture, a file sent in pieces and one that a script reads: each has a path of its own on the server. */
const signInAndShare = async (page: Page, server: Server, username: string) => {
  // The language is set before signing in, so the French text awaited below shows that the client
  // fetched its translation.
  server.data.users.update({ username }, { $set: { language: 'fr' } })
  await signIn(page, username)
  await page.getByText('3 réponses').waitFor()
  const picture = page.locator('.message img').first()
  // naturalWidth stays 0 until the browser has loaded and decoded the picture, so an img element
  // that is merely present does not pass.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)

  await drop(page, 'large.bin', 'x', 6_000_000)
  // Waits for the message on the server, so that the first upload is complete before the second
  // begins.
  await expect.poll(() => server.data.messages.findOne({ 'file.name': 'large.bin' })).toBeDefined()
  await drop(page, 'page.pdf', pdf)
  await page.locator('.attachment-canvas:visible').waitFor()
}

// Each pair is the path at nginx and the one at the server. In the last, nginx has to take "/chat"
// off before it passes a request on.
test.skipIf(!nginx).for([
  ['', ''],
  ['/chat', '/chat'],
  ['/chat', ''],
])(
  'behind nginx, under "%s", all that the client needs arrives from a server under "%s"',
  async ([prefix, serverPrefix]) => {
    const { open, server, port, url } = await deploy(prefix, serverPrefix)
    // Starts at a picture's address, so that the console is being watched before the client first
    // loads.
    const page = await open(undefined, '/avatar/nobody')
    const refused: string[] = []
    // Browsers report what a page's policy blocks on the console. The list must still be empty
    // after the widget has been used.
    page.on('console', (message) => message.text().includes('Content Security Policy') && refused.push(message.text()))
    await page.goto(`${url}/channel/general`)
    await signInAndShare(page, server, 'admin')

    await page.goto(`${url}/livechat-manager/installation`)
    const snippet = await page.locator('.livechat-code textarea').inputValue()
    // The shop is served by the server's own port, not through nginx, and holds just the snippet
    // that an administrator would copy.
    server.route('GET', '/shop', () => html(`<body>${snippet}`))
    // To the browser, another site.
    await page.goto(`http://127.0.0.1:${port}${serverPrefix}/shop`)
    const widget = page.frameLocator('#parlonet-iframe')
    await widget.locator('.screen__chat-button').click()
    await widget.locator('.composer textarea').fill('Is anybody there?')
    await widget.locator('.composer textarea').press('Enter')
    await expect.poll(() => server.data.messages.findOne({ msg: 'Is anybody there?' })).toBeDefined()
    expect(refused).toEqual([])
  },
)

test.skipIf(!nginx)('nginx tells files, pages and what is for the server apart, compresses and caches', async () => {
  const { url } = await deploy()
  // The build puts a changing part into the script's name, so the name is read from the page. It
  // has no leading slash, which is why the expected line adds one.
  const [script] = /assets\/index-.*?\.js/.exec(await (await fetch(url)).text())!
  const look = async (line: string) => {
    const [method, path] = line.split(' ')
    // Without "manual", fetch would follow the redirect and report the page behind it instead of
    // the 301.
    const { status, headers } = await fetch(url + path, { method, redirect: 'manual' })
    // Absent headers are left out of the line, so "404 text/html" also states that there is no
    // cache-control, encoding or location.
    const named = ['content-type', 'cache-control', 'content-encoding', 'location'].map((name) => headers.get(name))
    return [status, ...named.filter(Boolean)].join(' ').replace(/; charset=utf-8/i, '')
  }
  const expected = {
    'GET /channel/notes.js': '200 text/html no-cache gzip',
    'GET /oauth/authorize': '200 text/html no-cache gzip',
    'POST /oauth/authorize': '401 application/json',
    [`GET /${script}`]: '200 application/javascript public, max-age=31536000, immutable gzip',
    'GET /assets/gone.js': '404 text/html',
    'GET /languages/en.json': '200 application/json no-cache gzip',
    'GET /languages/fr.json': '200 application/json gzip',
    'GET /livechat?mode=popout': '301 text/html livechat/?mode=popout',
    'GET /livechat/?mode=popout': '200 text/html no-cache gzip',
    'GET /livechat/chime.wav': '200 audio/wav',
  }
  const answers = Object.keys(expected).map(async (line) => [line, await look(line)])
  // Comparing one object shows every line that differs at once, not just the first.
  expect(Object.fromEntries(await Promise.all(answers))).toEqual(expected)
})

test.skipIf(!nginx)('behind nginx, neither an upload nor a link puts up a stranger’s form', async () => {
  const { open, server, url } = await deploy('/chat')
  // For these types an upload must carry the sandbox policy; the three added below must come
  // without it. The number in the path picks the type, so "ufs/0" is the HTML one.
  const active = ['text/html; charset=utf-8', 'image/svg+xml', 'text/xml', 'multipart/x-mixed-replace; boundary=a']
  const types = [...active, 'application/pdf', 'audio/mpeg', 'video/mp4']
  for (const path of ['/ufs/:index', '/_oauth/page/:index'])
    server.route('GET', path, ({ params }) => ({ headers: { 'content-type': types[Number(params.index)] } }))
  const guards = async (path: string) => {
    const { headers } = await fetch(`${url}/${path}`)
    return [headers.get('content-security-policy'), headers.get('x-content-type-options')]
  }
  const uploads = await Promise.all(types.map((_, index) => guards(`ufs/${index}`)))
  expect(uploads).toEqual(types.map((type) => [active.includes(type) ? 'sandbox' : null, 'nosniff']))
  // This has the same type as "ufs/0" but neither header, so the guards depend on the path and
  // leave sign-in pages alone.
  expect(await guards('_oauth/page/0')).toEqual([null, null])

  const page = await open(undefined, '/avatar/nobody')
  // Listening starts before the page loads, and is awaited later, or the request could pass
  // unseen.
  const asking = page.waitForRequest(/livechat\/config/)
  // The address in the query names another server, yet the widget must still ask the one it came
  // from.
  await page.goto(`${url}/livechat/?serverUrl=http://127.0.0.1:1`)
  expect((await asking).url()).toContain(`${url}/api/`)
})

test.skipIf(!nginx)('the widget keeps its files, though nginx writes a new nonce into each page', async () => {
  const { open, url } = await deploy()
  const page = await open(undefined, '/avatar/nobody')
  await page.goto(`${url}/livechat/`)
  // The reload waits for an active service worker, so that the page can be loaded through it.
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.reload()
  const screen = `${url}/livechat/assets/screen.js`
  // An empty response serves as a mark in the widget's cache. Had the next reload made the worker
  // clear that cache, the mark would be gone.
  await page.evaluate(async (screen) => (await caches.open('parlonet-livechat')).put(screen, new Response()), screen)
  await page.reload()
  expect(await page.evaluate(async (screen) => Boolean(await caches.match(screen)), screen)).toBe(true)
})

test.skipIf(!nginx)('under a path, nginx gives out nothing that lies beside the client', async () => {
  const { url } = await deploy('/chat')
  // The leading slash makes the address start at the host's root, so "/chat" falls away and the
  // request aims beside the client.
  expect((await fetch(new URL('/nginx.conf', url))).status).toBe(404)
})

test.skipIf(!nginx)('the phone app, whose pages have an origin of their own, reaches the server', async () => {
  const { open, server, url, app } = await deploy()
  const page = await open(undefined, '/avatar/nobody', devices['Pixel 7'])
  // Runs before the page's own scripts at each navigation, so the client finds the server's
  // address when it starts.
  await page.addInitScript((server) => Object.assign(window, { parlonetShell: { server } }), `${url}/`)
  await page.goto(`${app}/channel/general`)
  await signInAndShare(page, server, 'ann')
})

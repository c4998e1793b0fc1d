/**
 * The widget's offline cache. It keeps what the widget has loaded and fetches nothing ahead: most visitors of a site
 * never open the chat, and must not pay for it.
 */

interface FetchEvent extends Event {
  request: Request
  respondWith(response: Promise<Response>): void
}

const cacheName = 'parlonet-livechat'
const folder = new URL('.', location.href).href

/** Assets are named after their content, so a cached one is never out of date. */
const asset = async (request: Request) => {
  const cache = await caches.open(cacheName)
  const cached = await cache.match(request)
  if (cached) return cached
  const response = await fetch(request)
  if (response.ok) cache.put(request, response.clone())
  return response
}

/** The assets that a page names, which tell its build. The rest may differ each time, as a nonce does. */
const buildOf = async (page?: Response) => (await page?.clone().text())?.match(/assets\/[^"]+/g)?.join()

/** The page comes from the server whenever it can. A new build needs none of the old assets. */
const page = async (request: Request) => {
  const cached = await caches.match(folder, { cacheName })
  const response = await fetch(request).catch(() => undefined)
  if (!response?.ok) return cached ?? response ?? Response.error()
  if ((await buildOf(cached)) !== (await buildOf(response))) await caches.delete(cacheName)
  await (await caches.open(cacheName)).put(folder, response.clone())
  return response
}

addEventListener('fetch', (untyped) => {
  const event = untyped as FetchEvent
  const { request } = event
  if (request.url.startsWith(`${folder}assets/`)) event.respondWith(asset(request))
  else if (request.url.split('?')[0] === folder) event.respondWith(page(request))
})

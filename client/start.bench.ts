/*
 * Measures how long the client takes to show its rooms from stored data, as a multiple of the time
 * needed to parse the same subscriptions from JSON. `visit` first fills the browser's storage,
 * then each round opens the client in a frame with its API answers faked. Dividing by the parse
 * time makes the figure depend less on the speed of the machine.
 */
import { subscriptions } from '../testing/manyRooms'
import { figure } from '../tools/figures'
import { CachedChatSubscription, ChatSubscription } from './foundation/data/collections'
import { settings } from './foundation/settings'
import { indexedStore } from './platform/storage'

/** Leaves in the browser what an earlier visit would have left there. */
const visit = async () => {
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'token' }))
  settings.collection.upsert('Site_Name', { value: 'Parlonet' })
  ChatSubscription.replaceAll(subscriptions)
  // `save` is not awaited, so the store is polled every 100 ms until the record is there. Only
  // then can its date be set without being overwritten by that save.
  for (const cache of [settings.cachedCollection, CachedChatSubscription]) {
    cache.save()
    let stored: object | undefined
    while (!stored) {
      await new Promise((resolve) => setTimeout(resolve, 100))
      stored = await indexedStore.get(cache.name)
    }
    // Nothing here has been told by a server, which would make it too old to be used.
    await indexedStore.set(cache.name, { ...stored, updatedAt: new Date() })
  }
}

/** Opens the client in a page of its own, and gives the time until its rooms can be seen. */
const open = async () => {
  const frame = document.createElement('iframe')
  frame.style.cssText = 'inline-size: 1280px; block-size: 800px'
  frame.src = '/home'
  document.body.append(frame)
  // Waits for the first load, because navigation would replace the window and with it the `fetch`
  // set below.
  await new Promise((loaded) => frame.addEventListener('load', loaded))
  const page = frame.contentWindow as Window & typeof globalThis
  const lists = { roles: [], commands: [], users: [], emojis: { update: [] } }
  const answer = { _id: 'ann', username: 'ann', _updatedAt: new Date(), ...lists }
  // One answer serves all API calls, so it carries the fields of several at once. Other addresses
  // go to the real `fetch`.
  page.fetch = async (address) => (String(address).includes('/api/') ? Response.json(answer) : fetch(address))
  const html = await (await fetch('/index.html')).text()
  // The clock starts once the HTML is here, so fetching it is not counted. Writing it into the
  // existing document keeps the window and its replaced `fetch`.
  const begun = performance.now()
  page.document.write(html)
  page.document.close()
  await new Promise<void>((drawn) => {
    const look = () => page.document.querySelector('.sidebar-item') && drawn()
    new page.MutationObserver(look).observe(page.document, { childList: true, subtree: true })
  })
  // Forces the layout, so that its cost falls within the measured time.
  page.document.body.getBoundingClientRect()
  const time = performance.now() - begun
  frame.remove()
  return time
}

const text = JSON.stringify(subscriptions)

const parse = () => {
  const begun = performance.now()
  // Parses ten times and takes the mean, which evens out a short measurement.
  for (let i = 0; i < 10; i++) JSON.parse(text)
  return (performance.now() - begun) / 10
}

figure('the client opened until 10,000 stored rooms can be seen, to parsing them from JSON', 40, async () => {
  await visit()
  const ratios: number[] = []
  for (let round = 0; round < 7; round++) ratios.push((await open()) / parse())
  localStorage.removeItem('pn-login')
  // Index 3 of the seven sorted ratios is the median, so a single slow round doesn't move the
  // result much.
  return ratios.sort((a, b) => a - b)[3]
})

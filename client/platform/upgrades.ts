import { getOwner, onCleanup } from 'solid-js'
import { baseURI } from './host'

/** How often a page that should reload looks whether it may, in ms. */
const pause = 5000

/** Tests for work that a reload would lose. */
const holds = new Set<() => unknown>()

/** Keeps an old page from reloading while `isUnderWay`. From a screen, only for as long as the screen lasts. */
export const holdReload = (isUnderWay: () => unknown = () => true) => {
  holds.add(isUnderWay)
  if (getOwner()) onCleanup(() => holds.delete(isUnderWay))
}

/** Script names contain a content hash, so this identifies the client's version. */
const versionOf = (page: Document) =>
  // Without one, it is a notice of maintenance or the like, and no newer client.
  [page, document].map((one) => one.querySelector('script[type=module]')?.getAttribute('src')).find(Boolean)

const isHeld = () => [...holds].some((isUnderWay) => isUnderWay())

/**
 * A page that stays open for days can outlive its build. If a chunk fails to load because the server has a newer client
 * by now, the page reloads, once nothing is lost by it.
 */
export const followUpgrades = () => {
  const own = versionOf(document)
  let isLooking = false
  const hasNewer = async () => {
    const answer = await fetch(baseURI, { cache: 'no-cache' })
    const page = new DOMParser().parseFromString(await answer.text(), 'text/html')
    return answer.ok && versionOf(page) !== own
  }
  const look = async () => {
    // Asked right before the reload, which would leave an empty window if the line is down by then.
    if (!isHeld() && !(await hasNewer().catch(console.warn))) isLooking = false
    else if (isHeld()) setTimeout(look, pause)
    else location.reload()
  }
  addEventListener('vite:preloadError', ({ payload }) => {
    // Wherever it is shown, the bundler's own message would say nothing to the user.
    Object.assign(payload, { error: 'no-answer' })
    // If the check fails, it runs again at the next failed import.
    if (isLooking) return
    isLooking = true
    look()
  })
}

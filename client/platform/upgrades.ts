import { getOwner, onCleanup } from 'solid-js'
import { baseURI } from './host'

/** How often a page that should reload looks whether it may, in ms. */
const pause = 5000

/** Tests for work that a reload would lose. */
const holds = new Set<() => unknown>()
/** What no later page can go on with. */
const endings = new Set<() => string | false | undefined>()

/** Lasts until the returned function is called or, from a screen, as long as the screen. */
const addTo = <Entry>(entries: Set<Entry>, entry: Entry) => {
  const release = () => void entries.delete(entry)
  entries.add(entry)
  if (getOwner()) onCleanup(release)
  return release
}

/** Keeps an old page from reloading while `isUnderWay`. */
export const holdReload = (isUnderWay: () => unknown = () => true) => addTo(holds, isUnderWay)

/** Says what ends with the page, in sentences of markup. */
export const endingWithPage = () => [...endings].flatMap((describe) => describe() || [])

const mailOrPhone = 'a[href^="mailto:"], a[href^="tel:"]'
let lastLeftOpen = Number.NEGATIVE_INFINITY

/** Before such a link opens another program, the browser tells of an end of the page that doesn't come. */
const noteLink = ({ target, timeStamp }: Event) => {
  if ((target as Element).closest?.(mailOrPhone)) lastLeftOpen = timeStamp
}

const guardEnd = (event: Event) => {
  if (event.timeStamp - lastLeftOpen > 1000 && endingWithPage().length > 0) event.preventDefault()
}

/**
 * For what no later page can go on with, such as a form that was left unfinished. While `describe` returns a sentence
 * that says so, the user is asked before he closes the page or logs out, and before it reloads by itself.
 */
export const askBeforeEnd = (describe: () => string | false | undefined) => {
  addEventListener('click', noteLink, true)
  addEventListener('beforeunload', guardEnd)
  return addTo(endings, describe)
}

/** The same for what is going on, such as a call: the page doesn't reload by itself before it has ended. */
export const holdPage = (describe: () => string | false | undefined) => {
  const releases = [askBeforeEnd(describe), holdReload(describe)]
  return () => {
    for (const release of releases) release()
  }
}

/** Script names contain a content hash, so this identifies the client's version. */
const versionOf = (page: Document) =>
  // Without one, it is a notice of maintenance or the like, and no newer client.
  [page, document].map((one) => one.querySelector('script[type=module]')?.getAttribute('src')).find(Boolean)

/** Whether the user has been asked about a reload. Who has refused is not asked again. */
let isAsked = false

const isHeld = () => [...holds].some((isUnderWay) => isUnderWay()) || (isAsked && endingWithPage().length > 0)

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
    else {
      isAsked = endingWithPage().length > 0
      location.reload()
      if (isAsked) setTimeout(look, pause)
    }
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

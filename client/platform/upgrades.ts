import { baseURI } from './host'

/** Script names contain a content hash, so this identifies the client's version. */
const versionOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/**
 * A page that stays open for days can outlive its build. If a chunk fails to load because the server has a newer client
 * by now, the page reloads.
 */
export const followUpgrades = () => {
  const own = versionOf(document)
  const look = async () => {
    const answer = await fetch(baseURI, { cache: 'no-cache' })
    const page = new DOMParser().parseFromString(await answer.text(), 'text/html')
    if (answer.ok && versionOf(page) !== own) location.reload()
  }
  // If the check fails, it runs again at the next failed import.
  addEventListener('vite:preloadError', () => look().catch(console.warn))
}

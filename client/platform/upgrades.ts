import { baseURI } from './host'

/** The build names each script after what it holds, so this names the version of the client. */
const versionOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/**
 * A page that stays open for days outlives the files that it came from. When a part of the client can't be fetched
 * because the server has a newer client by now, the page begins anew with that one.
 */
export const followUpgrades = () => {
  const own = versionOf(document)
  const look = async () => {
    const answer = await fetch(baseURI, { cache: 'no-cache' })
    const page = new DOMParser().parseFromString(await answer.text(), 'text/html')
    if (answer.ok && versionOf(page) !== own) location.reload()
  }
  // Whoever wants the part asks again, and then this looks again.
  addEventListener('vite:preloadError', () => look().catch(console.warn))
}

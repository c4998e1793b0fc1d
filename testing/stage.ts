import type { Browser, BrowserContext, BrowserContextOptions } from 'playwright'
import { type Options, startServer } from '../server/server'

/** The built client on a stand-in of its own, with browsers for its users. Journeys and `npm run drive` start here. */
export const startStage = async (browser: Browser, options: Options = {}) => {
  const stand = await startServer(options)
  const contexts: BrowserContext[] = []
  /** What was thrown in a page and never caught. */
  const errors: Error[] = []

  /** Opens a new browser profile, 1280 px wide by default, with a stored login for the user. */
  const open = async (username?: string, path = '/', contextOptions: BrowserContextOptions = {}) => {
    const user = username && stand.server.data.users.findOne({ username })
    const login = user && { userId: user._id, ...stand.server.credentials.issue(user._id) }
    const localStorage = login ? [{ name: 'pn-login', value: JSON.stringify(login) }] : []
    const origins = [{ origin: new URL(stand.url).origin, localStorage }]
    const context = await browser.newContext({ storageState: { cookies: [], origins }, ...contextOptions })
    contexts.push(context)
    context.on('weberror', (thrown) => errors.push(thrown.error()))
    const page = await context.newPage()
    await page.goto(stand.url + path)
    return page
  }

  const end = async () => {
    await Promise.all(contexts.map((context) => context.close()))
    await stand.stop()
  }

  return { ...stand, open, errors, end }
}

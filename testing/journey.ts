import { type BrowserContextOptions, chromium as browsers } from 'playwright'
import { expect, onTestFinished } from 'vitest'
import { type Options, startServer } from '../server/server'
import { chromium } from '../tools/chromium'

/**
 * The built client on a server of its own, used as people use it. All ends with the test, which fails if a page
 * met an error that nothing caught.
 *
 *     const { open, server } = await startJourney()
 *     const ann = await open('ann', '/channel/general')
 *     server.faults.set({ method: 'rooms/get', delay: 2000 })
 */
export const startJourney = async (options: Options = {}) => {
  const stand = await startServer(options)
  const browser = await browsers.launch({ executablePath: chromium() })
  const errors: Error[] = []
  onTestFinished(async () => {
    await browser.close()
    await stand.stop()
    expect(errors).toEqual([])
  })

  /** A browser of its own, at 1280 px unless told otherwise, in which that person has signed in before. */
  const open = async (username?: string, path = '/', context: BrowserContextOptions = {}) => {
    const user = username && stand.server.data.users.findOne({ username })
    const login = user && { userId: user._id, ...stand.server.credentials.issue(user._id) }
    const localStorage = login ? [{ name: 'pn-login', value: JSON.stringify(login) }] : []
    const origins = [{ origin: new URL(stand.url).origin, localStorage }]
    const page = await browser.newPage({ storageState: { cookies: [], origins }, ...context })
    page.on('pageerror', (error) => errors.push(error))
    await page.goto(stand.url + path)
    return page
  }

  return { ...stand, open }
}

import { type Browser, chromium } from 'playwright'
import { expect, onTestFinished } from 'vitest'
import type { Options } from '../server/server'
import { launchOptions } from '../tools/chromium'
import { startStage } from './stage'

/** Shared by all journeys of a worker, and closed with it. */
let browser: Browser | undefined

/**
 * The built client on a server of its own, used as people use it. All ends with the test, which fails if a page
 * met an error that nothing caught.
 *
 *     const { open, server } = await startJourney()
 *     const ann = await open('ann', '/channel/general')
 *     server.faults.set({ method: 'rooms/get', delay: 2000 })
 */
export const startJourney = async (options: Options = {}) => {
  if (!browser?.isConnected()) browser = await chromium.launch(launchOptions)
  const { errors, end, ...stage } = await startStage(browser, options)
  onTestFinished(async () => {
    await end()
    expect(errors).toEqual([])
  })
  return stage
}

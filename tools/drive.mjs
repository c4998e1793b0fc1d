/**
 * `npm run drive -- script.mjs` uses the client outside a test, for screenshots and for trying things:
 *
 *     export const options = { messages: 1000 } // for the stand-in; optional
 *     export default async ({ open, server, accessibilityFaults }) => {
 *       const ann = await open('ann', '/channel/general', { viewport: { width: 390, height: 800 } })
 *       await ann.locator('.message').first().waitFor()
 *       await ann.screenshot({ path: 'room.png' })
 *     }
 */
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { buildClient, install, load } from './build.mjs'

const script = await import(pathToFileURL(resolve(process.env.INIT_CWD ?? '', process.argv[2])))
await install()
await buildClient()
const { chromium } = await import('playwright')
const { launchOptions } = await load('tools/chromium.ts')
const { startStage } = await load('testing/stage.ts')
const { accessibilityFaults } = await load('testing/accessibility.ts')

const browser = await chromium.launch(launchOptions)
const stage = await startStage(browser, script.options)
try {
  await script.default({ ...stage, accessibilityFaults })
} finally {
  for (const error of stage.errors) console.error('Uncaught in a page:', error)
  await stage.end()
  await browser.close()
}

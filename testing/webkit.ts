/*
 * Drives a real WebKit page through the WebDriver protocol with plain HTTP requests. openWebKit
 * starts a virtual display, then the driver on that display, waits until the driver answers, and
 * opens one session whose id goes into the path of the requests after it. Clean-ups run in reverse
 * order of their registration, so the session is deleted before the driver stops, and the display
 * goes last.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect, onTestFinished } from 'vitest'
import { findProgram } from '../tools/programs'
import { freePort } from './freePort'

const [driver, screen] = ['WebKitWebDriver', 'Xvfb'].map((name) => findProgram(name))
export const hasWebKit = Boolean(driver && screen)

const start = (program: string, words: string[], env = {}) => {
  const running = spawn(program, words, {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  onTestFinished(async () => {
    running.kill()
    await once(running, 'exit')
  })
  return running
}

/** A page in WebKit, the engine of Safari and of every browser on an iPhone, until the test ends. */
export const openWebKit = async () => {
  const port = await freePort()
  // It chooses a free display, and writes its number into the third file.
  const display = start(screen!, ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'])
  // Waiting for the number also keeps the driver from starting before there is a display: "99" and
  // a newline become DISPLAY ":99".
  const [number] = await once(display.stdio[3]!, 'data')
  start(driver!, [`--port=${port}`], {
    DISPLAY: `:${String(number).trim()}`,
    // As root, and without a graphics card.
    WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
    WEBKIT_DISABLE_COMPOSITING_MODE: '1',
  })

  let session = ''
  const tell = async (method: string, path: string, body?: object) => {
    const address = `http://127.0.0.1:${port}/session${session}${path}`
    const answer = await fetch(address, { method, body: body && JSON.stringify(body) })
    const { value } = await answer.json()
    if (!answer.ok) throw new Error(value.message)
    return value
  }
  // While nothing listens on the port, fetch rejects with a cause and the poll goes on. Once the
  // driver answers, even with an error about the unknown session, what tell throws has no cause,
  // and the wait ends.
  await expect.poll(() => tell('GET', '/none').catch(({ cause }) => cause)).toBeUndefined()
  const { sessionId } = await tell('POST', '', { capabilities: {} })
  session = `/${sessionId}`
  onTestFinished(() => tell('DELETE', ''))

  /** Runs a function in the page. */
  const evaluate = <Args extends unknown[], Result>(work: (...args: Args) => Result, ...args: Args): Promise<Result> =>
    tell('POST', '/execute/sync', { script: `return (${work})(...arguments)`, args })

  const point = async (selector: string, ...actions: object[]) => {
    // Waits for exactly one match, so a selector that fits two elements fails instead of acting on
    // the first.
    await expect.poll(() => evaluate((selector) => document.querySelectorAll(selector).length, selector)).toBe(1)
    // The element's middle within the viewport, in whole pixels: x 10 and width 25 give 22.5, so
    // 23.
    const [x, y] = await evaluate((selector) => {
      const { x, y, width, height } = document.querySelector(selector)!.getBoundingClientRect()
      return [Math.round(x + width / 2), Math.round(y + height / 2)]
    }, selector)
    const move = { type: 'pointerMove', duration: 0, x, y }
    await tell('POST', '/actions', { actions: [{ type: 'pointer', id: 'mouse', actions: [move, ...actions] }] })
  }

  const press = { button: 0 }
  return {
    evaluate,
    goto: (url: string) => tell('POST', '/url', { url }),
    reload: () => tell('POST', '/refresh', {}),
    back: () => tell('POST', '/back', {}),
    hover: (selector: string) => point(selector),
    click: (selector: string) => point(selector, { type: 'pointerDown', ...press }, { type: 'pointerUp', ...press }),
    type(text: string) {
      // Each character is released before the next is pressed: "ab" gives a down, a up, b down, b
      // up.
      const keys = [...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })))
      return tell('POST', '/actions', { actions: [{ type: 'key', id: 'keyboard', actions: keys }] })
    },
  }
}

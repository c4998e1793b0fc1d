/*
 * Drives the embed script in a real page and checks both sides of the border between the site and
 * the widget's frame. On the page's side, commands must arrive in order, foreign styles must do no
 * harm, and markup, globals and scroll position must come back as they were. On the widget's side,
 * it must survive missing files, denied storage and an absent server. Routes and init scripts are
 * set up before the page is entered, because they have to be in place when the first request goes
 * out.
 */
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { phone, startShopJourney, straightToChat } from '../../testing/shop'

/** Holds the embed script back until the returned function is called. */
const holdScript = async (page: Page) => {
  let release = () => {}
  // The executor runs at once, so `release` is already the resolver when it is returned. After it
  // has been called, later requests for the script pass without delay.
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/parlonet-livechat.min.js*', (route) => held.then(() => route.continue()))
  return release
}

/** All of the page that is not the widget's own element. */
const hostPage = (page: Page) =>
  page.evaluate(() => {
    // The widget is taken out of a copy, which leaves the live page untouched.
    const copy = document.documentElement.cloneNode(true) as HTMLElement
    copy.querySelector('.parlonet-widget')?.remove()
    // Frames are numbered members of their window.
    const globals = Object.keys(window).filter((name) => !/^\d+$/.test(name))
    return {
      globals,
      markup: copy.outerHTML,
      styleSheets: document.styleSheets.length,
      storage: localStorage.length,
      scrollY,
    }
  })

test('commands queued before the script has loaded arrive in order after "ready", and the page stays as it was', async () => {
  const { newBrowser, enter } = await startShopJourney()
  const page = await newBrowser()
  await page.addInitScript(() => {
    const log: unknown[] = []
    // Init scripts run in every frame. Only the widget's frame gets a global `log`, as one in the
    // page would be an extra global there.
    if (window !== top) Object.assign(window, { log })
    // Page visits are reported by a timer, so their position among the commands is not fixed.
    addEventListener('message', ({ data }) => data.fn !== 'pageVisited' && log.push([data.fn, data.args]))
  })
  const release = await holdScript(page)
  const visitor = await enter(page)
  await visitor.command('setGuestName', 'Vera')
  await visitor.command('setCustomField', 'basket', 'empty', false)
  await visitor.command('maximizeWidget')
  // Taken when the snippet has run but the script has not, so any global, style sheet or stored
  // item the script adds would show as a difference.
  const before = await hostPage(page)

  release()
  await visitor.sees('I Agree')
  // `setExpanded` leads because the screen size is sent on "ready" before the queue is emptied.
  // The basket with "Sencha, 100 g" was queued ahead of this test's own commands.
  expect(await page.frames()[1].evaluate('log')).toEqual([
    ['setExpanded', false],
    ['setCustomField', ['basket', 'Sencha, 100 g', true]],
    ['setGuestName', 'Vera'],
    ['setCustomField', ['basket', 'empty', false]],
    ['maximizeWidget', undefined],
  ])
  await expect.poll(() => page.evaluate(() => window.heard)).toEqual([['onWidgetShown'], ['onChatMaximized']])
  expect(await page.locator('.parlonet-widget').boundingBox()).toMatchObject({ width: 397, height: 627 })
  expect(await hostPage(page)).toEqual(before)
  // `Parlonet` is now a function that runs what is pushed to it, and `livechat` is the one
  // property it shows.
  expect(await page.evaluate(() => Object.keys(window.Parlonet))).toEqual(['livechat'])
})

test('on a phone the open widget fills the screen and locks the page, which comes back as it was', async () => {
  const { newBrowser, enter } = await startShopJourney()
  const { page, chatButton, press, widget, command } = await enter(await newBrowser(phone))
  await chatButton.waitFor()
  // Locking the page with a fixed body loses the scroll position, so the test starts from one that
  // has to be restored.
  await page.evaluate(() => scrollTo(0, 300))
  const before = await hostPage(page)

  await chatButton.click()
  await expect.poll(() => page.locator('.parlonet-widget').boundingBox()).toEqual({ x: 0, y: 0, ...phone.viewport })
  expect(await page.evaluate(() => document.body.style.position)).toBe('fixed')
  expect(await widget.getByRole('button', { name: 'Expand chat' }).count()).toBe(0)
  await press('Minimize chat')
  await expect.poll(() => hostPage(page)).toEqual(before)

  await chatButton.click()
  // Waits for the lock to be back. Without this the next comparison could pass before the widget
  // had opened at all.
  await expect.poll(() => hostPage(page)).not.toEqual(before)
  // Hiding an open widget has to release the page too, not just minimising it.
  await command('hideWidget')
  await expect.poll(() => hostPage(page)).toEqual(before)
})

test('a site’s ordinary styles leave the widget whole and in the corner of the window, and off its paper', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  await page.addInitScript(() => {
    // Leaves the widget's own document alone: the styles belong to the site.
    if (window !== top) return
    const styles = new CSSStyleSheet()
    // The transform on the body makes it the containing block for fixed elements inside it, so a
    // widget placed there would lose the window's corner. The other rules narrow, pad or hide any
    // plain div or iframe.
    styles.replaceSync(`
      html { scroll-behavior: smooth }
      body { transform: translateZ(0) }
      body > div { width: 90%; max-width: 300px; margin: 0 auto; padding: 20px; overflow: hidden }
      div { max-width: 100% !important }
      iframe { width: auto; max-width: 100%; height: auto !important; max-height: 60vh; visibility: hidden }`)
    document.adoptedStyleSheets = [styles]
  })
  const { composer, command, say, sees } = await enter(page)
  await page.setViewportSize({ width: 1000, height: 700 })
  await command('maximizeWidget')
  await composer.waitFor()
  const frame = page.locator('#parlonet-iframe')
  // The bottom right corner: 1000 - 397 = 603 and 700 - 627 = 73.
  expect(await frame.boundingBox()).toEqual({ x: 603, y: 73, width: 397, height: 627 })
  expect(await page.evaluate(() => scrollY)).toBe(0)

  // As at a zoom of 400 %.
  await page.setViewportSize({ width: 320, height: 256 })
  await expect.poll(() => frame.boundingBox()).toEqual({ x: 0, y: 0, width: 320, height: 256 })
  // The lower edge of the message field, measured from the top of the window and not of the frame.
  // Below the window's height means it is in view.
  const end = async () => {
    const { y, height } = (await composer.boundingBox())!
    return y + height
  }
  await say('A\nlong\nlist\nof\nthings\nto\nbuy')
  await sees('buy')
  await page.reload()
  await sees('buy')
  expect(await end()).toBeLessThan(256)
  await page.setViewportSize({ width: 320, height: 240 })
  await expect.poll(end).toBeLessThan(240)
  // As above a phone's keyboard.
  await page.setViewportSize({ width: 320, height: 180 })
  // At 180 pixels the field no longer fits and lies below the edge, so the visitor must be able to
  // scroll to it.
  await expect.poll(end).toBeGreaterThan(180)
  // The wheel acts on what is under the mouse, which therefore has to be over the frame first.
  await page.mouse.move(160, 120)
  await page.mouse.wheel(0, 200)
  await expect.poll(end).toBeLessThan(180)

  // This listener is added after the widget's own and so runs when the widget is already hidden.
  // An element that is not rendered has no client rects, which gives the 0 in the title.
  await page.evaluate(() =>
    addEventListener('beforeprint', () => {
      document.title = `Prints ${document.querySelector('#parlonet-iframe')!.getClientRects().length} chats`
    }),
  )
  await page.pdf()
  expect(await page.title()).toBe('Prints 0 chats')
  expect(await frame.isVisible()).toBe(true)
})

test('a snippet that runs again finds the widget that is there, and replaces a mere copy of it', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const { page, chatButton, composer, command, heard } = await enter(await newBrowser())
  const runSnippet = () =>
    page.evaluate(() => {
      const snippet = [...document.scripts].find(({ text }) => text.includes('.min.js'))!
      // A script element that has run does not run again, so its text goes into a new one.
      const again = document.createElement('script')
      again.text = snippet.text
      document.body.append(again)
    })
  await chatButton.waitFor()
  await runSnippet()
  await command('maximizeWidget')
  // One event and one element: the second run has handed out the existing widget's functions and
  // not built another.
  await expect.poll(() => heard('onChatMaximized')).toHaveLength(1)
  expect(await page.locator('.parlonet-widget').count()).toBe(1)
  await command('minimizeWidget')
  await composer.waitFor({ state: 'hidden' })

  // Parsing the body's markup again creates equal elements without the `livechat` property that
  // the script had put on the real one. The frame in the copy has no script listening to it, so
  // the widget must be built anew.
  await page.evaluate(() => document.body.setHTMLUnsafe(document.body.innerHTML))
  await runSnippet()
  await command('maximizeWidget')
  await composer.waitFor()
  expect(await page.locator('.parlonet-widget').boundingBox()).toMatchObject({ width: 397 })
})

test('a language whose texts could not be loaded comes when the page asks for it again', async () => {
  const { newBrowser, enter } = await startShopJourney()
  // Requests made by a service worker would pass by the routes set on the page.
  const page = await newBrowser({ serviceWorkers: 'block' })
  const { widget, chatButton, command } = await enter(page)
  await chatButton.waitFor()
  // Fails the first request only. The second `setLanguage` must ask again and not settle for the
  // remembered failure.
  await page.route(/i18n\.de-/, (route) => route.abort(), { times: 1 })
  const failed = page.waitForEvent('requestfailed')
  await command('setLanguage', 'de')
  await failed
  await command('setLanguage', 'de')
  await widget.locator('html[lang=de]').waitFor({ state: 'attached' })
})

test('only the other side is listened to, and a hidden widget lets clicks through', async () => {
  const { newBrowser, enter } = await startShopJourney()
  const { page, chatButton, command, heard } = await enter(await newBrowser())
  await chatButton.waitFor()
  // Sent by the page to itself, so its source is not the widget's frame and the widget must stay.
  await page.evaluate(() => postMessage({ src: 'parlonet', fn: 'removeWidget' }, '*'))
  // The frame first speaks to itself, where only its parent should be heard. What it then sends to
  // the page is no valid request: `__defineGetter__` is a method that objects inherit, so a plain
  // lookup by name would find something to call.
  await page.frames()[1].evaluate(() => {
    postMessage({ src: 'parlonet', fn: 'maximizeWidget' }, '*')
    for (const data of [
      null,
      'openWidget',
      { src: 'other', fn: 'openWidget' },
      { src: 'parlonet', fn: '__defineGetter__' },
    ]) {
      parent.postMessage(data, '*')
    }
  })
  // An advertisement in the same page.
  await page.evaluate(() => {
    const frame = document.createElement('iframe')
    frame.srcdoc = `<script>parent[0].postMessage({ src: 'parlonet', fn: 'maximizeWidget' }, '*')</script>`
    // Resolves on load, by which time the script in the frame has sent its message.
    return new Promise((loaded) => {
      frame.onload = loaded
      document.body.append(frame)
    })
  })
  await command('hideWidget')
  // The answer to a command sent last. Had an earlier message been obeyed, the widget would be
  // open or gone by now.
  await expect.poll(() => heard('onWidgetHidden')).toHaveLength(1)
  expect(await page.locator('.parlonet-widget').getAttribute('data-state')).toBe('closed')
  // The point lies 40 pixels in from the corner, where the widget's button would otherwise catch
  // the click.
  expect(
    await page.evaluate(
      () => !document.elementFromPoint(innerWidth - 40, innerHeight - 40)?.closest('.parlonet-widget'),
    ),
  ).toBe(true)
  await expect(command('onChatStarted', 'not a function')).rejects.toThrow('must be a function')
})

test('changing the guest leaves a running chat as it is, and visited pages reach the agent', async () => {
  const { startChat, server, visitors } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await visitor.press('Disable notifications')
  await visitor.command('minimizeWidget')
  await visitor.composer.waitFor({ state: 'hidden' })
  await agent.say('Your name?')
  await visitor.widget.locator('.screen__badge').waitFor()

  // The new title shows that the widget has taken its settings afresh. The 1 beside it is the
  // unread answer, which must come through that.
  server.data.setSetting('Livechat_title', 'Reloaded')
  await visitor.command('setGuestName', 'Vera')
  await visitor.press('Reloaded 1')
  // Exactly one visitor: the name was changed on the existing one and no second was made.
  expect(visitors.find()).toMatchObject([{ name: 'Vera' }])
  await visitor.sees('One new message since')
  await visitor.widget.getByRole('button', { name: 'Enable notifications' }).waitFor()
  expect(await visitor.texts()).toEqual(['Hello', 'Your name?'])

  // `pushState` raises no event, so the script finds the new address by comparing it at intervals.
  await visitor.page.evaluate(() => history.pushState(null, '', '?tea=green'))
  await expect
    .poll(() => server.data.messages.find({ rid: agent.rid, 'navigation.page.location.href': /green/ }))
    .toHaveLength(1)
})

test('a page on the widget’s own site may clear its session storage, and forgets the visitor with the local one', async () => {
  const { newBrowser, url } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // The page and the frame have the same origin here and so share their storage. Clearing either
  // kind tells the frame through a storage event without a key, and the widget has to distinguish
  // them.
  await page.goto(`${url}/stand-in/shop`)
  const [, widget] = page.frames()
  const [chatButton, composer] = [widget.locator('.screen__chat-button'), widget.locator('textarea')]
  await chatButton.click()
  let reloads = 0
  page.on('framenavigated', () => reloads++)
  await page.evaluate(() => {
    sessionStorage.setItem('basket', 'Sencha')
    sessionStorage.clear()
  })
  await composer.fill('My card number is')
  expect(reloads).toBe(0)
  await page.evaluate(() => localStorage.clear())
  // One reload, caused by the local storage alone. The draft must be gone with the visitor it
  // belonged to.
  await expect.poll(() => reloads).toBe(1)
  await chatButton.click()
  expect(await composer.inputValue()).toBe('')
})

test('a widget that has outlived its files begins anew if there is a newer build, and stays open', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser({ ...phone, serviceWorkers: 'block' })
  const [widgetPage, screen] = [/\/livechat\/?$/, /\/assets\/screens-/]
  // Alters the script's address in the page that is served, so that the running widget differs
  // from the server's real page and counts as the older build.
  await page.route(widgetPage, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('.js"', '.js?old"') })
  })
  await page.route(screen, (route) => route.fulfill({ status: 404 }))
  const visitor = await enter(page)
  await visitor.chatButton.waitFor()
  // The route added last is asked first. This answer names no script, so it is no newer build: the
  // widget must report the failure and not reload.
  await page.route(widgetPage, (route) => route.fulfill({ contentType: 'text/html', body: 'Back soon' }))
  await visitor.chatButton.click()
  await visitor.sees('Livechat is not connected.')
  await visitor.press('Minimize chat')

  // Not before the page begins anew: the old one may still be asking for its screen.
  await page.route(widgetPage, async (route) => {
    // A mere look at the page leaves the screen missing. It comes back only when the frame really
    // navigates.
    if (route.request().isNavigationRequest()) await page.unroute(screen)
    await route.continue()
  })
  await visitor.chatButton.click()
  await visitor.composer.waitFor()
  // The reloaded widget must be open and fill the phone's screen without another click.
  expect(await visitor.widget.locator('.screen').boundingBox()).toMatchObject(phone.viewport)
  expect(await visitor.chatButton.isVisible()).toBe(false)
})

test('a widget that has outlived its files loses nothing that is being typed', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser({ serviceWorkers: 'block' })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.composer.fill('Is it')
  const newerPage = { contentType: 'text/html', body: '<script type="module" src="newer.js"></script>' }
  // Served once, to the widget's check for a newer build. The reload that follows gets the real
  // page.
  await page.route(/\/livechat\/$/, (route) => route.fulfill(newerPage), { times: 1 })
  await page.route(/i18n\.de-/, (route) => route.fulfill({ status: 404 }), { times: 1 })
  // Both waits start before the command that sets them off, or a quick answer could be missed.
  const [missing, reloaded] = [page.waitForResponse(/i18n\.de-/), page.waitForEvent('framenavigated')]
  await visitor.command('setLanguage', 'de')
  await missing
  // Typing goes on while a reload is due. It has to wait until the message is sent, which the text
  // in one piece confirms.
  await visitor.composer.pressSequentially(' in stock?', { delay: 50 })
  await visitor.composer.press('Enter')
  await reloaded
  await expect.poll(visitor.texts).toEqual(['Is it in stock?'])
})

test('the widget keeps to its sizes', async () => {
  const { newBrowser, enter } = await startShopJourney()
  // The worker would hide what is fetched, so it is counted apart.
  const page = await newBrowser({ locale: 'fr', serviceWorkers: 'block' })
  // With workers blocked its file is not requested, yet visitors load it, so it is counted by
  // hand.
  const loaded = new Set(['sw.js'])
  page.on('request', (request) => {
    // For `/livechat/` the captured part is empty and stands for `index.html`. Addresses outside
    // that folder give undefined and are not counted.
    const [, file] = /^\/livechat\/(.*)/.exec(new URL(request.url()).pathname) ?? []
    if (file !== undefined) loaded.add(file || 'index.html')
  })
  // Compresses the built files from `dist`, so a build must exist before this test runs. A
  // kilobyte is 1000 bytes here.
  const kilobytes = (files: Iterable<string>) =>
    [...files].reduce((sum, file) => sum + gzipSync(readFileSync(`dist/livechat/${file}`)).length / 1000, 0)

  const { widget, chatButton, say, sees } = await enter(page)
  await widget.locator('html[lang=fr]').waitFor()
  // Measured before the first click, as `loaded` keeps growing. The last limit therefore includes
  // these files.
  const closed = kilobytes(loaded)
  await chatButton.click()
  await widget.locator('.gdpr button').click()
  await widget.locator('[name=name]').fill('Vera')
  await widget.locator('[name=email]').fill('vera@home.example')
  await page.keyboard.press('Enter')
  await say('Bonjour')
  await sees('Bonjour')

  expect(kilobytes(['parlonet-livechat.min.js'])).toBeLessThanOrEqual(3)
  expect(closed).toBeLessThanOrEqual(31)
  expect(kilobytes(loaded)).toBeLessThanOrEqual(62)
})

test('the widget works where the browser denies it storage', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // Reading the property throws, as it does in a browser that denies storage, so even a check for
  // its existence must be guarded.
  await page.addInitScript(() =>
    Object.defineProperty(window, 'localStorage', {
      get() {
        throw new DOMException('Denied', 'SecurityError')
      },
    }),
  )
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  // The page alone knows of the chat.
  await visitor.composer.fill('Still')
  await visitor.comeBack()
  // Adds to what is in the field. The message "Still me" is complete only if the draft was kept.
  await visitor.composer.pressSequentially(' me')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Still me'])
})

test('what the widget has loaded once comes from its cache when the server is away', async () => {
  const { newBrowser, url, server } = await startShopJourney()
  const page = await newBrowser()
  await page.goto(`${url}/livechat?mode=popout`)
  await page.evaluate(() => navigator.serviceWorker.ready)
  // The first load may precede the worker's control of the page. This one goes through it.
  await page.reload()
  await page.getByText('I Agree').waitFor()
  // An error for each route and a browser that is offline leave the cache as the only source.
  server.faults.set({ route: '*', error: 503 })
  await page.context().setOffline(true)
  await page.reload()
  await page.getByText('I Agree').waitFor()
})

test('a widget that opens by itself leaves the focus in the field where the visitor types', async () => {
  const { newBrowser, enter, triggers } = await startShopJourney(straightToChat)
  triggers.insert({
    name: 'Checkout',
    description: '',
    enabled: true,
    runOnce: true,
    conditions: [{ name: 'page-url', value: '#checkout' }],
    actions: [{ name: 'send-message', params: { sender: 'custom', msg: 'Need a hand?', name: 'robot' } }],
  })
  const page = await newBrowser()
  await page.addInitScript(() => {
    if (window !== top) return
    // The body does not exist yet when an init script runs, so the field is added once the
    // document is parsed.
    addEventListener('DOMContentLoaded', () => document.body.appendChild(document.createElement('input')).focus())
  })
  const visitor = await enter(page)
  // Types wherever the focus is and reads the page's field. Digits that went into the chat would
  // be missing from it.
  const typeOn = async () => {
    await visitor.composer.waitFor()
    await page.locator('[data-state=opened]').waitFor()
    await page.keyboard.type('4242')
    return page.locator('input').inputValue()
  }
  // The changed address meets the trigger's condition, and its message opens the widget without a
  // click.
  await page.evaluate(() => (location.hash = 'checkout'))
  expect(await typeOn()).toBe('4242')
  await page.reload()
  // The field is new and empty after the reload, while the widget opens again by itself. The same
  // digits must land in the field once more.
  expect(await typeOn()).toBe('4242')

  await visitor.command('minimizeWidget')
  await page.locator('[data-state=closed]').waitFor()
  // Here the page asks for the widget, so the focus does move to the message field.
  await visitor.command('maximizeWidget')
  await visitor.widget.locator('textarea:focus').waitFor()
})

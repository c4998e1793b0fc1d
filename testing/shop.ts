import type { BrowserContextOptions, Page, Route } from 'playwright'
import { expect } from 'vitest'
import { tables } from '../server/areas/customerService/tables'
import { shopUrl } from '../server/areas/customerService/widget'
import { connect } from '../server/plainClient'
import { startJourney } from './journey'

declare global {
  interface Window {
    Parlonet: ((work: (this: Record<string, (...args: unknown[]) => void>) => void) => void) & { _: unknown[] }
    /** The widget's events that the shop page has received: the name of the registration, and the data. */
    heard: [string, unknown?][]
  }
}

export const phone = { viewport: { width: 390, height: 720 }, screen: { width: 390, height: 720 }, isMobile: true }

/** Leaves out the consent and the registration form. */
export const straightToChat = {
  Livechat_force_accept_data_processing_consent: false,
  Livechat_registration_form: false,
}

export const picture = {
  name: 'cup.png',
  mimeType: 'image/png',
  // 40 by 40 pixels
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAACgAAAAoAQAAAACkhYXAAAAADElEQVR42mNgGFkAAADwAAE4aVpRAAAAAElFTkSuQmCC',
    'base64',
  ),
}

/** `given` resolves when the server has given its next such answer, which reaches the page only after `arrive`. */
export const delayAnswer = async (page: Page, url: string) => {
  let answered = () => {}
  let arrive = () => {}
  const given = new Promise<void>((resolve) => (answered = resolve))
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const answer = async (route: Route) => {
    const response = await route.fetch()
    answered()
    await late
    await route.fulfill({ response })
  }
  await page.route(url, answer, { times: 1 })
  return { given, arrive }
}

export const delaySubscriptions = (page: Page, wait: () => Promise<void>) =>
  page.routeWebSocket(/websocket/, (client) => {
    const server = client.connectToServer()
    client.onMessage(async (text) => {
      if (String(text).includes('"sub"')) await wait()
      server.send(text)
    })
  })

const listenToAll = (page: Page) =>
  page.evaluate(() => {
    window.heard = []
    window.Parlonet(function () {
      for (const name of Object.keys(this).filter((member) => member.startsWith('on'))) {
        this[name]((...data: unknown[]) => window.heard.push([name, ...data] as never))
      }
    })
  })

/** The widget in a shop page, and what a visitor and the page's own script do with it. */
const inShop = (page: Page) => {
  const command = (name: string, ...args: unknown[]) =>
    page.evaluate(
      ({ name, args }) =>
        window.Parlonet(function () {
          this[name](...args)
        }),
      { name, args },
    )
  const widget = page.frameLocator('#parlonet-iframe')
  const composer = widget.locator('.composer textarea')
  const chatButton = widget.locator('.screen__chat-button')
  return {
    page,
    widget,
    composer,
    chatButton,
    press: (name: string) => widget.getByRole('button', { name, exact: true }).click(),
    sees: (text: string | RegExp) => widget.getByText(text).first().waitFor(),
    texts: () => widget.locator('.message__content').allInnerTexts(),
    async say(text: string) {
      await composer.fill(text)
      await composer.press('Enter')
    },
    async choose(option: string) {
      await widget.getByRole('button', { name: 'Options' }).click()
      await widget.getByRole('menuitem', { name: option }).click()
    },
    command,
    /** The browser keeps the page when the visitor goes on, and brings it back, which shows before the page is told. */
    comeBack: () =>
      page.frames()[1].evaluate(() => {
        dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
        document.dispatchEvent(new Event('visibilitychange'))
        dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
      }),
    /** Resolves once the widget has it from the server. */
    async setEmail(email: string) {
      const known = page.waitForResponse(
        async (answer) => answer.url().includes('livechat/config') && (await answer.text()).includes(email),
      )
      await command('setGuestEmail', email)
      await (await known).finished()
    },
    /** The data of each occurrence of the event. */
    heard: (name: string) =>
      page.evaluate((name) => window.heard.filter(([heard]) => heard === name).map(([, data]) => data), name),
  }
}

/** A journey on the sample shop, which to the browser is another site than the widget's server. */
export const startShopJourney = async (settings: Record<string, unknown> = {}) => {
  const journey = await startJourney()
  const { server } = journey
  for (const [id, value] of Object.entries(settings)) server.data.setSetting(id, value)

  /** A browser of its own, on an empty page. */
  const newBrowser = (options?: BrowserContextOptions) => journey.open(undefined, '/avatar/nobody', options)

  const enter = async (page: Page) => {
    await page.goto(shopUrl(server), { waitUntil: 'domcontentloaded' })
    await listenToAll(page)
    return inShop(page)
  }

  /** A new visitor, who has opened the widget. */
  const visit = async (options?: BrowserContextOptions) => {
    const visitor = await enter(await newBrowser(options))
    await visitor.chatButton.click()
    return visitor
  }

  /** An agent, simulated through the protocol, takes the first chat in the queue. */
  const takeChat = async (username = 'sam') => {
    const queued = () => tables(server).inquiries.findOne({ status: 'queued' })
    await expect.poll(queued).toBeDefined()
    const { _id, rid } = queued()!
    const agent = await connect(journey.url)
    await agent.signIn(username)
    await agent.call('livechat:takeInquiry', _id)
    return { ...agent, rid, say: (msg: string) => agent.call('sendMessage', { _id: crypto.randomUUID(), rid, msg }) }
  }

  /** A visitor whose first message, "Hello", has reached an agent. */
  const startChat = async (options?: BrowserContextOptions) => {
    const visitor = await visit(options)
    await visitor.say('Hello')
    await expect.poll(visitor.texts).toEqual(['Hello'])
    const agent = await takeChat()
    await expect.poll(() => visitor.heard('onAssignAgent')).toHaveLength(1)
    return { visitor, agent }
  }

  return { ...journey, ...tables(server), newBrowser, enter, visit, takeChat, startChat }
}

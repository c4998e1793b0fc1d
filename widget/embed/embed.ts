/** The script that a web site loads: it places the widget's frame and gives the page `Parlonet.livechat`. */
import type { HostCommand } from '../host/commands'
import { dispatch, envelope, type Handlers, hostEvents, type WidgetRequest } from '../host/protocol'
import { createFrame, smallScreen } from './frame'

type Listener = (data?: unknown) => void
type PageFunction = (this: typeof livechat) => void

const page = window as { Parlonet?: { _?: PageFunction[]; url?: string; livechat?: object }; initParlonet?: string[] }

const pollPeriod = 800

/** A fault in the page's own code is reported as such, and stops nothing of ours. */
const guarded = (work: () => void) => {
  try {
    work()
  } catch (error) {
    reportError(error)
  }
}

const listeners = new Map<string, Set<Listener>>()

const raise = (event: string, data?: unknown) => {
  for (const listener of [...(listeners.get(event) ?? [])]) guarded(() => (data ? listener(data) : listener()))
}

const pending: object[] = []
/** Holds messages back until the widget is ready. */
let post = (message: object): unknown => pending.push(message)

let focusClosedFrame = () => {}

const callWidget = (fn: HostCommand, args?: unknown) => void post(envelope(fn, args))

const withArgument = (fn: HostCommand) => (argument?: unknown) => callWidget(fn, argument)
const withoutArgument = (fn: HostCommand) => () => callWidget(fn)

const listenerRegistration = (event: string) => (listener: Listener) => {
  if (typeof listener !== 'function') throw new TypeError('The listener must be a function')
  listeners.set(event, (listeners.get(event) ?? new Set<Listener>()).add(listener))
}

const livechat = {
  pageVisited: (change: string) =>
    callWidget('pageVisited', { change, location: JSON.parse(JSON.stringify(location)), title: document.title }),
  setCustomField: (key: string, value: unknown, overwrite = true) =>
    callWidget('setCustomField', [key, value, overwrite]),
  setTheme: withArgument('setTheme'),
  setDepartment: withArgument('setDepartment'),
  clearDepartment: withoutArgument('clearDepartment'),
  setGuestToken: withArgument('setGuestToken'),
  setGuestName: withArgument('setGuestName'),
  setGuestEmail: withArgument('setGuestEmail'),
  registerGuest: withArgument('registerGuest'),
  setLanguage: withArgument('setLanguage'),
  showWidget: withoutArgument('showWidget'),
  hideWidget: withoutArgument('hideWidget'),
  maximizeWidget() {
    // First, so that the widget has the focus as it opens and can pass it to its message field.
    focusClosedFrame()
    callWidget('maximizeWidget')
  },
  minimizeWidget: withoutArgument('minimizeWidget'),
  ...Object.fromEntries(Object.entries(hostEvents).map(([name, event]) => [name, listenerRegistration(event)])),
}

/** Single-page sites change their address and title without any event that tells of it. */
const reportPageVisits = () => {
  let href: string
  let title: string
  setInterval(() => {
    if (href !== location.href) livechat.pageVisited('url')
    if (title !== document.title) livechat.pageVisited('title')
    href = location.href
    title = document.title
  }, pollPeriod)
}

const startWidget = (address: string) => {
  const { element, iframe, layout } = createFrame(address)
  const { origin } = new URL(iframe.src)
  let popup: Window | null = null

  // Focusing the frame again would take the focus from the control inside it.
  const focusFrame = () => document.activeElement !== iframe && iframe.focus({ preventScroll: true })
  focusClosedFrame = () => element.dataset.state === 'closed' && focusFrame()

  const setOpened = (opened: boolean) => {
    const state = opened ? 'opened' : 'closed'
    if (element.dataset.state === state) return
    element.dataset.state = state
    layout()
    // What a visitor is typing into the page must not end up in the chat. On a small screen the page is covered.
    if (opened && (smallScreen.matches || document.activeElement === document.body)) focusFrame()
    raise(opened ? 'chat-maximized' : 'chat-minimized')
  }
  const openFrame = () => setOpened(true)
  const closeFrame = () => setOpened(false)

  const widgetRequests: Record<WidgetRequest, Handlers[string]> = {
    ready() {
      post = (message) => iframe.contentWindow?.postMessage(message, origin)
      // Also a widget that has begun anew must know.
      fitScreen()
      for (const message of pending.splice(0)) guarded(() => post(message))
    },
    minimizeWindow: closeFrame,
    closeWidget: closeFrame,
    openWidget: openFrame,
    restoreWindow() {
      popup?.close()
      popup = null
      openFrame()
    },
    openPopout() {
      closeFrame()
      const popoutAddress = `${address}${address.includes('?') ? '&' : '?'}mode=popout`
      popup = open(popoutAddress, 'livechat-popout', 'width=365, height=525, toolbars=no')
      popup?.focus()
    },
    removeWidget() {
      element.remove()
      layout()
    },
    callback: raise,
    showWidget() {
      iframe.style.display = 'initial'
      layout()
      raise('show-widget')
    },
    hideWidget() {
      iframe.style.display = 'none'
      layout()
      raise('hide-widget')
    },
  }

  const fitScreen = () => {
    layout()
    callWidget('setExpanded', smallScreen.matches)
  }
  smallScreen.addEventListener('change', fitScreen)

  const show = (display: string) => {
    element.style.display = display
    layout()
  }
  // On paper it would cover the page's text.
  addEventListener('beforeprint', () => show('none'))
  addEventListener('afterprint', () => show(''))

  addEventListener('message', ({ source, data }) => {
    if (source && source === iframe.contentWindow) dispatch(widgetRequests, data)
  })
  reportPageVisits()

  // In a body with one of these, it would stand at the end of the page and not in the corner of the window.
  const { transform, filter } = getComputedStyle(document.body)
  const hasOwnCorners = transform !== 'none' || filter !== 'none'
  ;(hasOwnCorners ? document.documentElement : document.body).append(element)
  layout()
  Object.assign(element, { livechat })
}

const start = () => {
  // A page that loads the script twice still gets one widget.
  if (page.Parlonet?.livechat) return
  const { _: queue = [], url } = page.Parlonet ?? {}
  if (page.initParlonet) console.warn('initParlonet is now deprecated. Please update the livechat code.')
  const address = url || page.initParlonet?.[0]
  // So does one that runs the whole snippet again, which takes `Parlonet` away.
  const earlier = document.querySelector<HTMLElement & { livechat?: typeof livechat }>('.parlonet-widget')
  if (!earlier?.livechat) {
    // A site that puts a page back from its markup has only copied the widget.
    earlier?.remove()
    if (address) startWidget(address)
  }
  const api = earlier?.livechat ?? livechat

  const run = (work: PageFunction) => void work.call(api)
  const queued = queue.splice(0)
  // For pages that have kept hold of the snippet's list.
  Object.assign(queue, { push: run })
  page.Parlonet = Object.assign(run, { livechat: api })
  for (const work of queued) guarded(() => run(work))
}

if (document.body) start()
else addEventListener('DOMContentLoaded', start)

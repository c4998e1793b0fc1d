/*
 * Marks the page as a widget, reports the unread count to the parent frame as it changes, and
 * turns the parent's open-url messages into redirects within the client.
 */
import { absoluteURL } from '../platform/host'
import { autorun, session } from '../platform/reactivity'
import { config } from './config'
import { redirect } from './navigation'

/** Connects the client with the platform page that frames it. */
export const startWidgetMode = () => {
  for (const level of ['log', 'error'] as const) console[level] = console[level].bind(console, '[VYLO WIDGET]')
  document.body.classList.add('vylo-widget')

  const platform = new URL(config.EMBEDDING_ORIGIN || config.CVP_HOME_URL).origin
  autorun(() => parent.postMessage({ eventName: 'vylo:unread-change', unread: session.get('unread') || 0 }, platform))
  addEventListener('message', ({ source, origin, data }) => {
    if (source !== parent || origin !== platform || data?.eventName !== 'vylo:open-url') return
    const path = String(data.url ?? '').replace(absoluteURL(), '')
    // `//rooms/a` becomes `/rooms/a`, since a target with two leading slashes would name a host.
    redirect(`/${path.replace(/^\/+/, '')}`)
  })
}

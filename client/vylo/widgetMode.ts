import { absoluteURL } from '../platform/host'
import { autorun, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { config } from './config'
import { redirect } from './navigation'

/** Connects the client with the platform page that frames it. */
export const startWidgetMode = () => {
  for (const level of ['log', 'error'] as const) console[level] = console[level].bind(console, '[VYLO WIDGET]')
  document.body.classList.add('vylo-widget')
  // Without the mark in its address, a reloaded frame would no longer be a widget.
  router.keepInQuery({ isVyloWidget: 1 })

  const platform = new URL(config.EMBEDDING_ORIGIN || config.CVP_HOME_URL).origin
  autorun(() => parent.postMessage({ eventName: 'vylo:unread-change', unread: session.get('unread') || 0 }, platform))
  addEventListener('message', ({ source, origin, data }) => {
    if (source !== parent || origin !== platform || data?.eventName !== 'vylo:open-url') return
    const path = String(data.url ?? '').replace(absoluteURL(), '')
    redirect(`/${path.replace(/^\/+/, '')}`)
  })
}

import { hasOpenPopout } from '../host/popout'
import { api } from '../server/api'
import { setState, state } from '../state/store'

const awayAfter = 300_000

/** Tells the agent whether the visitor of a running chat is at the widget. */
export const reportPresence = () => {
  // A new page can't know what the server has made of the last one's leaving.
  setState({ presence: undefined })
  let timer: ReturnType<typeof setTimeout>

  const report = (status: 'online' | 'away') => {
    if (!state.room || !state.user || status === state.presence || hasOpenPopout()) return
    setState({ presence: status })
    api.updateVisitorStatus(status).catch(() => {})
  }

  const setOnline = () => {
    clearTimeout(timer)
    if (state.room) timer = setTimeout(report, awayAfter, 'away')
    report('online')
  }

  for (const event of ['mousemove', 'mousedown', 'touchend', 'keydown', 'focus']) addEventListener(event, setOnline)
}

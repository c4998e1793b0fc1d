import { api } from '../server/api'
import { state } from '../state/store'

const awayAfter = 300_000

/** Tells the agent whether the visitor of a running chat is at the widget. */
export const reportPresence = () => {
  let reported: string | undefined
  let timer: ReturnType<typeof setTimeout>

  const report = (status: 'online' | 'away') => {
    if (!state.room || !state.user || status === reported) return
    reported = status
    api.updateVisitorStatus(status).catch(() => {})
  }

  const setOnline = () => {
    clearTimeout(timer)
    if (state.room) timer = setTimeout(report, awayAfter, 'away')
    report('online')
  }

  for (const event of ['mousemove', 'mousedown', 'touchend', 'keydown', 'focus']) addEventListener(event, setOnline)
}

/*
 * Posts each window request to the host page and updates the store at once, without awaiting an
 * answer.
 */
import { parentCall } from '../host/bridge'
import { setState } from '../state/store'

export const minimize = () => {
  parentCall('minimizeWindow')
  setState({ minimized: true })
}

/**
 * Clears both flags, as either one keeps the widget closed.
 */
export const restore = () => {
  parentCall('restoreWindow')
  setState({ minimized: false, undocked: false })
}

export const openWindow = () => {
  parentCall('openPopout')
  setState({ undocked: true })
}

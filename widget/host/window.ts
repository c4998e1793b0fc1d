import { onChange, setState, state } from '../state/store'
import { parentCall } from './bridge'
import { closePopout, isClosed } from './popout'

export const minimize = () => {
  parentCall('minimizeWindow')
  setState({ minimized: true })
}

/** Opens the frame and leaves a pop-out as it is. */
export const maximize = () => {
  parentCall('openWidget')
  setState({ minimized: false, undocked: false })
}

const restoreFrame = () => {
  parentCall('restoreWindow')
  // The host page may have changed since it opened the window, and knows nothing of it.
  closePopout()
}

/** Opens the frame and closes a pop-out. */
export const restore = () => {
  restoreFrame()
  setState({ minimized: false, undocked: false })
}

export const openWindow = () => {
  parentCall('openPopout')
  setState({ undocked: true })
}

/** Has the host size the frame for what the widget shows: now, and whenever another tab opens or closes it. */
export const keepFrameFitting = () => {
  const fit = () => (isClosed() ? parentCall('minimizeWindow') : restoreFrame())
  fit()
  onChange(({ minimized, undocked }, adopted) => {
    if (adopted && (minimized !== state.minimized || undocked !== state.undocked)) fit()
  })
}

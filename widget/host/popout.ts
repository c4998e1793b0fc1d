import { loadConfig } from '../server/config'
import { onChange, type StoredState, setState, state, storedState } from '../state/store'
import { dispatch, envelope } from './protocol'

/** The widget runs in a window of its own, which the host page has opened. */
export const isPopout = new URLSearchParams(location.search).get('mode') === 'popout'

/** Only the chat button shows. */
export const isClosed = () => !isPopout && (state.minimized || state.undocked)

const handoverLimit = 1000

/** Resolves when the frame has answered, or after a while if there is none. */
const askFrameForState = () =>
  new Promise<void>((resolve) => {
    addEventListener('message', ({ origin, data }) => {
      if (origin !== location.origin) return
      const handOver = (stored: StoredState) => resolve(setState(stored))
      dispatch({ handOver }, data)
    })
    const host: Window | null = opener
    if (!host?.length) return resolve()
    for (let index = 0; index < host.length; index++) host[index]?.postMessage(envelope('askForState'), location.origin)
    setTimeout(resolve, handoverLimit)
  })

const answerPopout = () => {
  addEventListener('message', ({ origin, source, data }) => {
    if (origin !== location.origin || !state.undocked) return
    const askForState = () => source?.postMessage(envelope('handOver', storedState()), { targetOrigin: origin })
    dispatch({ askForState }, data)
  })
  // Back from the window: the server knows what happened there. If it can't be reached, the next connection asks.
  onChange((previous) => previous.undocked && !state.undocked && loadConfig().catch(() => {}))
}

/**
 * Browsers keep the storage of a foreign frame apart from that of a window, so the frame hands the pop-out its state.
 * They talk directly and only to their own origin: the token reaches neither the host page nor an address.
 */
export const joinPopoutAndFrame = () => (isPopout ? askFrameForState() : answerPopout())

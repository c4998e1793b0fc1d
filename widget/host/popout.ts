import { serverUrl } from '../server/address'
import { loadConfig } from '../server/config'
import { onChange, type StoredState, setState, state, storedState } from '../state/store'
import { isNextVisitor } from '../state/visitor'
import { dispatch, envelope } from './protocol'

/** The widget runs in a window of its own, which the host page has opened. */
export const isPopout = new URLSearchParams(location.search).get('mode') === 'popout'

/** Only the chat button shows. */
export const isClosed = () => !isPopout && (state.minimized || state.undocked)

const handoverLimit = 1000

/** For the frame its pop-out, and for the pop-out its frame. */
let peer: Window | undefined
/** The visitor uses the pop-out, which then is the one to make sounds and ask questions. */
export const hasOpenPopout = () => !isPopout && !!peer && !peer.closed

const tellPeer = (changes: Partial<StoredState>) => peer?.postMessage(envelope('handOver', changes), location.origin)

/** Resolves when the frame has answered, or after a while if there is none. */
const joinFrame = () =>
  new Promise<void>((resolve) => {
    let isTold = false
    addEventListener('message', ({ origin, source, data }) => {
      if (origin !== location.origin) return
      const handOver = (stored: StoredState) => {
        // Where the two share their storage, this window has kept up by itself.
        const isNews = !peer || stored.token !== state.token || (stored.user && !state.user)
        peer = source as Window
        isTold = true
        setState(isNews ? stored : { iframe: stored.iframe })
        isTold = false
        resolve()
      }
      dispatch({ handOver }, data)
    })
    // All else that happens here, the frame learns from the server.
    onChange((previous, adopted) => {
      if (isTold || adopted) return
      const { gdpr, token } = state
      if (isNextVisitor(previous)) tellPeer(storedState())
      else if (gdpr.accepted !== previous.gdpr.accepted || token !== previous.token) tellPeer({ gdpr, token })
    })

    const host: Window | null = opener
    if (!host?.length) return resolve()
    const question = envelope('askForState', serverUrl)
    for (let index = 0; index < host.length; index++) host[index]?.postMessage(question, location.origin)
    setTimeout(resolve, handoverLimit)
  })

const answerPopout = () => {
  addEventListener('message', ({ origin, source, data }) => {
    if (origin !== location.origin || !state.undocked) return
    const askForState = (itsServer: string) => {
      if (itsServer !== serverUrl) return
      peer = source as Window
      tellPeer(storedState())
    }
    const handOver = (changes: Partial<StoredState>) => source === peer && setState(changes)
    dispatch({ askForState, handOver }, data)
  })
  onChange(({ undocked, token, user, iframe }) => {
    // Only this window hears what the host page tells of its visitor.
    if (token !== state.token || user?._id !== state.user?._id || iframe !== state.iframe) tellPeer(storedState())
    // If the server can't be reached now, the next connection asks it.
    if (undocked && !state.undocked) loadConfig().catch(() => {})
  })
}

/**
 * Browsers keep the storage of a foreign frame apart from that of a window, so the frame hands the pop-out its state.
 * They talk directly and only to their own origin: the token reaches neither the host page nor an address.
 */
export const joinPopoutAndFrame = () => (isPopout ? joinFrame() : answerPopout())

import { serverUrl } from '../server/address'
import { loadConfig } from '../server/config'
import { onChange, type StoredState, setState, state, storedState } from '../state/store'
import { dispatch, envelope } from './protocol'

/** The widget runs in a window of its own, which the host page has opened. */
export const isPopout = new URLSearchParams(location.search).get('mode') === 'popout'

/** Only the chat button shows. */
export const isClosed = () => !isPopout && (state.minimized || state.undocked)

const handoverLimit = 1000

/** For the frame its pop-out, and for the pop-out its frame. */
let peer: Window | undefined
/** The token that the two have exchanged last. Its arrival is no news to send back. */
let sharedToken: string | undefined

/** The visitor uses the pop-out, which then is the one to make sounds and ask questions. */
export const hasOpenPopout = () => !isPopout && !!peer && !peer.closed

const tellPeer = (changes: Partial<StoredState>) => {
  sharedToken = changes.token ?? sharedToken
  peer?.postMessage(envelope('handOver', changes), location.origin)
}

/** Resolves when the frame has answered, or after a while if there is none. */
const joinFrame = () =>
  new Promise<void>((resolve) => {
    addEventListener('message', ({ origin, source, data }) => {
      if (origin !== location.origin) return
      const handOver = (stored: StoredState) => {
        sharedToken = stored.token
        setState(stored)
        peer = source as Window
        resolve()
      }
      dispatch({ handOver }, data)
    })
    // All else that happens here, the frame learns from the server.
    onChange(({ gdpr, token }) => {
      if (gdpr.accepted !== state.gdpr.accepted) tellPeer({ gdpr: state.gdpr })
      if (token !== state.token && state.token !== sharedToken) tellPeer({ token: state.token })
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
    const handOver = (changes: Partial<StoredState>) => {
      if (source !== peer) return
      sharedToken = changes.token ?? sharedToken
      setState(changes)
    }
    dispatch({ askForState, handOver }, data)
  })
  onChange(({ undocked, token, user }) => {
    // The host page has named another visitor.
    const isAnotherVisitor = token === state.token ? user?._id !== state.user?._id : state.token !== sharedToken
    if (isAnotherVisitor) tellPeer(storedState())
    // If the server can't be reached now, the next connection asks it.
    if (undocked && !state.undocked) loadConfig().catch(() => {})
  })
}

/**
 * Browsers keep the storage of a foreign frame apart from that of a window, so the frame hands the pop-out its state.
 * They talk directly and only to their own origin: the token reaches neither the host page nor an address.
 */
export const joinPopoutAndFrame = () => (isPopout ? joinFrame() : answerPopout())

import { isPopout, serverUrl } from '../server/address'
import { loadConfig } from '../server/config'
import { keepInWindow, onChange, type StoredState, setState, state, storedState } from '../state/store'
import { isNextVisitor } from '../state/visitor'
import { dispatch, envelope } from './protocol'

/** Only the chat button shows. */
export const isClosed = () => !isPopout && (state.minimized || state.undocked)

const handoverLimit = 1000

/** For the frame its pop-out, and for the pop-out its frame. */
let peer: Window | undefined
const hasPeer = () => !!peer && !peer.closed
/** The visitor uses the pop-out, which then is the one to make sounds and ask questions. */
export const hasOpenPopout = () => !isPopout && hasPeer()
export const closePopout = () => hasOpenPopout() && peer!.close()

const tellPeer = (changes: Partial<StoredState>) => {
  if (!hasPeer()) return
  peer!.postMessage(envelope('handOver', changes), location.origin)
  // The visitor goes on with it there.
  if (changes.unfinished) setState({ unfinished: [] })
}

const askFrames = () => {
  const question = envelope('askForState', [serverUrl, state.token])
  const host: Window | null = opener
  for (let index = 0; index < (host?.length ?? 0); index++) host![index]?.postMessage(question, location.origin)
}

/** Resolves when the frame has answered, or after a while if there is none. */
const joinFrame = () =>
  new Promise<void>((resolve) => {
    let isTold = false
    addEventListener('message', ({ origin, source, data }) => {
      if (origin !== location.origin) return
      const handOver = (stored: StoredState) => {
        const isSame = stored.token === state.token
        // The host's window may show another site by now.
        if (peer && peer !== source && !isSame) return
        // All else, this window has learned by itself.
        const isNews = !peer || !isSame || (stored.user && !state.user)
        peer = source as Window
        isTold = true
        keepInWindow()
        setState(isNews ? stored : { iframe: stored.iframe, unfinished: stored.unfinished })
        isTold = false
        // A text that was on its way has opened it.
        if (stored.room && !state.room) loadConfig().catch(() => {})
        resolve()
      }
      dispatch({ handOver }, data)
    })
    // All else that happens here, the frame learns from the server.
    onChange((previous, adopted) => {
      if (isTold || adopted) return
      const { gdpr, token, user, room, lastReadMessageId, unfinished } = state
      if (isNextVisitor(previous)) tellPeer(storedState())
      else if (unfinished.length > previous.unfinished.length) tellPeer({ unfinished })
      // A chat begins here. The frame has what the host page tells for its agent, and must not greet its visitor.
      else if ((user && !previous.user) || (room && !previous.room)) tellPeer({ token, user, room })
      else if (gdpr !== previous.gdpr || token !== previous.token || lastReadMessageId !== previous.lastReadMessageId) {
        tellPeer({ gdpr, token, lastReadMessageId })
      }
    })
    // The host page has changed, and with it the frame.
    addEventListener('focus', () => peer?.closed && askFrames())

    askFrames()
    setTimeout(resolve, opener?.length ? handoverLimit : 0)
  })

const answerPopout = () => {
  addEventListener('message', ({ origin, source, data }) => {
    if (origin !== location.origin) return
    const askForState = (itsServer: string, itsToken: string) => {
      if (itsServer !== serverUrl || !(state.undocked || itsToken === state.token)) return
      peer = source as Window
      tellPeer(storedState())
    }
    /** Its source is unknown if the pop-out has closed since. */
    const handOver = ({ unfinished = [], ...changes }: Partial<StoredState>) =>
      setState({ ...changes, unfinished: [...unfinished, ...state.unfinished] })
    dispatch({ askForState, handOver }, data)
  })
  onChange(({ undocked, token, user, room, iframe }) => {
    // Only this window hears what the host page tells of its visitor.
    const isNews = token !== state.token || user?._id !== state.user?._id || room?._id !== state.room?._id
    if (isNews || iframe !== state.iframe) tellPeer(storedState())
    // If the server can't be reached now, the next connection asks it.
    if (undocked && !state.undocked) loadConfig().catch(() => {})
  })
}

/**
 * Browsers keep the storage of a foreign frame apart from that of a window, so the frame hands the pop-out its state.
 * They talk directly and only to their own origin: the token reaches neither the host page nor an address.
 */
export const joinPopoutAndFrame = () => (isPopout ? joinFrame() : answerPopout())

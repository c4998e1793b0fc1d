import { accounts } from '../platform/accounts'
import { type ModalOptions, modal } from '../shell/overlays/modal'

/** How long somebody whose call was declined can't ring again, in ms. */
const SILENCE = 30_000

/** By the caller's id. For ever while the user is being asked about them. */
const silentUntil = new Map<string, number>()
accounts.onLogout(() => silentUntil.clear())

/**
 * Asks about an incoming call, over whatever dialog is open. Any member of a room can ring, as often as they like: a
 * caller is asked about once at a time, and not for a while after the user has closed the question. Returns a function
 * that takes it back, for when there is nothing left to answer.
 */
export const askAboutCall = (caller: string, options: ModalOptions, join: () => void, decline?: () => void) => {
  if (performance.now() < (silentUntil.get(caller) ?? 0)) return
  silentUntil.set(caller, Number.POSITIVE_INFINITY)
  const mayRingAgain = () => silentUntil.delete(caller)
  const otherTabs = new BroadcastChannel(`pn-declined-${caller}`)
  otherTabs.onmessage = () => question.close()
  const question = modal.push(
    {
      ...options,
      interrupts: true,
      mayClose() {
        otherTabs.postMessage('declined')
        return true
      },
      onClosed() {
        otherTabs.close()
        silentUntil.set(caller, performance.now() + SILENCE)
        options.onClosed?.()
      },
    },
    () => {
      mayRingAgain()
      join()
    },
    decline,
  )
  return () => {
    if (!question.isOpen()) return
    question.close()
    mayRingAgain()
  }
}

import { hostCallback } from '../host/bridge'
import { hasOpenPopout } from '../host/popout'
import { type LiveText, t } from '../languages/translate'
import { api } from '../server/api'
import { loadConfig } from '../server/config'
import { dismissAlert, showAlert, showError, showFailure } from '../state/alerts'
import { ModalManager, modal } from '../state/dialogs'
import { route } from '../state/router'
import { setState, state } from '../state/store'
import { noRoom } from '../state/visitor'
import { clearMessages } from './history'
import { shownRoom } from './messages'
import { isLooking, markAllRead } from './unread'

/** The room whose end is being handled, or was handled last. */
let ended: string | undefined

const offerTranscript = async (rid: string) => {
  if (!state.config.settings.transcript || hasOpenPopout()) return
  const { room } = state
  // An agent may have corrected it, or learnt it only in this chat.
  const { guest } = await api.config().catch(() => ({ guest: state.user }))
  const email = guest?.visitorEmails?.[0]?.address
  // Meanwhile the visitor may have answered in another tab or begun a new chat, or another one have come.
  if (!email || shownRoom() !== rid || state.room?._id !== room?._id) return
  const question = () => state.config.messages.transcriptMessage || t('Would you like a copy if this chat emailed')
  // On a shared computer it may be somebody else's.
  const isWanted = await ModalManager.confirm(() => `${question()} (${email})`)
  if (!isWanted) return
  try {
    const { success, message } = await api.requestTranscript(rid, email)
    if (!message) return
    if (success) ModalManager.alert(() => message, 1000)
    else showError(() => message)
  } catch (failure) {
    showFailure(failure)
  }
}

const failureAlertId = 'END_FAILED'

/** The chat goes on. Shows why until the visitor has read it, or it has ended after all. */
export const showEndFailure = (text: LiveText) => showAlert({ id: failureAlertId, text, tone: 'error', timeout: 0 })

export const showEnd = () => {
  dismissAlert(failureAlertId)
  route('/chat-finished')
}

/**
 * Call it once the server has closed the room. It runs once, though the visitor's own action and the closing message
 * both lead here. An agent's last words stay on the screen.
 */
export const endChat = async (rid: string, isByVisitor?: boolean) => {
  if (ended === rid) return
  ended = rid
  if (isLooking()) markAllRead()
  // Whatever was being asked went with the chat.
  modal()?.close(false)
  await offerTranscript(rid)
  // The room is gone, even if the server can't be asked now.
  await loadConfig().catch(() => state.room?._id === rid && setState({ ...noRoom, endedRoom: rid }))
  if (isByVisitor && state.endedRoom === rid) clearMessages()
  hostCallback('chat-ended')
}

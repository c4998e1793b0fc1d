/*
 * Shows a waiting notice and adds the queue's greeting to the messages for as long as a room has
 * no agent. Both effects depend on one memo.
 */
import { createEffect, createMemo, onCleanup, untrack } from 'solid-js'
import { durationInWords } from '../languages/times'
import { t } from '../languages/translate'
import { dismissAlert, showAlert } from '../state/alerts'
import { state } from '../state/store'
import { addMessage, queueMessageId } from './messages'

const alertId = 'CONNECTING_AGENT'

const waitingText = () => {
  const { spot = 0, estimatedWaitTimeSeconds: seconds } = state.queueInfo ?? {}
  if (spot <= 0) return t('Please, wait for the next available agent..')
  if (!seconds) return t('Your spot is #%{spot}', { spot })
  const estimatedWaitTime = durationInWords(seconds)
  return t('Your spot is #%{spot} (Estimated wait time: %{estimatedWaitTime})', { spot, estimatedWaitTime })
}

/** While the calling screen is shown and no agent has taken the chat: a notice, and the queue's own greeting. */
export const tellWhileWaiting = () => {
  // As a boolean memo it wakes the effects when waiting begins or ends, not whenever the place
  // changes.
  const connecting = createMemo(
    () => !!state.room && !state.agent && !!(state.config.settings.showConnecting || state.queueInfo),
  )

  createEffect(() => {
    if (!connecting()) return
    showAlert({ id: alertId, text: waitingText, tone: 'warning', hideCloseButton: true, timeout: 0 })
    // Runs when waiting ends as well as when the owner is disposed of, so no notice is left over.
    onCleanup(() => dismissAlert(alertId))
  })

  createEffect(() => {
    const { text, user } = state.queueInfo?.message ?? {}
    if (!connecting() || !text) return
    untrack(() => {
      // The fixed id marks the greeting as given, so a later queue update with the same text adds
      // no second one.
      if (state.messages.some(({ _id }) => _id === queueMessageId)) return
      addMessage({ _id: queueMessageId, msg: text, u: user, ts: new Date().toISOString() })
    })
  })
}

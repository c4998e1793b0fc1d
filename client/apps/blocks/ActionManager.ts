import { consumeTrigger, generateTriggerId, triggerLifetime } from '../../foundation/chat/triggers'
import { t } from '../../foundation/language/texts'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { Emitter } from '../../platform/emitter'
import { latest } from '../../platform/requests'
import { guardText } from '../../shell/forms/guardText'
import { type Modal, modal } from '../../shell/overlays/modal'
import { UIKitIncomingInteractionType, UIKitInteractionType } from '../protocol'
import { checkInteraction } from './checks'
import type { Interaction, Value, View } from './model'

const { ERRORS, MODAL_OPEN, MODAL_UPDATE, MODAL_CLOSE } = UIKitInteractionType
const { BLOCK, VIEW_SUBMIT, VIEW_CLOSED } = UIKitIncomingInteractionType

/** Hands errors and updates to the open dialogs. Its events are view ids. */
export const viewEvents = new Emitter()

/** Tells an open dialog, by its view's id, that the user wants to leave it. */
export const dismissals = new Emitter()

const openModals = new Map<string, Modal>()

const openModal = (viewId: string, data: Interaction) => {
  openModals.get(viewId)?.close()
  const dialog = modal.push({
    template: 'ModalBlock',
    modifier: 'uikit',
    confirmOnEnter: false,
    data: { ...data, dismiss: () => dialog.dismiss() },
    mayClose() {
      // The dialog closes itself once its app has been told.
      guard.ask(() => dismissals.emit(viewId))
      return false
    },
    onClosed() {
      guard.end()
      openModals.delete(viewId)
    },
  })
  const guard = guardText(dialog)
  openModals.set(viewId, dialog)
}

/** Acts on an answer whose trigger was live and addressed to this app. Returns the type that was handled. */
export const handleInteraction = (answer: Interaction, appId: string) => {
  const interaction = checkInteraction(answer) ?? {}
  const viewId = interaction.view?.id || interaction.viewId
  if (!viewId) return undefined
  const { type } = interaction
  const data = { appId, ...interaction, viewId }
  if (type === MODAL_OPEN) openModal(viewId, data)
  else if (type === ERRORS || type === MODAL_UPDATE) viewEvents.emit(viewId, data)
  else return MODAL_CLOSE
  return type
}

interface Outgoing {
  type: string
  appId?: string
  payload: object
  actionId?: string
  container?: { type: string; id: string }
  mid?: string
  rid?: string
  viewId?: string
}

const timeout = () =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new Error(t('App_did_not_answer'))), triggerLifetime))

/** An app without an answer may send an empty one, which is no valid JSON. */
const emptyIsNone = (error: RequestError) => {
  if (error.xhr?.status !== 200 || error.xhr.responseText) throw error
  return undefined
}

const send = ({ appId = '', ...fields }: Outgoing) => {
  const body = { ...fields, triggerId: generateTriggerId(appId) }
  return APIClient.post(`apps/ui.interaction/${encodeURIComponent(appId)}`, body).catch(emptyIsNone)
}

/** Acts on the app's answer, unless it comes too late. Returns the type that was handled. */
const handleAnswer = async (answer: ReturnType<typeof send>) => {
  // No answer may reach whoever logs in next.
  const reply = await latest(() => Promise.race([answer, timeout()])).run()
  const addressed = consumeTrigger(reply?.triggerId)
  return reply && addressed ? handleInteraction(reply, addressed) : undefined
}

export const triggerBlockAction = ({
  blockId,
  value,
  ...fields
}: Omit<Outgoing, 'type' | 'payload' | 'viewId'> & { blockId?: string; value?: Value }) =>
  handleAnswer(send({ ...fields, type: BLOCK, payload: { blockId, value } }))

/** Closes the dialog unless the app has more to show. After a failure it stays too, with all that was typed. */
export const triggerSubmitView = async ({ appId, view }: { appId?: string; view: View }) => {
  const dialog = openModals.get(view.id)
  const answer = send({ type: VIEW_SUBMIT, appId, viewId: view.id, payload: { view } })
  const closeIfDone = (type?: string) => (!type || type === MODAL_CLOSE) && dialog?.close()
  try {
    closeIfDone(await handleAnswer(answer))
  } catch (error) {
    // The app may still be at it. Its success closes the dialog, so that nobody asks for the same again.
    answer.then(
      (late) => closeIfDone(late?.type),
      () => {},
    )
    throw error
  }
}

/** `isCleared` tells the app that the user dismissed the dialog other than by its cancel button. */
export const triggerCancel = async ({ appId, view, isCleared }: { appId?: string; view: View; isCleared?: true }) => {
  const dialog = openModals.get(view.id)
  try {
    await handleAnswer(send({ type: VIEW_CLOSED, appId, viewId: view.id, payload: { view, isCleared } }))
  } finally {
    dialog?.close()
  }
}

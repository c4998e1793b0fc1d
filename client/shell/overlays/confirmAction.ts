import { escapeHTML } from '../../platform/markup'
import { warningDialog } from './confirm'
import { type Modal, type ModalOptions, modal } from './modal'
import { toast } from './toasts'
import { isWriting } from './writing'

interface Success {
  title: string
  text?: string
  timer?: number
}

interface Outcome extends ModalOptions {
  type: 'success' | 'error'
  title: string
}

interface Action {
  question: ModalOptions
  /** Reports its own failure, as `call` does. If it fails or resolves to false, the question stays open. */
  run: () => Promise<unknown>
  success: Success
}

/**
 * Tells how something has ended, in place of the question that led to it. Whoever has gone on meanwhile, to another
 * dialog or a text, gets a toast.
 */
export const showOutcome = (outcome: Outcome, question?: Modal) => {
  const isAwaited = question ? question.isOpen() : !isWriting()
  question?.close()
  if (isAwaited && !modal.isOpen()) return modal.open(outcome)
  const { type, title, text = '', html } = outcome
  const [heading, body] = html ? [title, text] : [escapeHTML(title), escapeHTML(text)]
  toast[type](body || heading, body && heading)
}

/** Briefly shows a success, as `showOutcome` does. */
export const showSuccess = ({ timer = 2000, ...success }: Success, question?: Modal) =>
  showOutcome({ type: 'success', timer, showConfirmButton: false, ...success }, question)

/** Asks for confirmation, runs the action and briefly shows a success message. */
export const confirmAction = ({ question, run, success }: Action) =>
  modal.open(warningDialog({ closeOnConfirm: false, ...question }), async function (this: Modal) {
    const outcome = await run().catch(() => false)
    if (outcome !== false) showSuccess(success, this)
  })

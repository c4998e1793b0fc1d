import { warningDialog } from './confirm'
import { type Modal, type ModalOptions, modal } from './modal'
import { toast } from './toasts'

interface Success {
  title: string
  text: string
  timer?: number
}

interface Action {
  question: ModalOptions
  /** Reports its own failure, as `call` does. If it fails or resolves to false, the question stays open. */
  run: () => Promise<unknown>
  success: Success
}

/** Briefly shows a success in place of the question that led to it, or as a toast if another dialog is open by then. */
export const showSuccess = ({ title, text, timer = 2000 }: Success, question?: Modal) => {
  question?.close()
  if (modal.isOpen()) toast.success(text, title)
  else modal.open({ type: 'success', title, text, timer, showConfirmButton: false })
}

/** Asks for confirmation, runs the action and briefly shows a success message. */
export const confirmAction = ({ question, run, success }: Action) =>
  modal.open(warningDialog({ closeOnConfirm: false, ...question }), async function (this: Modal) {
    const outcome = await run().catch(() => false)
    if (outcome !== false) showSuccess(success, this)
  })

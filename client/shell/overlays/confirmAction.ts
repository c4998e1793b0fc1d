import { warningDialog } from './confirm'
import { type ModalOptions, modal } from './modal'

interface Action {
  question: ModalOptions
  /** Reports its own failure, as `call` does. If it fails or resolves to false, the question stays open. */
  run: () => Promise<unknown>
  success: { title: string; text: string; timer?: number }
}

/** Asks for confirmation, runs the action and briefly shows a success message. */
export const confirmAction = ({ question, run, success: { timer = 2000, ...success } }: Action) =>
  modal.open(warningDialog({ closeOnConfirm: false, ...question }), async () => {
    const outcome = await run().catch(() => false)
    if (outcome !== false) modal.open({ type: 'success', showConfirmButton: false, timer, ...success })
  })

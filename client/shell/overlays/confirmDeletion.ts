import { t } from '../../foundation/language/texts'
import { confirmAction } from './confirmAction'
import type { ModalOptions } from './modal'

interface Deletion {
  warning?: string
  /** The success message. */
  done: string
  /** How long the success message shows, in ms. */
  timer?: number
  /** Reports its own failure, as `call` does. The question then stays open. */
  remove: () => Promise<unknown>
  /** Overrides for the confirmation dialog, and another title for the success dialog. */
  question?: ModalOptions
  doneTitle?: string
}

/** Asks for confirmation, deletes and shows a success message. */
export const confirmDeletion = ({ warning, done, timer, remove, question, doneTitle = t('Deleted') }: Deletion) =>
  confirmAction({
    question: { text: warning, confirmButtonText: t('Yes_delete_it'), ...question },
    run: remove,
    success: { title: doneTitle, text: done, timer },
  })

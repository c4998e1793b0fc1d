import { t } from '../../foundation/language/texts'
import { confirmAction } from './confirmAction'
import type { ModalOptions } from './modal'

interface Deletion {
  warning?: string
  /** Says that it is gone. */
  done: string
  /** How long it says so, in ms. */
  timer?: number
  /** Reports its own failure, as `call` does. The question then stays open. */
  remove: () => Promise<unknown>
  /** Other words for the first dialog, and another title for the second. */
  question?: ModalOptions
  doneTitle?: string
}

/** Asks before a deletion, carries it out and says so. */
export const confirmDeletion = ({ warning, done, timer, remove, question, doneTitle = t('Deleted') }: Deletion) =>
  confirmAction({
    question: { text: warning, confirmButtonText: t('Yes_delete_it'), ...question },
    run: remove,
    success: { title: doneTitle, text: done, timer },
  })

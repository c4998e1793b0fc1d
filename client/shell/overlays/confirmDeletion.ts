import { t } from '../../foundation/language/texts'
import { type ModalOptions, modal } from './modal'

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
export const confirmDeletion = ({
  warning,
  done,
  timer = 2000,
  remove,
  question,
  doneTitle = t('Deleted'),
}: Deletion) =>
  modal.open(
    {
      type: 'warning',
      title: t('Are_you_sure'),
      text: warning,
      showCancelButton: true,
      confirmButtonColor: '#DD6B55',
      confirmButtonText: t('Yes_delete_it'),
      closeOnConfirm: false,
      ...question,
    },
    () =>
      remove().then(
        () => modal.open({ type: 'success', title: doneTitle, text: done, showConfirmButton: false, timer }),
        () => {},
      ),
  )

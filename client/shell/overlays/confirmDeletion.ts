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
  /** What is to be different in the first dialog, and in the second. */
  question?: ModalOptions
  success?: ModalOptions
}

/** Asks before a deletion, carries it out and says so. */
export const confirmDeletion = ({ warning, done, timer = 2000, remove }: Deletion) =>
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
        () => modal.open({ type: 'success', title: t('Deleted'), text: done, showConfirmButton: false, timer }),
        () => {},
      ),
  )

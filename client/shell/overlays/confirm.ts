import { t } from '../../foundation/language/texts'
import { type ModalOptions, modal } from './modal'

type Question = Pick<
  ModalOptions,
  | 'title'
  | 'text'
  | 'html'
  | 'confirmButtonText'
  | 'confirmButtonColor'
  | 'cancelButtonText'
  | 'dontAskAgain'
  | 'interrupts'
>

/** The options of a dialog that asks before something that is hard to undo. */
export const warningDialog = (options: ModalOptions): ModalOptions => ({
  type: 'warning',
  title: t('Are_you_sure'),
  confirmButtonText: t('Yes'),
  confirmButtonColor: '#DD6B55',
  showCancelButton: true,
  ...options,
})

/** Asks before something that is hard to undo. Resolves to false however the dialog is dismissed. */
export const confirm = (question: Question) =>
  new Promise<boolean>((resolve) => {
    // A confirmed dialog closes just before it reports the answer.
    const options = warningDialog({ ...question, onClosed: () => queueMicrotask(() => resolve(false)) })
    // An open dialog stays below the question. Only `open` honours "don't ask again".
    modal[question.dontAskAgain ? 'open' : 'push'](options, () => resolve(true))
  })

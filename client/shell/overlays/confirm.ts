import { t } from '../../foundation/language/texts'
import { type ModalOptions, modal } from './modal'

type Question = Pick<
  ModalOptions,
  'title' | 'text' | 'html' | 'confirmButtonText' | 'confirmButtonColor' | 'cancelButtonText' | 'dontAskAgain'
>

/** Asks before something that is hard to undo. Resolves to false however the dialog is dismissed. */
export const confirm = (question: Question) =>
  new Promise<boolean>((resolve) => {
    const options: ModalOptions = {
      type: 'warning',
      title: t('Are_you_sure'),
      confirmButtonText: t('Yes'),
      confirmButtonColor: '#DD6B55',
      showCancelButton: true,
      ...question,
      // A confirmed dialog closes just before it reports the answer.
      onClosed: () => queueMicrotask(() => resolve(false)),
    }
    // A dialog that asks stays below the question. Only `open` skips what the user wants asked no more.
    modal[question.dontAskAgain ? 'open' : 'push'](options, () => resolve(true))
  })

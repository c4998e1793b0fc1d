import { t } from '../../foundation/language/texts'
import { holdPage } from '../../platform/upgrades'
import { warningDialog } from '../overlays/confirm'
import { type Modal, modal } from '../overlays/modal'

/** Asks before a text that was typed into the dialog goes with it, or with the page. */
export const guardText = (dialog: Modal) => {
  let question: Modal | undefined
  const release = holdPage(() => dialog.holdsText() && t('Text_will_be_lost'))
  return {
    /** Runs `close`, unless the user stays with his text. */
    ask(close: () => void) {
      if (!dialog.holdsText()) return close()
      const options = warningDialog({ text: t('Text_will_be_lost') })
      if (!question?.isOpen()) question = modal.push(options, close)
    },
    /** Call once the dialog has closed. If it was sent meanwhile, the question goes with it. */
    end() {
      question?.close()
      release()
    },
  }
}

import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { sha256 } from '../../platform/sha256'
import { type Modal, type ModalOptions, modal } from '../../shell/overlays/modal'
import { closeToasts, toast } from '../../shell/overlays/toasts'

export const hasPassword = () => Boolean(ownUser()?.services?.password?.bcrypt?.trim())

interface Question extends ModalOptions {
  /** Shown while the action runs. */
  waitText: string
}

/** Resolves to false to keep the dialog open for another try. */
type Action = (proof: string, dialog: Modal) => Promise<boolean>

/** `mistakeIn` returns what is wrong with a typed text, if anything. */
const ask = ({ waitText, ...options }: Question, mistakeIn: (typed: string) => string | false, action: Action) =>
  new Promise<boolean>((resolve) => {
    // The dialog can be dismissed while its action still runs.
    let outcome = Promise.resolve(false)
    const onClosed = () => resolve(outcome)
    modal.open(
      { type: 'input', showCancelButton: true, closeOnConfirm: false, onClosed, ...options },
      async function (typed: string) {
        const mistake = mistakeIn(typed)
        this.showInputError(mistake || '')
        if (mistake) return
        closeToasts()
        toast.warning(waitText)
        outcome = action(typed, this)
        if (await outcome) this.close()
      },
    )
  })

/** Runs the action with the digest of the password. Resolves to whether it has succeeded. */
export const askForPassword = (question: Question, action: Action) =>
  ask(
    { ...question, inputType: 'password', inputAutocomplete: 'current-password' },
    (typed) => !typed && t('You_need_to_type_in_your_password_in_order_to_do_this'),
    async (typed, dialog) => action(await sha256(typed), dialog),
  )

export const askForUsername = (question: Question, action: Action) =>
  ask(
    question,
    (typed) => typed !== ownUser()?.username && t('You_need_to_type_in_your_username_in_order_to_do_this'),
    action,
  )

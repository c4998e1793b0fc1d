import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { isComposing } from '../../platform/composing'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { drawAtEnd, type Instance, type TemplateName } from '../../platform/templates'
import './Dialog'
import { handleError } from '../errors'
import { stayWithin } from './focus'

export interface Question {
  action: string
  label: string
}

export interface ModalOptions {
  title?: string
  text?: string
  /** Whether title and text are markup. */
  html?: boolean
  /** Chooses an icon; "input" asks for a line of text instead. */
  type?: 'success' | 'error' | 'info' | 'warning' | 'input'
  /** An icon of the caller's own, in the colour of success. */
  icon?: IconName
  inputType?: string
  inputPlaceholder?: string
  /** What browsers and password managers may fill in. */
  inputAutocomplete?: string
  confirmButtonText?: string
  cancelButtonText?: string
  showConfirmButton?: boolean
  showCancelButton?: boolean
  confirmButtonColor?: string
  /** If false, the dialog stays until the caller closes it, and its buttons are disabled while a promise is pending. */
  closeOnConfirm?: boolean
  confirmOnEnter?: boolean
  /** If false, Escape and Enter are left to the dialog's content. */
  closeOnEscape?: boolean
  allowOutsideClick?: boolean
  /** Runs before the user closes the dialog. If it returns false, as after a question of its own, the dialog stays. */
  mayClose?: () => boolean
  /** It came unasked, as a call does: `modal.close` then means the dialog below it. */
  interrupts?: boolean
  /** Closes the dialog after so many ms. */
  timer?: number
  /** Offers a "don't ask again" checkbox, which confirms this question from then on. */
  dontAskAgain?: Question
  /** A template that replaces the dialog's entire contents. */
  template?: TemplateName
  /** A template above the text. */
  content?: TemplateName
  data?: object
  modifier?: string
  /** Runs on a click on an element with the class "js-action", with `data` as `this`. */
  action?: (event: MouseEvent, instance: Instance) => void
  onRendered?: () => void
  /** Runs once the dialog has closed, for any reason. */
  onClosed?: () => void
}

// biome-ignore lint/suspicious/noExplicitAny: the text that was asked for, or true
type OnConfirm = (this: Modal, value: any) => unknown
type OnCancel = (this: Modal) => unknown

const questionsToSkip = () => getUserPreference(accounts.userId(), 'dontAskAgainList') ?? []

const skipFromNowOn = ({ action, label }: Question) => {
  const dontAskAgainList = [...questionsToSkip(), { action, label }]
  realtime.call('saveUserPreferences', { dontAskAgainList }).catch(handleError)
}

/** All open dialogs. Only the last one is visible. */
const stack: Modal[] = []

export class Modal {
  readonly options
  readonly inputError = new ReactiveVar('')
  /** What the user has entered and ticked. */
  text = ''
  dontAskAgain = false
  /** The fields in which the user has typed. */
  readonly typedIn = new Set<HTMLInputElement>()

  readonly #confirmation
  readonly #onCancel?: OnCancel
  #place?: HTMLElement
  #erase = () => {}
  #timer?: ReturnType<typeof setTimeout>

  constructor(options: ModalOptions, onConfirm?: OnConfirm, onCancel?: OnCancel) {
    this.options = {
      ...options,
      inputType: options.inputType ?? 'text',
      confirmButtonText: options.confirmButtonText ?? t(options.type === 'error' ? 'Ok' : 'Send'),
      cancelButtonText: options.cancelButtonText ?? t('Cancel'),
      showConfirmButton: options.showConfirmButton ?? true,
      closeOnConfirm: (options.closeOnConfirm ?? true) || !onConfirm,
      confirmOnEnter: options.confirmOnEnter ?? true,
      closeOnEscape: options.closeOnEscape ?? true,
    }
    this.#confirmation = oneAtATime(async (value: unknown) => onConfirm?.call(this, value))
    this.#onCancel = onCancel
  }

  /** Whether the confirm handler is still running. Reactive. */
  running() {
    return this.#confirmation.running()
  }

  render() {
    if (!this.#place) {
      this.#place = document.body.appendChild(document.createElement('div'))
      this.#erase = drawAtEnd('pn_modal', { modal: this }, this.#place)
      if (this.options.timer) this.#timer = setTimeout(() => this.close(), this.options.timer)
    }
    this.#place.hidden = false
  }

  hide() {
    clearTimeout(this.#timer)
    if (this.#place) this.#place.hidden = true
  }

  destroy() {
    clearTimeout(this.#timer)
    if (!this.#place) return
    this.#erase()
    this.#place.remove()
    this.#place = undefined
    this.options.onClosed?.()
  }

  isOpen() {
    return stack.includes(this)
  }

  close() {
    if (this.isOpen()) stack.splice(stack.indexOf(this), 1)
    // The dialog below must be visible to get the focus back.
    stack.at(-1)?.render()
    this.destroy()
  }

  /** Whether something that the user has typed would go with the dialog. */
  holdsText() {
    return [...this.typedIn].some(({ isConnected, value }) => isConnected && value.trim())
  }

  /** Closes the dialog at the user's wish. */
  dismiss() {
    if (this.options.mayClose?.() ?? true) this.close()
  }

  confirm(value: unknown) {
    if (this.options.closeOnConfirm) this.close()
    this.#confirmation.run(value)
  }

  cancel() {
    // A running confirmation can't be cancelled.
    if (!this.running()) this.#onCancel?.call(this)
    this.dismiss()
  }

  showInputError(markup: string) {
    this.inputError.set(markup)
  }

  /** Confirms with what the user has entered. */
  answer() {
    const { type, dontAskAgain } = this.options
    if (dontAskAgain && this.dontAskAgain) skipFromNowOn(dontAskAgain)
    this.confirm(type === 'input' ? this.text : true)
  }

  onKeyDown(event: KeyboardEvent) {
    const { closeOnEscape, confirmOnEnter } = this.options
    if (event.key === 'Tab') stayWithin(this.#place!, event)
    else if (!closeOnEscape || isComposing(event)) return
    else if (event.key === 'Escape') {
      event.preventDefault()
      this.dismiss()
    } else if (event.key === 'Enter' && confirmOnEnter) this.#enter(event)
  }

  #enter(event: KeyboardEvent) {
    const own = (event.target as Element).closest('a, button, select, textarea')
    // The key that has opened the dialog may still be held down: it must not confirm it too.
    if (own && !(event.repeat && own.matches('a, button'))) return
    event.preventDefault()
    if (!event.repeat) this.answer()
  }
}

const onKeyDown = (event: KeyboardEvent) => {
  if (!event.defaultPrevented) stack.at(-1)?.onKeyDown(event)
}

const show = (dialog: Modal) => {
  stack.push(dialog)
  dialog.render()
  // Adding the same listener again has no effect.
  document.addEventListener('keydown', onKeyDown)
}

/** The dialogs of the client. One is visible at a time; others may wait below it. */
export const modal = {
  /** Shows a dialog in place of all that are open. */
  open(options: ModalOptions = {}, onConfirm?: OnConfirm, onCancel?: OnCancel) {
    modal.closeAll()
    const dialog = new Modal(options, onConfirm, onCancel)
    const action = options.dontAskAgain?.action
    const skipped = action && questionsToSkip().some((question) => question?.action === action)
    if (skipped) dialog.confirm(true)
    else show(dialog)
    return dialog
  },

  /** Lays a dialog over the one that is open. */
  push(options: ModalOptions = {}, onConfirm?: OnConfirm, onCancel?: OnCancel) {
    // A notice that was about to go must not come back.
    for (const dialog of stack.filter(({ options }) => options.timer)) dialog.close()
    for (const dialog of stack) dialog.hide()
    const dialog = new Modal(options, onConfirm, onCancel)
    show(dialog)
    return dialog
  },

  isOpen: () => stack.length > 0,
  closeAll() {
    for (const dialog of stack.splice(0).reverse()) dialog.destroy()
  },

  /** Closes those that a click beside them would close, except a ringing call. */
  dismissAll() {
    for (const dialog of stack.toReversed()) {
      if (dialog.options.allowOutsideClick !== false && !dialog.options.interrupts) dialog.dismiss()
    }
  },

  close: () => stack.findLast(({ options }) => !options.interrupts)?.close(),
}

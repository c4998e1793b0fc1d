import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { isComposing } from '../../platform/composing'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { drawAtEnd, type TemplateName } from '../../platform/templates'
import './Dialog'
import { handleError } from '../errors'
import { stayWithin } from './focus'
import { keepSentence } from './keptKeys'
import { popover } from './popover'
import { isField, isWriting, writesText } from './writing'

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
  /**
   * It comes unasked, as a call does: the focus and the keys stay with whatever text has them, and Enter never confirms
   * it.
   */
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

/** Nobody answers a question with letters: they are part of a text, and the space behind them must not press a button. */
const isNoAnswer = (event: KeyboardEvent) =>
  writesText(event) && (event.target as Element).matches('dialog, dialog button:not([aria-haspopup])')

/** All open dialogs, the last one on top. */
const stack: Modal[] = []

export class Modal {
  readonly options
  readonly inputError = new ReactiveVar('')
  /** Whether a field that has the focus keeps it. */
  readonly leavesFocus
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
      confirmOnEnter: !options.interrupts && (options.confirmOnEnter ?? true),
      closeOnEscape: options.closeOnEscape ?? true,
    }
    this.leavesFocus = options.interrupts || isWriting()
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

  holds(element: Element | null) {
    return this.#place?.contains(element) === true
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
    if (isNoAnswer(event)) keepSentence(event)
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
  if (event.defaultPrevented) return
  const target = event.target as Element
  // An Enter in a text is meant for that text, which may lie below the dialog.
  const isOfText = event.key === 'Enter' && isField(target)
  const dialog = isOfText ? stack.find((one) => one.holds(target)) : stack.at(-1)
  dialog?.onKeyDown(event)
}

const show = (dialog: Modal) => {
  // A notice that was about to go must not come back.
  for (const notice of stack.filter(({ options }) => options.timer)) notice.close()
  const { activeElement } = document
  const isWriting = dialog.leavesFocus && isField(activeElement)
  for (const below of stack) if (!isWriting || !below.holds(activeElement)) below.hide()
  // A menu would cover it.
  if (dialog.options.interrupts && !isWriting) popover.close()
  stack.push(dialog)
  dialog.render()
  // Adding the same listener again has no effect.
  document.addEventListener('keydown', onKeyDown)
}

/** The dialogs of the client. Others may wait below the last one, unseen unless somebody is writing there. */
export const modal = {
  /** Shows a dialog in place of all that are open, except those that came unasked and still wait for an answer. */
  open(options: ModalOptions = {}, onConfirm?: OnConfirm, onCancel?: OnCancel) {
    for (const dialog of stack.toReversed()) if (!dialog.options.interrupts) dialog.close()
    const dialog = new Modal(options, onConfirm, onCancel)
    const action = options.dontAskAgain?.action
    const skipped = action && questionsToSkip().some((question) => question?.action === action)
    if (skipped) dialog.confirm(true)
    else show(dialog)
    return dialog
  },

  /** Lays a dialog over the one that is open. */
  push(options: ModalOptions = {}, onConfirm?: OnConfirm, onCancel?: OnCancel) {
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
}

/*
 * Draws a dialog for a `Modal` object and passes what the user does back to it. The setup decides
 * where the focus goes and handles events for the whole dialog at its wrapper, finding the buttons
 * by the classes `js-close` and `js-confirm`; content included from other templates can therefore
 * use the same classes. The answer, the tick for not asking again and the fields typed in are all
 * kept on the `Modal`, not in the components.
 */
import { createUniqueId, onCleanup, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { paragraph } from '../../platform/checks'
import { loadPurifier, Markup } from '../../platform/markup'
import { autorun } from '../../platform/reactivity'
import { Include, isTemplateLoaded, type Slot, template } from '../../platform/templates'
import { holdReload } from '../../platform/upgrades'
import { Checkbox } from '../forms/Checkbox'
import { TextField } from '../forms/TextField'
import { blockClass } from '../look/blockClass'
import { Icon } from '../look/Icon'
import { borrowFocus } from './focus'
import { awaitField, takeFocus } from './keptKeys'
import type { Modal } from './modal'
import { isField } from './writing'

/**
 * A type that isn't listed falls back to an icon named after it, so 'warning' would give
 * `modal-warning`.
 */
const icons: Record<string, IconName> = {
  success: 'checkmark-circled',
  error: 'circle-cross',
  info: 'info-circled',
}

/** Callers pass this red for destructive actions. White text needs a stronger one for contrast. */
const buttonBackground = (color?: string) => (color === '#DD6B55' ? 'var(--danger-strong)' : color)

/**
 * Returns the selector of the element to focus on opening. Enter presses a focused button, so the
 * confirm button gets the focus only if `confirmOnEnter` is set. Otherwise the dialog itself takes
 * it, which its `tabIndex` of -1 makes possible.
 */
const firstFocus = ({ options, leavesFocus }: Modal) => {
  if (leavesFocus) return 'dialog'
  if (options.type === 'input') return '.js-modal-input'
  return options.showConfirmButton && options.confirmOnEnter ? '.js-confirm' : 'dialog'
}

const Dialog = template('pn_modal', {
  setup: ({ modal }: { modal: Modal }, instance) => {
    const { options } = modal
    // Where the pointer last went down, for `click` to compare with where it was released.
    let pressed: EventTarget | null
    // A name that isn't set counts as loaded, so a dialog without templates is complete from the
    // start.
    const isComplete = () => [options.template, options.content].every((name) => !name || isTemplateLoaded(name))
    // A newer client may be what its missing content waits for.
    holdReload(isComplete)
    // The chain works as a condition: `awaitField` is called only while a template is missing and
    // the dialog is meant to take the focus. What it returns is run as the cleanup, once the
    // template has arrived or the dialog is gone.
    autorun(() => isComplete() || modal.leavesFocus || onCleanup(awaitField()))

    borrowFocus(
      () => instance.element,
      async () => {
        if (options.html) await loadPurifier()
        const { element } = instance
        // The dialog may have been closed while the purifier was loading.
        if (!element?.isConnected) return
        const focused = document.activeElement
        // The focus stays where it is if it is already in the dialog, or if the dialog leaves it
        // alone and the user is in a field elsewhere.
        const isKept = element.contains(focused) || (modal.leavesFocus && isField(focused))
        if (!isKept) takeFocus(element.querySelector<HTMLElement>(firstFocus(modal)))
      },
    )

    return {
      options,
      id: createUniqueId(),

      press(event: PointerEvent) {
        pressed = event.target
      },

      /** Only typing causes an `InputEvent`; a checkbox sends a plain one. */
      input(event: Event) {
        if (event instanceof InputEvent) modal.typedIn.add(event.target as HTMLInputElement)
      },

      click(event: MouseEvent) {
        const target = event.target as Element
        const on = (selector: string) => target.closest(selector) !== null
        // The buttons are only marked as disabled while the modal is running, so their clicks
        // still arrive. This check has to come first, or a second click would answer or cancel
        // again.
        if (on('[aria-disabled="true"]')) return
        if (on('.js-close')) {
          event.preventDefault()
          modal.cancel()
        } else if (on('.js-confirm')) {
          modal.answer()
        } else if (target === event.currentTarget && target === pressed && options.allowOutsideClick !== false) {
          // Selecting text and releasing the mouse outside the dialog is not a click outside.
          modal.dismiss()
        }
      },
    }
  },
  // `options.template` decides the layout. 'ModalBlock' is drawn without the `dialog` element,
  // another name replaces the header, content and buttons inside it, and without a name these
  // standard parts are drawn. A template brings no heading with the title's id, so the title then
  // becomes the `aria-label` instead of being referred to.
  view: ({ options, id, press, input, click }, { modal }) => (
    <div
      class="pn-modal-wrapper"
      classList={{ 'pn-modal-wrapper--aside': modal.leavesFocus }}
      role={modal.leavesFocus ? 'alert' : undefined}
      onPointerDown={press}
      onInput={input}
      onClick={click}
    >
      <Show when={options.template !== 'ModalBlock'} fallback={<Include name="ModalBlock" data={options.data} />}>
        <dialog
          open
          class={blockClass('pn-modal', options.modifier)}
          data-modal="modal"
          aria-modal={!modal.leavesFocus}
          aria-busy={modal.running()}
          aria-label={options.template && options.title}
          aria-labelledby={options.template ? undefined : `${id}-title`}
          aria-describedby={options.text && `${id}-text`}
          tabIndex={-1}
        >
          <Show when={!options.template} fallback={<Include name={options.template} data={options.data} />}>
            <header class="pn-modal__header">
              <Show when={options.type !== 'input' && options.type}>{(type) => <StateIcon type={type()} />}</Show>
              <Show when={options.icon}>{(icon) => <StateIcon type="success" icon={icon()} />}</Show>
              <TextOrMarkup
                as="h2"
                id={`${id}-title`}
                class="pn-modal__title"
                html={options.html}
                text={options.title}
              />
              <button
                type="button"
                class="pn-tool contextual-bar__close js-close"
                title={t('Close')}
                aria-label={t('Close')}
              >
                <Icon name="cross" />
              </button>
            </header>
            <div class="pn-modal__content">
              <Include name={options.content} data={options.data} />
              <Show when={options.text}>
                <TextOrMarkup
                  id={`${id}-text`}
                  class="pn-modal__content-text"
                  html={options.html}
                  text={options.text}
                />
              </Show>
              <Show when={options.type === 'input'}>
                <Question modal={modal} label={`${id}-title`} />
              </Show>
              <Show when={options.dontAskAgain}>
                <Checkbox
                  id="dont-ask-me-again"
                  label={t('Dont_ask_me_again')}
                  onChange={(ticked) => (modal.dontAskAgain = ticked)}
                />
              </Show>
            </div>
            <Show when={options.showConfirmButton || options.showCancelButton}>
              <DialogButtons modal={modal} />
            </Show>
          </Show>
        </dialog>
      </Show>
    </div>
  ),
})

/** Plain text, unless the caller sets `html`. It may quote a name of any length. */
const TextOrMarkup = (props: { as?: string; id: string; class: string; html?: boolean; text?: string }) => (
  <Show
    when={props.html}
    fallback={
      <Dynamic component={props.as ?? 'p'} id={props.id} class={props.class}>
        {paragraph(props.text)}
      </Dynamic>
    }
  >
    <Markup as={props.as} id={props.id} class={props.class} html={props.text} />
  </Show>
)

/**
 * An icon given by the caller wins over the one for the type, while the type still sets the class.
 * With the type 'success' and the icon 'star', a star is drawn with the modifier `modal-success`.
 */
const StateIcon = (props: { type: string; icon?: IconName }) => (
  <Icon
    name={props.icon ?? icons[props.type] ?? `modal-${props.type}`}
    class={blockClass('pn-modal__content-icon', `modal-${props.type}`)}
  />
)

/**
 * Each change goes straight to `modal.text`, so the modal has the answer without reading the
 * field. `firstFocus` finds the field by its class `js-modal-input`, and the dialog's title serves
 * as its label.
 */
const Question = (props: { modal: Modal; label: string }) => (
  <TextField
    class="js-modal-input"
    name="name"
    type={props.modal.options.inputType}
    placeholder={props.modal.options.inputPlaceholder}
    autocomplete={props.modal.options.inputAutocomplete ?? 'off'}
    aria-labelledby={props.label}
    error={props.modal.inputError.get() && { html: props.modal.inputError.get() }}
    onChange={(text) => (props.modal.text = text)}
  />
)

/**
 * The buttons have no handlers of their own: `click` on the wrapper recognises them by `js-close`
 * and `js-confirm`. They use `aria-disabled` because a button with `disabled` can't hold the
 * focus, which would be lost while the modal is running.
 */
const DialogButtons = (props: { modal: Modal }) => (
  <footer class="pn-modal__footer">
    <Show when={props.modal.options.showCancelButton}>
      <button
        type="button"
        class="pn-button pn-button--secondary js-close"
        data-button="cancel"
        aria-disabled={props.modal.running()}
      >
        {props.modal.options.cancelButtonText}
      </button>
    </Show>
    <Show when={props.modal.options.showConfirmButton}>
      <button
        type="button"
        class="pn-button pn-button--primary js-confirm"
        data-button="create"
        aria-disabled={props.modal.running()}
        style={{ 'background-color': buttonBackground(props.modal.options.confirmButtonColor) }}
      >
        {props.modal.options.confirmButtonText}
      </button>
    </Show>
  </footer>
)

/**
 * `pn_modal` takes its type from the template above, so the data passed to it is checked against
 * `setup`. `ModalBlock` is declared as a slot.
 */
declare module '../../platform/templates' {
  interface Templates {
    pn_modal: typeof Dialog
    ModalBlock: Slot
  }
}

import { onCleanup, onMount, Show } from 'solid-js'
import { Button } from '../controls/Button'
import { t } from '../languages/translate'
import type { Dialog } from '../state/dialogs'

export const ModalDialog = (props: { dialog: Dialog }) => {
  let box: HTMLDivElement | undefined
  const focusedBefore = document.activeElement as HTMLElement | null

  // A question must be answered; only a notice gives way to Escape.
  const onKeyDown = ({ key }: KeyboardEvent) =>
    key === 'Escape' && props.dialog.kind === 'alert' && props.dialog.close(true)
  addEventListener('keydown', onKeyDown)

  // The box takes the focus and not a button, which a visitor who is still typing would press. The host page keeps its own.
  onMount(() => document.hasFocus() && box?.focus())
  onCleanup(() => {
    removeEventListener('keydown', onKeyDown)
    queueMicrotask(() => document.hasFocus() && focusedBefore?.focus())
  })

  return (
    <div class="modal__overlay">
      <div ref={box} class="modal" role="alertdialog" aria-labelledby="modal-message" tabIndex={-1}>
        <p id="modal-message" dir="auto">
          {props.dialog.text()}
        </p>
        <div class="modal__buttons">
          <Show
            when={props.dialog.kind === 'confirm'}
            fallback={
              <Button look="secondary" onClick={() => props.dialog.close(true)}>
                {t('OK')}
              </Button>
            }
          >
            <Button look="secondary" onClick={() => props.dialog.close(false)}>
              {props.dialog.action ? t('Cancel') : t('No')}
            </Button>
            <Button look="danger" onClick={() => props.dialog.close(true)}>
              {props.dialog.action?.() ?? t('Yes')}
            </Button>
          </Show>
        </div>
      </div>
    </div>
  )
}

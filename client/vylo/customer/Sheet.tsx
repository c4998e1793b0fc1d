import { type JSX, onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { whenDrawn } from '../../platform/templates'
import { stayWithin } from '../../shell/overlays/focus'
import { ToolButton } from '../../shell/widgets/ToolButton'

export const BackButton = (props: { onClick: () => void }) => (
  <ToolButton icon="back" label={t('Back')} onClick={props.onClick} />
)

interface Props {
  label: string
  /** Stands beside the back arrow. */
  header?: JSX.Element
  /** Runs once the sheet has slid away. */
  onClosed: () => void
  children: JSX.Element
}

declare global {
  interface Window {
    /** Reports the phone's back gesture. Safari has none. */
    CloseWatcher?: new () => EventTarget & { destroy(): void }
  }
}

/** A dialog that covers the application. A modal one would also cover incoming calls and toasts, and block them. */
export const Sheet = (props: Props) => {
  const application = document.querySelector('.customer')

  const close = async () => {
    dialog.classList.add('customer-sheet--closing')
    await Promise.allSettled(dialog.getAnimations().map(({ finished }) => finished))
    // First, so that the focus can return.
    application?.removeAttribute('inert')
    dialog.close()
  }

  const dialog = (
    <dialog
      class="customer-sheet"
      aria-label={props.label}
      onKeyDown={(event) => {
        if (event.key === 'Escape') close()
        else if (event.key === 'Tab') stayWithin(dialog, event)
      }}
      onClose={() => props.onClosed()}
    >
      <header class="customer-bar">
        <BackButton onClick={close} />
        {props.header}
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a text without links must scroll by keyboard too */}
      <div class="customer-sheet__body" tabIndex={0}>
        {props.children}
      </div>
    </dialog>
  ) as HTMLDialogElement

  const backGesture = window.CloseWatcher && new window.CloseWatcher()
  backGesture?.addEventListener('close', close)

  whenDrawn(() => {
    application?.after(dialog)
    dialog.show()
    application?.setAttribute('inert', '')
  })
  onCleanup(() => {
    backGesture?.destroy()
    application?.removeAttribute('inert')
    dialog.remove()
  })
  return null
}

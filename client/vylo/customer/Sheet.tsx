import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { whenDrawn } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'

export const BackButton = (props: { onClick: () => void }) => (
  <button type="button" class="pn-tool" aria-label={t('Back')} onClick={() => props.onClick()}>
    <Icon name="back" />
  </button>
)

interface Props {
  label: string
  /** Stands beside the back arrow. */
  header?: JSX.Element
  /** Runs once the sheet has slid away. */
  onClosed: () => void
  children: JSX.Element
}

/** A dialog that covers the screen. It is a native one, so that the phone's back gesture closes it too. */
export const Sheet = (props: Props) => {
  let dialog!: HTMLDialogElement
  whenDrawn(() => dialog.showModal())

  const close = async (event?: Event) => {
    event?.preventDefault()
    dialog.classList.add('customer-sheet--closing')
    await Promise.allSettled(dialog.getAnimations().map(({ finished }) => finished))
    dialog.close()
  }

  return (
    <dialog
      ref={dialog}
      class="customer-sheet"
      aria-label={props.label}
      onCancel={close}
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
  )
}

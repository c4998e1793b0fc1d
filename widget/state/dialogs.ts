import { createSignal } from 'solid-js'
import type { LiveText } from '../languages/translate'

export interface Dialog {
  kind: 'confirm' | 'alert'
  text: LiveText
  /** The answer that a question asks for, if it is more than "Yes". */
  action?: LiveText
  /** Closes the dialog, unless it has closed already, and answers whoever opened it. */
  close(success: boolean): void
}

const [modal, setModal] = createSignal<Dialog>()

export { modal }

const open = (wanted: Omit<Dialog, 'close'>, timeout?: number) =>
  new Promise<boolean>((resolve) => {
    modal()?.close(false)
    const dialog: Dialog = {
      ...wanted,
      close(success) {
        setModal((shown) => (shown === dialog ? undefined : shown))
        resolve(success)
      },
    }
    setModal(dialog)
    if (timeout) setTimeout(dialog.close, timeout, true)
  })

/** One dialog at a time: a new one replaces the open one, which counts as declined. */
export const ModalManager = {
  /** Resolves with whether the visitor said yes. */
  confirm: (text: LiveText, action?: LiveText) => open({ kind: 'confirm', text, action }),
  alert: (text: LiveText, timeout?: number) => open({ kind: 'alert', text }, timeout),
}

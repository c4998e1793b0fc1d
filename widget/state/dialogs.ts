import { createSignal } from 'solid-js'
import type { LiveText } from '../languages/translate'

export interface Dialog {
  kind: 'confirm' | 'alert'
  text: LiveText
  /** Closes the dialog, unless it has closed already, and answers whoever opened it. */
  close(success: boolean): void
}

const [modal, setModal] = createSignal<Dialog>()

export { modal }

const open = (kind: Dialog['kind'], text: LiveText, timeout?: number) =>
  new Promise<boolean>((resolve) => {
    modal()?.close(false)
    const dialog: Dialog = {
      kind,
      text,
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
  confirm: (text: LiveText) => open('confirm', text),
  alert: (text: LiveText, timeout?: number) => open('alert', text, timeout),
}

/*
 * Decides what the alert bar says about the encryption keys, and asks for passwords in a modal.
 * The functions that put up a banner only write the one wanted alert, so a later call replaces an
 * earlier one. The autorun in `showBanners` carries that alert over to the bar, and a banner's
 * action opens the modal.
 */
import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { type Alert, alerts } from '../../shell/overlays/alerts'
import { modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'

const wanted = new ReactiveVar<Alert | undefined>(undefined)

/** Keeps the wanted banner in the alert bar while `isOn` holds. It gives way to other alerts, and returns after them. */
export const showBanners = (isOn: () => boolean) => {
  let opened: Alert | undefined
  autorun(() => {
    const banner = isOn() ? wanted.get() : undefined
    const current = alerts.current()
    // Nothing is done if the bar already shows what is wanted, or if it holds an alert that was
    // not opened here. Once that other alert closes, `current` is empty and the wanted banner is
    // opened again.
    if (current === banner || (current && current !== opened)) return
    opened = banner
    if (banner) alerts.open(banner)
    else alerts.close(false)
  })
}

export const closeAlert = () => wanted.set(undefined)

/**
 * The caller's fields come last and win: `openFailure` turns `closable: false` into true this way.
 */
const openAlert = (alert: Alert) => wanted.set({ icon: 'key', modifiers: ['large'], closable: false, ...alert })

const openFailure = (alert: Alert, onClose: () => void) =>
  openAlert({ modifiers: ['large', 'danger'], closable: true, onClose, ...alert })

export const tellUnavailable = () => openFailure({ title: t('E2E'), text: t('E2E_needs_https') }, closeAlert)

export const tellStartFailed = (retry: () => void) =>
  openFailure({ title: t('E2E_keys_not_loaded'), text: t('Click_here_to_try_again'), action: retry }, closeAlert)

/** Resolves once the user has entered a password, however long that takes. */
export const requestPassword = (wasWrong: boolean) =>
  new Promise<string>((resolve) => {
    const remind = () =>
      openAlert({
        title: t('Enter_your_E2E_password'),
        text: t('Click_here_to_enter_your_encryption_password'),
        action: ask,
      })

    const ask = () => {
      // Puts the reminder up before the dialog opens, also in place of a failure banner. Whoever
      // cancels the dialog can therefore still get back to it, and the promise stays pending.
      remind()
      const question = {
        title: t('Enter_E2E_password_to_decode_your_key'),
        text: t('E2E_password_request_text'),
        html: true,
        inputType: 'password',
        showCancelButton: true,
        confirmButtonText: t('Decode_Key'),
        cancelButtonText: t('I_ll_do_it_later'),
      }
      modal.open({ type: 'input', ...question }, (password: string) => {
        if (!password) return
        closeAlert()
        resolve(password)
      })
    }

    if (!wasWrong) return remind()
    const title = t("Wasn't possible to decode your encryption key to be imported.")
    openFailure({ title, text: t('E2E_password_seems_wrong'), action: ask }, remind)
  })

/** Looks whether the password is still current whenever it is shown or confirmed. If not, this banner has gone. */
export const askToSavePassword = (password: string, isCurrent: () => Promise<boolean>, onSaved: () => void) => {
  const title = t('Save_your_encryption_password')
  const check = async () => {
    const isRight = await isCurrent()
    if (!isRight) toast.info(t('E2E_password_replaced'))
    return isRight
  }
  const reveal = async () => {
    const dialog = modal.open(
      {
        title,
        text: t('E2E_password_reveal_text', escapeHTML(password)),
        html: true,
        showCancelButton: true,
        confirmButtonText: t('I_saved_my_password_close_this_message'),
        cancelButtonText: t('I_ll_do_it_later'),
      },
      async () => {
        if (!(await check())) return
        closeAlert()
        onSaved()
      },
    )
    // The dialog opens without waiting for the check, and closes again if the password turns out
    // to have been replaced.
    if (!(await check())) dialog.close()
  }
  openAlert({ title, text: t('Click_here_to_view_and_copy_your_password'), action: reveal })
}

/*
 * Compares the configured address with the one the page was loaded from, and on a difference opens
 * a dialog that saves the current one when confirmed. Afterwards, without waiting for an answer,
 * it applies the configured document domain.
 */
import { t } from '../foundation/language/texts'
import { withoutEndSlash } from '../foundation/network/addresses'
import { settings } from '../foundation/settings'
import { baseURI } from '../platform/host'
import { escapeHTML } from '../platform/markup'
import { handleError } from '../shell/errors'
import { showSuccess } from '../shell/overlays/confirmAction'
import { type Modal, modal } from '../shell/overlays/modal'

/** Offers an administrator to correct the site's address when they have reached the page under another one. */
export const checkSiteAddress = () => {
  const configured = settings.get('Site_Url') ?? ''
  // Resolving "." drops the file name and query: a page base of /chat/index.html gives /chat.
  const current = withoutEndSlash(new URL('.', baseURI).href)
  if (withoutEndSlash(configured) !== current) {
    // The dialog renders its text as HTML, so the values are escaped first.
    const values = [t('Site_Url'), configured, current].map(escapeHTML)
    const finding = t('The_setting_s_is_configured_to_s_and_you_are_accessing_from_s', ...values)
    modal.push(
      {
        type: 'warning',
        title: t('Warning'),
        text: `${finding}<br/><br/>${t('Do_you_want_to_change_to_s_question', escapeHTML(current))}`,
        html: true,
        showCancelButton: true,
        confirmButtonText: t('Yes'),
        closeOnConfirm: false,
        interrupts: true,
      },
      async function (this: Modal) {
        // The dialog stays open on confirming, and is handed on as `this` to show the success. An
        // arrow function would lose it.
        await settings
          .set('Site_Url', current)
          .then(() => showSuccess({ title: t('Saved'), timer: 1000 }, this), handleError)
      },
    )
  }

  const domain = settings.get('Document_Domain')
  if (domain) document.domain = domain
}

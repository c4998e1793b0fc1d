/*
 * Saves the file of a message to one of the user's WebDAV accounts. chooseAccount works out the
 * file's address and opens a dialog that lists the accounts; a click closes it and starts
 * saveFile. The browser itself downloads the bytes and then passes them to the server in a method
 * call, so the whole file is in memory meanwhile. Toasts and the error handler tell how it went.
 */
import { Key } from '@solid-primitives/keyed'
import { t } from '../../foundation/language/texts'
import { getURL } from '../../foundation/network/addresses'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { Icon } from '../../shell/look/Icon'
import { modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import { labelOf, WebdavAccounts } from './accounts'
import './webdav.css'

/**
 * What is needed to save a file: url is where its bytes are fetched, and the attachment's title
 * becomes its name in the account.
 */
interface FileToSave {
  url: string
  attachment: { title?: string; title_link?: string }
}

/**
 * Returns undefined for an HTTP error status, which fetch does not treat as a failure; network
 * errors and aborts still reject.
 */
const download = async (url: string, signal: AbortSignal) => {
  const answer = await fetch(url, { signal })
  return answer.ok ? new Uint8Array(await answer.arrayBuffer()) : undefined
}

const saveFile = (accountId: string, { url, attachment }: FileToSave) =>
  accounts.duringLogin(async (ended) => {
    // Turns a rejected download into the same undefined as an error status, so that one check
    // below covers both.
    const content = await download(url, ended).catch(() => undefined)
    // Has to come before the check of the content: an aborted download is undefined as well, and
    // would otherwise be reported as failed.
    if (ended.aborted) return
    if (!content) return toast.error(t('Failed_to_download_file'))
    // A refusal arrives as success being false and is handled below, whereas a rejected call
    // reaches the catch in choose.
    const { success, message } = await realtime.call('uploadFileToWebdav', accountId, content, attachment.title ?? '')
    if (success) toast.success(t('File_uploaded'))
    else handleError({ error: message ?? 'Error' })
  })

const SelectWebdavAccount = template('selectWebdavAccount', {
  setup: ({ file, close }: { file: FileToSave; close(): void }) => ({
    choose(accountId: string) {
      // The dialog closes first, so the transfer goes on in the background and its result appears
      // without it.
      close()
      saveFile(accountId, file).catch(handleError)
    },
  }),
  // Rows are keyed by _id, so an account keeps its button when fetch returns new objects for the
  // same accounts.
  view: ({ choose }) => (
    <ul class="webdav-accounts">
      <Key each={WebdavAccounts.find().fetch()} by="_id">
        {(account) => (
          <li>
            <button type="button" onClick={() => choose(account()._id)}>
              <Icon name="upload" />
              <span class="pn-line">{labelOf(account())}</span>
            </button>
          </li>
        )}
      </Key>
    </ul>
  ),
})

/** Asks to which account a message's file is to be saved, and saves it. */
export const chooseAccount = (attachment: FileToSave['attachment']) => {
  // Under another address of the server, the browser would not send the login.
  const file = { url: getURL(attachment.title_link ?? '', { cdn: false }), attachment }
  const dialog = modal.open({
    title: t('Save_To_Webdav'),
    content: SelectWebdavAccount.templateName,
    data: { file, close: () => dialog.close() },
    showCancelButton: true,
    showConfirmButton: false,
    confirmOnEnter: false,
  })
}

/*
 * Lets users ask for a download or a full export of their data and tells them how the request
 * stands. A button starts the call, describeDownload turns the answer into markup, and a dialog
 * shows it.
 */
import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'
import { FormSection } from '../../shell/forms/FormSection'
import { showOutcome } from '../../shell/overlays/confirmAction'
import type { DataDownload } from '../names'

/** Returns markup. */
export const describeDownload = ({
  requested,
  exportOperation,
  url,
  pendingOperationsBeforeMyRequest,
}: DataDownload) => {
  const queue = { pending_operations: Number(pendingOperationsBeforeMyRequest ?? 0) }
  // Comes first, so a new request is announced as such whatever else the answer holds.
  if (requested) return t('UserDataDownload_Requested_Text', queue)
  // Neither a new request nor an earlier one: the dialog then has a title but no text.
  if (!exportOperation) return undefined
  if (exportOperation.status !== 'completed') return t('UserDataDownload_RequestExisted_Text', queue)
  if (!url) return t('UserDataDownload_CompletedRequestExisted_Text')
  // The result is shown as HTML, so the address has to be escaped.
  return t('UserDataDownload_CompletedRequestExistedWithLink_Text', { download_link: escapeHTML(url) })
}

const downloadMyData = async (fullExport: boolean) => {
  const text = describeDownload(await realtime.call('requestDataDownload', { fullExport }))
  const title = t('UserDataDownload_Requested')
  showOutcome({ type: 'success', title, text, html: true, confirmButtonText: t('Ok') })
}

export const DataSection = () => {
  // One runner serves both buttons, so they are disabled together while either request runs.
  // Errors are handled inside it.
  const request = oneAtATime((fullExport: boolean) => downloadMyData(fullExport).catch(handleError))
  return (
    <FormSection title={t('My Data')}>
      <div class="pn-button-group">
        <button type="button" class="pn-button" aria-disabled={request.running()} onClick={() => request.run(false)}>
          {t('Download_My_Data')}
        </button>
        <button type="button" class="pn-button" aria-disabled={request.running()} onClick={() => request.run(true)}>
          {t('Export_My_Data')}
        </button>
      </div>
    </FormSection>
  )
}

import { hasText, loadAllTexts, t } from '../../foundation/language/texts'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { Streamer } from '../../foundation/network/streams'
import { router } from '../../platform/router'
import { toast } from '../../shell/overlays/toasts'

/** Its event "progress" tells of the running import. */
export const importerStream = new Streamer('importers')

export const currentOperation = async () => (await APIClient.v1.get('getCurrentImportOperation')).operation

type Screen = 'admin-import' | 'admin-import-new' | 'admin-import-prepare' | 'admin-import-progress'

/** Replaces the history entry: going back to this screen would only redirect again. */
export const sendOn = (screen: Screen) => router.go(screen, {}, {}, { replace: true })

/** Shows the server's reason if there is a text for it, and else the text of `defaultKey`. */
export const showImporterException = async (error: unknown, defaultKey = 'Failed_To_upload_Import_File') => {
  const reply = (error as RequestError).xhr?.responseJSON
  console.error(error, reply)
  const type: unknown = reply?.errorType?.error ?? reply?.errorType
  if (typeof type !== 'string') return toast.error(t(defaultKey))
  await loadAllTexts()
  toast.error(t(hasText(type) ? type : defaultKey))
}

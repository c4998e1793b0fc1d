/*
 * Waits until the server has read the import file, and then offers its users and channels for
 * selection. `checkOperation` polls until the operation leaves its waiting state, and sends the
 * user to another screen if there is nothing to prepare. `loadFileData` then polls for the
 * contents, and setting `fileData` puts the selection in place of the loading sign. Meanwhile the
 * stream's events supply the percentage.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { toast } from '../../shell/overlays/toasts'
import { BackLink } from '../../shell/pages/BackLink'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { followStream } from '../followStream'
import './import.css'
import { currentOperation, importerStream, sendOn, showImporterException } from './importFlow'
import type { ImportFileData } from './records'
import { Selection } from './Selection'
import { hasFailed, isImporting, isPreparing, isWaiting, ProgressStep } from './steps'

export type FileReply = Partial<ImportFileData> & { waiting?: boolean; step?: string }

const giveUp = (reason: string) => {
  toast.error(reason)
  sendOn('admin-import')
}

export const PrepareImport = template('adminImportPrepare', {
  setup: () => {
    const fileData = new ReactiveVar<ImportFileData | undefined>(undefined)
    const rate = new ReactiveVar<number | undefined>(undefined)
    // Events without a rate leave the last one shown.
    followStream(importerStream, 'progress', (progress) => 'rate' in progress && rate.set(progress.rate))

    // None of them answers once the screen has gone, which ends the polling.
    const askOperation = latest(currentOperation)
    const askFileData = latest(() => APIClient.v1.get('getImportFileData'))
    // Does nothing itself: both polling loops await it between two questions.
    const pause = latest(async () => {}, 1000)

    const loadFileData = async (): Promise<void> => {
      const reply = await askFileData.run()
      if (reply?.waiting) return pause.run().then(loadFileData)
      // A reply that carries a step is taken for an invalid file.
      if (reply?.step) {
        console.warn('The import file is invalid:', reply)
        return giveUp(t('Failed_To_Load_Import_Data'))
      }
      // One of the two lists is enough, and an empty one counts as present.
      if (!reply?.users && !reply?.channels) {
        console.warn('The importer is not set up correctly, as it did not return any data.')
        return giveUp(t('Importer_not_setup'))
      }
      // Fills in what the reply lacks: with users alone, `channels` is empty and `message_count`
      // is 0.
      fileData.set({ users: [], channels: [], message_count: 0, ...reply })
    }

    const checkOperation = async (): Promise<void> => {
      const operation = await askOperation.run()
      if (!operation) return giveUp(t('Failed_To_Load_Import_Data'))
      const { valid, status } = operation
      // Comes before the status, which does not count for an invalid operation.
      if (!valid) return sendOn('admin-import-new')
      if (isWaiting(status)) return pause.run().then(checkOperation)
      // From here on the file's data is polled for, and the operation is not asked for again.
      if (isPreparing(status)) return loadFileData()
      if (isImporting(status)) return sendOn('admin-import-progress')
      if (status === ProgressStep.DONE) return sendOn('admin-import')
      giveUp(hasFailed(status) ? t('Import_Operation_Failed') : t('Unknown_Import_State'))
    }

    // `loadFileData` is returned into this chain, so its failures end here too.
    checkOperation().catch((error) => {
      showImporterException(error, 'Failed_To_Load_Import_Data')
      sendOn('admin-import')
    })

    return { fileData: () => fileData.get(), rate: () => rate.get() }
  },
  view: ({ fileData, rate }) => (
    <Page title={t('Importing_Data')}>
      <BackLink route="admin-import" text={t('Back_to_imports')} />
      <PageContent>
        <Show
          when={fileData()}
          keyed
          fallback={
            <div class="import-progress">
              <p class="import-progress__rate">{rate() ? `${rate()}%` : ''}</p>
              <Loading />
            </div>
          }
        >
          {(data) => <Selection {...data} />}
        </Show>
      </PageContent>
    </Page>
  ),
})

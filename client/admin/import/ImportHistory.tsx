/*
 * Shows the import in hand and the earlier ones, and leads on to the next step of an import.
 * `load` asks for the current operation and then for the history, and records a failure for the
 * view to offer a retry. The status of the current operation decides whether its link continues
 * the preparation or shows the progress. While a load or a download request runs, a loading sign
 * replaces the page's content and its buttons.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { type RouteName, router } from '../../platform/router'
import { template } from '../../platform/templates'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import './import.css'
import { currentOperation } from './importFlow'
import { OperationSummary } from './OperationSummary'
import type { ImportOperation } from './records'
import { isImporting, isPreparing, isWaiting, ProgressStep } from './steps'

const LinkButton = (props: { route: RouteName; text: string }) => (
  <a class="pn-button pn-button--primary" href={router.path(props.route)}>
    {props.text}
  </a>
)

export const ImportHistory = template('adminImport', {
  setup: () => {
    const current = new ReactiveVar<ImportOperation | undefined>(undefined)
    const history = new ReactiveVar<ImportOperation[] | undefined>(undefined)
    const failure = new ReactiveVar<{ text: string; error: unknown } | undefined>(undefined)

    const request = latest(async () => {
      // Names the step under way, so that the catch reports the right one: once the operation has
      // been answered, a failure is told as the history's. The operation found by then stays
      // shown.
      let text = 'Failed_To_Load_Import_Operation'
      try {
        const operation = await currentOperation()
        if (operation?.valid) current.set(operation)
        text = 'Failed_To_Load_Import_History'
        history.set(await APIClient.v1.get('getLatestImportOperations'))
      } catch (error) {
        // Returned rather than thrown: `load` stores the outcome either way, and the undefined of
        // a success clears an earlier failure.
        return { text, error }
      }
    })
    const load = async () => {
      const failed = await request.run()
      failure.set(failed)
      if (failed) toast.error(t(failed.text))
    }
    load()

    const download = latest(() => APIClient.v1.post('downloadPendingFiles'))
    const downloadPendingFiles = async () => {
      try {
        const { count } = await download.run()
        toast.success(t(count ? 'File_Downloads_Started' : 'No_files_left_to_download'))
        // With a count of 0 nothing was started, so there is no progress to show and the screen
        // stays.
        if (count) router.go('admin-import-progress')
      } catch (error) {
        console.error(error)
        toast.error(t('Failed_To_Download_Files'))
      }
    }

    return {
      // Covers both requests, so the download button is gone while its own request runs.
      preparing: () => request.running() || download.running(),
      error: () => failure.get()?.error,
      load,
      current: () => current.get(),
      // The history may hold the current operation too, which is taken out by id so that it is not
      // drawn twice: with a and b, and a current, b remains.
      earlier: () => history.get()?.filter(({ _id }) => _id !== current.get()?._id) ?? [],
      // A history that has not been loaded is undefined, not empty, so a failed first load does
      // not claim that nothing has been imported.
      isEmpty: () => history.get()?.length === 0 && !current.get(),
      anySuccessfulSlackImports: () =>
        history.get()?.some(({ importerKey, status }) => importerKey === 'slack' && status === ProgressStep.DONE),
      downloadPendingFiles,
    }
  },
  view: (imports) => (
    <Page
      title={t('Import')}
      actions={
        <Show when={!imports.preparing()}>
          <Show when={imports.anySuccessfulSlackImports()}>
            <button type="button" class="pn-button" onClick={imports.downloadPendingFiles}>
              {t('Download_Pending_Files')}
            </button>
          </Show>
          <LinkButton route="admin-import-new" text={t('Import_New_File')} />
        </Show>
      }
    >
      <PageContent>
        <Show when={!imports.preparing()} fallback={<Loading />}>
          <div class="pn-column">
            <Show when={imports.current()} keyed>
              {(operation) => (
                <>
                  <h2>{t('Current_Import_Operation')}</h2>
                  <OperationSummary of={operation}>
                    <Show when={isWaiting(operation.status) || isPreparing(operation.status)}>
                      <LinkButton route="admin-import-prepare" text={t('Continue')} />
                    </Show>
                    <Show when={isImporting(operation.status)}>
                      <LinkButton route="admin-import-progress" text={t('Check_Progress')} />
                    </Show>
                  </OperationSummary>
                </>
              )}
            </Show>
            <Show when={imports.error()}>{(error) => <LoadFailed error={error()} onRetry={imports.load} />}</Show>
            <Show when={imports.isEmpty()}>
              <p class="pn-empty">{t('Nothing_has_been_imported_yet')}</p>
            </Show>
            <Show when={imports.earlier().length > 0}>
              <h2>{t('Recent_Import_History')}</h2>
              <For each={imports.earlier()}>{(operation) => <OperationSummary of={operation} />}</For>
            </Show>
          </div>
        </Show>
      </PageContent>
    </Page>
  ),
})

/*
 * Follows a running import by its events and leaves the screen once it has ended. `followStream`
 * runs `load` when events can arrive and after a reconnection; `load` finds the operation and
 * decides whether this is the right screen for it. Events and answers both go through `apply`,
 * which updates the figures or announces the end. `heard` and `watchedKey` keep a slow answer from
 * overwriting a newer event.
 */
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { capitalised } from '../../platform/capitalised'
import { ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import { followStream } from '../followStream'
import './import.css'
import { currentOperation, importerStream, sendOn } from './importFlow'
import type { Progress } from './records'
import { hasFailed, isImporting, ProgressStep, type Step } from './steps'
import { completionRate } from './summary'

// @texts Importer_import* Importer_finishing Importer_done
const stepText = (step?: Step) => t(step ? capitalised(step) : 'Loading...')

const hasEnded = (step?: Step) => step === ProgressStep.DONE || hasFailed(step)

export const ImportProgress = template('adminImportProgress', {
  setup: () => {
    const shown = new ReactiveVar<{ step?: Step; completed: number; total: number }>({ completed: 0, total: 0 })
    const askOperation = latest(currentOperation)
    const askProgress = latest(() => APIClient.v1.get('getImportProgress'))
    /** The last event of each importer since the server was asked: it is newer than the answer. */
    const heard = new Map<string | undefined, Progress>()
    // Unset until an operation has been found; until then events are remembered but not shown.
    let watchedKey: string | undefined

    const apply = ({ step, count }: Progress) => {
      if (hasEnded(step)) {
        toast[hasFailed(step) ? 'error' : 'success'](stepText(step))
        return sendOn('admin-import')
      }
      const { completed, total } = shown.get()
      // A missing or zero count keeps the figure shown: after 40 of 100, an event with a step
      // alone leaves 40 of 100.
      shown.set({ step, completed: count?.completed || completed, total: count?.total || total })
    }

    const listen = (progress: Progress) => {
      // Lowercased to match the operation's `importerKey`, by which `load` looks it up.
      const key = progress.key?.toLowerCase()
      heard.set(key, progress)
      if (watchedKey && key === watchedKey) apply(progress)
    }

    const load = async () => {
      // Events from before a reconnection would be older than the answer asked for now.
      heard.clear()
      const operation = await askOperation.run()
      if (!operation?.valid) return sendOn('admin-import')
      const { importerKey, status, count } = operation
      // It may have ended while the connection was cut.
      if (watchedKey && hasEnded(status)) return apply({ step: status })
      // Set before the next request, so that `listen` applies events while it runs.
      watchedKey = importerKey
      const newer = heard.get(importerKey)
      if (newer) return apply(newer)
      if (!isImporting(status)) return sendOn('admin-import-prepare')
      apply({ step: status, count })

      const progress = await askProgress.run()
      // `listen` has applied that event already, and this answer may be older.
      if (heard.has(importerKey)) return
      if (progress?.step) return apply(progress)
      // The preparation would only send an importing operation back here.
      toast.warning(t('Importer_not_in_progress'))
      sendOn('admin-import')
    }

    // A failed load leaves the screen, as there is no retry here.
    followStream(importerStream, 'progress', listen, () =>
      load().catch((error) => {
        handleError(error)
        sendOn('admin-import')
      }),
    )

    return { progress: () => shown.get() }
  },
  view: ({ progress }) => (
    <Page title={t('Importing_Data')}>
      <PageContent>
        <div class="import-progress">
          <p class="import-progress__rate">{completionRate(progress().completed, progress().total)}</p>
          <progress aria-label={t('Importing_Data')} max={progress().total || 1} value={progress().completed} />
          <p role="status">{stepText(progress().step)}</p>
          <p>
            {progress().completed} / {progress().total}
          </p>
          <p class="pn-row__note">{t('You_can_close_this_window_now')}</p>
        </div>
      </PageContent>
    </Page>
  ),
})

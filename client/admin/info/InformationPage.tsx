/*
 * Loads the server's statistics and its connected instances, and shows them beside facts that the
 * client carries itself. `setup` holds the report, the error and the request; `view` only reads
 * them through the functions returned. Gaining the permission to view statistics starts a load,
 * and losing it clears everything. The sections on commit and build need no report, so they show
 * without the permission or after a failure.
 */
import { Button, ButtonGroup, Callout, Icon, Subtitle } from '@parlonet/quenra'
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { hasPermission } from '../../foundation/users/permissions'
import { passing, record } from '../../platform/checks'
import { download } from '../../platform/files'
import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { Page, PageContent } from '../../shell/pages/Page'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { DescriptionList } from './DescriptionList'
import {
  buildEntries,
  commitEntries,
  type Entry,
  instanceEntries,
  runtimeEntries,
  serverEntries,
  usageEntries,
} from './entries'
import './info.css'
import { handleError } from '../../shell/errors'
import type { ServerInstance, Statistics } from './statistics'

/**
 * The JSON travels inside a data URL, so it must be encoded: a bare "#" in a value would end the
 * data there.
 */
const downloadJsonAsAFile = (data: unknown, name: string) =>
  download(`data:application/json;charset=utf-8;,${encodeURIComponent(JSON.stringify(data))}`, `${name}.json`)

const checkInstance = record<ServerInstance>()

const fetchReport = async () => {
  // Both are asked at once, and either one failing fails the whole report. Figures and instances
  // on the page thus come from the same load.
  const [statistics, instances] = await Promise.all([
    APIClient.v1.get('statistics', { refresh: true }),
    realtime.call('instances/get'),
  ])
  return { statistics, instances: passing(checkInstance, instances ?? []) }
}

/** What the server reports about itself, beside the record of the client's build. */
export const InformationPage = template('adminInformation', {
  setup: () => {
    const report = new ReactiveVar<Awaited<ReturnType<typeof fetchReport>> | undefined>(undefined)
    const error = new ReactiveVar<unknown>(undefined)
    const request = latest(fetchReport)
    const canViewStatistics = computed(() => hasPermission('view-statistics'))

    const refresh = () => {
      // Cleared before the request, so that a retry takes the failure away and brings the sections
      // back with their skeletons.
      error.set(undefined)
      // The outcome depends on `report`. With earlier figures, a failure is only passed to
      // `handleError` and `error` stays unset, so the sections remain. Without any, it is stored
      // and the page offers a retry.
      request.run().then(
        (loaded) => report.set(loaded),
        // After a failed refresh the last figures stay.
        (reason) => (report.get() ? handleError(reason) : error.set(reason)),
      )
    }
    // Follows the permission for as long as the page lives, also when it is granted or withdrawn
    // later.
    autorun(() => {
      // `nonreactive` keeps whatever `refresh` reads from becoming a dependency. Only a change of
      // the permission should start this again, not a change in the request it has just made.
      if (canViewStatistics()) return void nonreactive(refresh)
      // The request is dropped before the report is cleared, since an answer arriving later would
      // fill in the figures again.
      request.drop()
      report.set(undefined)
      error.set(undefined)
    })

    // Before the first report this is an empty object, so the entry builders can run at once and
    // yield rows with labels but no values.
    const statistics = () => report.get()?.statistics ?? {}
    return {
      canViewStatistics,
      isLoading: request.running,
      statistics,
      instances: () => report.get()?.instances ?? [],
      failure: () => error.get(),
      // Two instances without the oplog give true, and a single one gives false. Without a report
      // the count is taken as 0, so no warning flashes up during loading.
      lacksOplog: () => (statistics().instanceCount ?? 0) > 1 && !statistics().oplogEnabled,
      refresh,
      // Saves the statistics alone; the list of instances is not part of the file.
      download: () => downloadJsonAsAFile(statistics(), 'statistics'),
    }
  },
  view: (page) => {
    // False while `failure` is set, which only happens when there are no earlier figures to show.
    // It hides the reported sections and disables the download.
    const showsFigures = () => page.canViewStatistics() && !page.failure()
    // A section that depends on the report. It takes a builder instead of finished entries and
    // calls it inside the markup, so the rows are built again whenever a new report arrives.
    const Reported = (props: { id: string; title: string; entries: (statistics: Statistics) => Entry[] }) => (
      <Show when={showsFigures()}>
        <Section
          id={props.id}
          title={props.title}
          entries={props.entries(page.statistics())}
          isLoading={page.isLoading()}
        />
      </Show>
    )
    return (
      <Page
        title={t('Info')}
        actions={
          <Show when={page.canViewStatistics()}>
            <ButtonGroup>
              <Button disabled={page.isLoading() || !showsFigures()} onClick={page.download}>
                <Icon name="download" /> {t('Download_Info')}
              </Button>
              <Button primary disabled={page.isLoading()} onClick={page.refresh}>
                <Icon name="reload" /> {t('Refresh')}
              </Button>
            </ButtonGroup>
          </Show>
        }
      >
        <PageContent>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it holds no control, yet the keyboard must scroll it */}
          <div class="admin-info" data-qa="admin-info" tabIndex={0}>
            <Show when={page.lacksOplog()}>
              <OplogWarning />
            </Show>
            <Show when={page.failure()}>
              <LoadFailed error={page.failure()} onRetry={page.refresh} />
            </Show>
            <div class="admin-info__sections">
              <Reported id="parlonet" title={t('Parlonet')} entries={serverEntries} />
              <Section id="commit" title={t('Commit')} entries={commitEntries()} />
              <Reported id="runtime-env" title={t('Runtime_Environment')} entries={runtimeEntries} />
              <Section id="build-env" title={t('Build_Environment')} entries={buildEntries()} />
              <Reported id="usage" title={t('Usage')} entries={usageEntries} />
              <Show when={page.instances().length > 0}>
                <section>
                  <Subtitle>{t('Broadcast_Connected_Instances')}</Subtitle>
                  <For each={page.instances()}>
                    {(instance) => <DescriptionList entries={instanceEntries(instance)} />}
                  </For>
                </section>
              </Show>
            </div>
          </div>
        </PageContent>
      </Page>
    )
  },
})

/**
 * `isLoading` is left out for the sections on commit and build, so their values are drawn at once
 * without marking each entry as direct.
 */
const Section = (props: { id: string; title: string; entries: Entry[]; isLoading?: boolean }) => (
  <section>
    <Subtitle data-qa={`${props.id}-title`}>{props.title}</Subtitle>
    <DescriptionList data-qa={`${props.id}-list`} entries={props.entries} isLoading={props.isLoading} />
  </section>
)

const severalInstancesGuide = 'https://docs.parlonet.example/installation/several-instances'

const OplogWarning = () => (
  <Callout type="danger" title={t('Error_Parlonet_requires_oplog_tailing_when_running_in_multiple_instances')}>
    <p>{t('Error_Parlonet_requires_oplog_tailing_when_running_in_multiple_instances_details')}</p>
    <p>
      <a href={severalInstancesGuide} target="_blank" rel="noopener noreferrer">
        {t('Click_here_for_more_info')}
      </a>
    </p>
  </Callout>
)

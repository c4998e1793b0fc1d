/*
 * Shows today's livechat figures as rows of boxes and charts, and has them fetched again at an
 * interval the user picks. Setup creates the monitor, starts the timer and asks for the first
 * refresh; the view then only reads reactive values. The boxes wait until the first refresh has
 * ended, while the charts start from their zero data. After a failed refresh an error with a retry
 * appears above the figures, which keep what they had.
 */
import './figures.css'
import { onCleanup, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { autorun, ReactiveVar } from '../../../platform/reactivity'
import { template } from '../../../platform/templates'
import { Select } from '../../../shell/forms/Select'
import { Page, PageContent } from '../../../shell/pages/Page'
import { Figures } from '../../../shell/widgets/Figures'
import { LoadFailed } from '../../../shell/widgets/LoadFailed'
import { Loading } from '../../../shell/widgets/Loading'
import type { Screen } from '../screen'
import { ChartCard } from './ChartCard'
import { createMonitor, type Totals } from './monitor'

const lines = { legends: true, anim: true, smallTicks: true }

/**
 * A function, so that the labels are translated when the view asks for them and not when the
 * module loads. The values are seconds.
 */
const periods = () => [
  ...[5, 10, 30].map((value) => ({ value, label: `${value} ${t('seconds')}` })),
  { value: 60, label: `1 ${t('minute')}` },
]

export const Monitoring = template('livechatRealTimeMonitoring', {
  setup: (_: Screen) => {
    const monitor = createMonitor()
    const interval = new ReactiveVar(5)
    // Reading the interval in here makes a new choice rerun this block. The cleanup then stops the
    // old timer; without it, going from 5 to 30 seconds would leave both ticking.
    autorun(() => {
      const timer = setInterval(monitor.refresh, interval.get() * 1000)
      onCleanup(() => clearInterval(timer))
    })
    // The timer first fires after a whole interval, so without this call the screen would stay
    // empty for 5 seconds.
    monitor.refresh()
    return { ...monitor, interval }
  },
  view: ({ charts, interval, ...monitor }, data) => {
    // Loading ends with the first refresh and doesn't come back, so later refreshes swap the
    // numbers in place.
    const Boxes = (props: { name: Totals }) => (
      <Show when={!monitor.isLoading()} fallback={<Loading />}>
        <Figures of={monitor.totals(props.name)} />
      </Show>
    )
    return (
      <Page
        title={data.title}
        actions={
          <Select
            aria-label={t('Refresh_every')}
            options={periods()}
            value={interval.get()}
            onChange={(seconds) => interval.set(seconds)}
          />
        }
      >
        <PageContent>
          <div class="figures">
            <Show when={monitor.error()}>
              <LoadFailed error={monitor.error()} onRetry={monitor.refresh} />
            </Show>
            <Boxes name="conversation" />
            <div class="figures-row">
              <ChartCard id="lc-chats-chart" title="Chats" data={charts.chats.get()} doughnut />
              <ChartCard
                id="lc-chats-per-agent-chart"
                title={t('Chats_per_agent')}
                data={charts.perAgent.get()}
                {...lines}
              />
            </div>
            <Boxes name="chats" />
            <div class="figures-row">
              <ChartCard id="lc-agents-chart" title="Agents" data={charts.agents.get()} doughnut />
              <ChartCard
                id="lc-chats-per-dept-chart"
                title={t('Chats_per_department')}
                data={charts.perDepartment.get()}
                {...lines}
              />
            </div>
            <Boxes name="agents-productivity" />
            <ChartCard
              id="lc-chat-duration-chart"
              title={t('Chat_duration')}
              data={charts.durations.get()}
              {...lines}
            />
            <Boxes name="productivity" />
            <ChartCard
              id="lc-reaction-response-times-chart"
              title={t('Reaction_and_response_times')}
              data={charts.responses.get()}
              {...lines}
            />
          </div>
        </PageContent>
      </Page>
    )
  },
})

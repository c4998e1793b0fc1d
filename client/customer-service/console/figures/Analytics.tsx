/*
 * Shows the analytics of a chosen range of days: overview figures, a chart and a table per agent.
 * The range and the chart option are the only choices held; the topic and the parameters of the
 * three server calls are derived from them. Each call runs under follow, so changing a choice asks
 * again for what depends on it, and a late answer to an older choice is not shown. The answers
 * land in reactive variables, which the view reads.
 */
import './figures.css'
import { dateLanguage } from '../../../foundation/language/dates'
import { t } from '../../../foundation/language/texts'
import { autorun, computed, nonreactive, ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { latest } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { handleError } from '../../../shell/errors'
import { Select } from '../../../shell/forms/Select'
import { Table } from '../../../shell/lists/Table'
import { Page, PageContent } from '../../../shell/pages/Page'
import { Figures } from '../../../shell/widgets/Figures'
import type { AgentOverview, AnalyticsOption, Figure } from '../records'
import type { Screen } from '../screen'
import { ChartCard } from './ChartCard'
import { zeroChart } from './chartData'
import { type DateRange, presetRange } from './dateRange'
import { RangeChooser } from './RangeChooser'

/**
 * The names are keys of texts and are translated where they are shown. A whole entry is sent to
 * the server as the option, and the first chart of a topic is the one chosen along with it.
 */
const analyticsAllOptions = [
  {
    name: 'Conversations',
    value: 'conversations',
    chartOptions: [
      { name: 'Total_conversations', value: 'total-conversations' },
      { name: 'Avg_chat_duration', value: 'avg-chat-duration' },
      { name: 'Total_messages', value: 'total-messages' },
    ],
  },
  {
    name: 'Productivity',
    value: 'productivity',
    chartOptions: [
      { name: 'Avg_first_response_time', value: 'avg-first-response-time' },
      { name: 'Best_first_response_time', value: 'best_first_response_time' },
      { name: 'Avg_response_time', value: 'avg-response-time' },
      { name: 'Avg_reaction_time', value: 'avg-reaction-time' },
    ],
  },
]

/**
 * Chooses among objects by using their place in the list as the select's value. indexOf compares
 * by identity, so chosen has to be one of the very objects in options; a copy would give -1 and
 * select nothing.
 */
const OptionSelect = <Option extends AnalyticsOption>(props: {
  label: string
  options: Option[]
  chosen: Option
  onChange: (option: Option) => void
}) => (
  <Select
    aria-label={props.label}
    options={props.options.map(({ name }, value) => ({ value, label: t(name) }))}
    value={props.options.indexOf(props.chosen)}
    onChange={(index) => props.onChange(props.options[index])}
  />
)

/** Asks again whenever what `request` reads changes, and shows only the newest answer. */
const follow = <Answer,>(request: () => Promise<Answer>, show: (answer: Answer) => void, clear: () => void) => {
  // The promise is handed in ready-made, so this serves only to tell the newest answer from older
  // ones.
  const newest = latest((answer: Promise<Answer>) => answer)
  autorun(() => {
    // Called directly within the autorun, so that its reads of range and option are tracked; reads
    // made after an await would not be.
    const answer = request()
    // Run outside tracking, or whatever run itself reads could set off the autorun again.
    nonreactive(() => newest.run(answer)).then(show, (error) => {
      // The last figures would pass for those of the new choice.
      clear()
      handleError(error)
    })
  })
}

const logMissing = (method: string) => console.log(`livechat:${method} => Missing Data`)

export const Analytics = template('livechatAnalytics', {
  setup: (_: Screen) => {
    // Stays undefined until the user picks a range.
    const chosenRange = new ReactiveVar<DateRange | undefined>(undefined)
    // A range that was picked wins over the preset and outlasts a change of language; without one,
    // the current week is worked out anew when the language's dates arrive.
    const range = computed(() => {
      // The first day of the week comes with the dates of the user's language.
      dateLanguage.get()
      return chosenRange.get() ?? presetRange('this-week')
    })
    const chartOption = new ReactiveVar(analyticsAllOptions[0].chartOptions[0])
    const overview = new ReactiveVar<Figure[]>([])
    const chart = new ReactiveVar(zeroChart([]))
    const agents = new ReactiveVar<AgentOverview | undefined>(undefined)

    // Derived from the chart option, so the two can't disagree: choosing Productivity sets
    // Avg_first_response_time, and the topic follows. Something is found each time because the
    // option is only ever set from these lists.
    const topic = () => analyticsAllOptions.find(({ chartOptions }) => chartOptions.includes(chartOption.get()))!
    // The last day is sent by its start, not its end. In UTC, a range up to 5 March 2020 has "to"
    // as 2020-03-05T00:00:00.000Z.
    const daterange = () => ({ from: range().from.toISOString(), to: range().to.startOf('day').toISOString() })
    const chartQuery = () => ({ daterange: daterange(), chartOptions: chartOption.get() })

    follow(
      () => realtime.call('livechat:getAnalyticsOverviewData', { daterange: daterange(), analyticsOptions: topic() }),
      (figures) => (figures ? overview.set(figures) : logMissing('getAnalyticsOverviewData')),
      () => overview.set([]),
    )
    follow(
      () => realtime.call('livechat:getAnalyticsChartData', chartQuery()),
      (answer) => {
        // The empty object stands in for a missing answer, which could not be destructured.
        const { chartLabel, dataLabels, dataPoints } = answer ?? {}
        if (!chartLabel || !dataLabels || !dataPoints) logMissing('getAnalyticsChartData')
        // A partial answer is logged and still drawn, with an empty name or list for what it
        // lacks.
        if (answer)
          chart.set({ labels: dataLabels ?? [], series: [{ name: chartLabel ?? '', values: dataPoints ?? [] }] })
      },
      () => chart.set(zeroChart([])),
    )
    follow(
      () => realtime.call('livechat:getAgentOverviewData', chartQuery()),
      (table) => {
        // A missing table is logged and stored as it is; the view then shows neither columns nor
        // rows.
        if (!table) logMissing('getAgentOverviewData')
        agents.set(table)
      },
      () => agents.set(undefined),
    )

    return { range, chosenRange, topic, chartOption, overview, chart, agents }
  },
  view: ({ range, chosenRange, topic, chartOption, overview, chart, agents }, data) => (
    <Page title={data.title}>
      <PageContent>
        <div class="figures">
          <div class="figures-toolbar">
            <OptionSelect
              label={t('Analytics')}
              options={analyticsAllOptions}
              chosen={topic()}
              onChange={(chosen) => chartOption.set(chosen.chartOptions[0])}
            />
            <RangeChooser range={range()} onChange={(chosen) => chosenRange.set(chosen)} />
          </div>
          <Figures of={overview.get()} />
          <div class="figures-row">
            <ChartCard
              id="lc-analytics-chart"
              title={t(chartOption.get().name)}
              data={chart.get()}
              header={
                <div class="figures-toolbar">
                  <OptionSelect
                    label={t('Chart')}
                    options={topic().chartOptions}
                    chosen={chartOption.get()}
                    onChange={(chosen) => chartOption.set(chosen)}
                  />
                </div>
              }
            />
            <section class="pn-box" aria-label={t('Agents')}>
              <Table
                label={t('Agents')}
                rows={agents.get()?.data ?? []}
                by="name"
                columns={(agents.get()?.head ?? []).map(({ name }, place) => ({
                  label: t(name),
                  // The server names the columns but the rows have fixed fields, so the place
                  // decides: the first column is the agent's name, any other the value.
                  cell: (agent: AgentOverview['data'][number]) => (place === 0 ? agent.name : agent.value),
                }))}
              />
            </section>
          </div>
        </div>
      </PageContent>
    </Page>
  ),
})

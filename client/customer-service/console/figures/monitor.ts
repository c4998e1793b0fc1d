/*
 * Fetches today's livechat figures and keeps them in reactive variables that the screen reads. A
 * refresh puts its questions one after another and stores each answer as it arrives, so the
 * figures fill in step by step. If a question fails or takes too long, the rest are skipped, the
 * reason is kept in `error`, and what was already stored stays. The creator has to call `refresh`;
 * nothing is asked before that.
 */
import { DateFormat } from '../../../foundation/language/dates'
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { ReactiveDict, ReactiveVar } from '../../../platform/reactivity'
import { latest, oneAtATime } from '../../../platform/requests'
import { dayEnd, dayStart } from '../dayBounds'
import type { Figure } from '../records'
import { updateChart, zeroChart } from './chartData'

/**
 * These names are also part of the request path: "chats" asks for `chats-totalizers`. Renaming one
 * changes what the server is asked.
 */
export type Totals = 'conversation' | 'productivity' | 'agents-productivity' | 'chats'
type Counts = Record<string, number>
type Timings = Record<'reaction' | 'response' | 'chatDuration', { avg: number; longest: number }>

/**
 * Only the hour matters, the day is arbitrary. Hour 24 rolls over to midnight, so the last slot of
 * a day is "11PM-12AM".
 */
const hourName = (hour: number) => DateFormat.format(new Date(2000, 0, 1, hour), 'hA')
const hourSlot = (hour: number) => `${hourName(hour)}-${hourName(hour + 1)}`

const createCharts = () => {
  // The hours of today that are already over, at zero. At 14:20 these are 14 slots, from
  // "12AM-1AM" to "1PM-2PM"; the current one is added by the first refresh.
  const hours = Array.from({ length: new Date().getHours() }, (_, hour) => hourSlot(hour))
  const chart = (series: string[], labels?: string[]) => new ReactiveVar(zeroChart(series, labels))
  return {
    chats: chart(['Chats'], ['Open', 'Queue', 'Closed']),
    agents: chart(['Agents'], ['Available', 'Away', 'Busy', 'Offline']),
    perAgent: chart(['Open', 'Closed']),
    perDepartment: chart(['Open', 'Closed']),
    responses: chart(
      ['Avg_reaction_time', 'Longest_reaction_time', 'Avg_response_time', 'Longest_response_time'],
      hours,
    ),
    durations: chart(['Avg_chat_duration', 'Longest_chat_duration'], hours),
  }
}

/** How long a refresh waits for each answer, in ms. The next one can't start before. */
const patience = 30_000

const ask = (path: string) =>
  Promise.race([
    APIClient.v1.get<string>(`livechat/analytics/dashboards/${path}`),
    new Promise<never>((_, reject) => setTimeout(() => reject(new Error(t('Server_did_not_answer'))), patience)),
  ])

/** Today's figures, for one screen. */
export const createMonitor = () => {
  const charts = createCharts()
  const totals = new ReactiveDict<Record<Totals, Figure[]>>()
  const isLoading = new ReactiveVar(true)
  const error = new ReactiveVar<unknown>(undefined)
  // A refresh ends with the screen.
  const newest = latest(ask)
  // The answer's type is the caller's claim and isn't checked at run time.
  const request = <Answer>(path: string) => newest.run(path) as Promise<Answer>

  const setPoint = (name: keyof typeof charts, label: string, point: number[]) =>
    charts[name].set(updateChart(charts[name].get(), label, point))

  const updateDashboard = async () => {
    const today = `?start=${dayStart()}&end=${dayEnd()}`

    const loadTotals = async (name: Totals) => {
      const { totalizers } = await request<{ totalizers?: Figure[] }>(`${name}-totalizers${today}`)
      if (Array.isArray(totalizers)) totals.set(name, totalizers)
    }
    const loadChatsPer = async (chart: 'perAgent' | 'perDepartment', path: string) => {
      // `success` is taken out because each remaining key becomes a label in the chart.
      const { success: _, ...groups } = await request<Record<string, Counts>>(path + today)
      // Whoever has no chat left is missing from the answer.
      for (const name of charts[chart].get().labels) setPoint(chart, name, [0, 0])
      // Must come after the zeros. If Ann and Bob are in the chart and the answer holds only Ann
      // with 2 open and 1 closed, Bob ends at 0 and 0, Ann at 2 and 1.
      for (const [name, { open, closed }] of Object.entries(groups)) setPoint(chart, name, [open, closed])
    }
    const setSlices = (chart: 'chats' | 'agents', slices: Counts) => {
      for (const [label, count] of Object.entries(slices)) setPoint(chart, label, [count])
    }

    await loadTotals('conversation')
    await loadTotals('productivity')
    const chats = await request<Counts>(`charts/chats${today}`)
    setSlices('chats', { Open: chats.open, Closed: chats.closed, Queue: chats.queued })
    await loadChatsPer('perAgent', 'charts/chats-per-agent')
    const agents = await request<Counts | undefined>('charts/agents-status')
    if (agents)
      setSlices('agents', {
        Offline: agents.offline,
        Available: agents.available,
        Away: agents.away,
        Busy: agents.busy,
      })
    await loadChatsPer('perDepartment', 'charts/chats-per-department')
    const { reaction, response, chatDuration } = await request<Timings>(`charts/timings${today}`)
    // At 14:20 this is "2PM-3PM". The first refresh in an hour appends the slot, later ones
    // overwrite its point, so an hour keeps the last timings seen in it.
    const slot = hourSlot(new Date().getHours())
    setPoint('responses', slot, [reaction.avg, reaction.longest, response.avg, response.longest])
    setPoint('durations', slot, [chatDuration.avg, chatDuration.longest])
    await loadTotals('agents-productivity')
    await loadTotals('chats')
  }

  // Failures are caught here because the timer that calls this ignores the promise. Loading ends
  // after a failure too, or the boxes would wait forever behind the error.
  const refreshing = oneAtATime(async () => {
    try {
      await updateDashboard()
      error.set(undefined)
    } catch (reason) {
      error.set(reason)
    }
    isLoading.set(false)
  })

  return {
    charts,
    totals: (name: Totals) => totals.get(name),
    isLoading: () => isLoading.get(),
    /** Why the last refresh failed. */
    error: () => error.get(),
    /** Does nothing while a refresh is running. */
    refresh: refreshing.run,
  }
}

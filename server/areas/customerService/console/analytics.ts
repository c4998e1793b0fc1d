/*
 * Answers three requests for statistics over a range of days: an overview, a chart over time, and
 * a table per agent. All of them go through read, which checks the permission, turns the range
 * into a start, a number of days and the chats in it, and hands back the chosen option. The chart
 * and the agent table share one map from option to title and calculation, so both show the same
 * figure cut in different ways.
 */
import type { Caller } from '../../../core/caller'
import { check } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import type { Server } from '../../../core/server'
import { day } from '../../../sample/time'
import {
  average,
  type Chat,
  chatsBetween,
  clockTime,
  conversationFigures,
  durations,
  figures,
  firstResponses,
  groupChats,
  messageCount,
  productivityFigures,
  reactions,
  responses,
  shortest,
} from './measures'

/**
 * Times here are in milliseconds, as they are compared with the results of Date.parse.
 */
const hour = day / 24
const maxDays = 3660

/**
 * A new entry serves both the chart and the agent table. Each calculation is also called for time
 * slots without chats, so it must cope with an empty list. The isTime mark matters to the agent
 * table, which then formats the value as a clock time; the chart sends plain numbers.
 */
const charts = new Map<unknown, { title: string; isTime?: boolean; of: (chats: Chat[]) => number }>([
  ['total-conversations', { title: 'Total_conversations', of: (chats) => chats.length }],
  ['total-messages', { title: 'Total_messages', of: messageCount }],
  ['avg-chat-duration', { title: 'Avg_chat_duration', isTime: true, of: (chats) => average(durations(chats)) }],
  [
    'avg-first-response-time',
    { title: 'Avg_first_response_time', isTime: true, of: (chats) => average(firstResponses(chats)) },
  ],
  [
    'best_first_response_time',
    { title: 'Best_first_response_time', isTime: true, of: (chats) => shortest(firstResponses(chats)) },
  ],
  ['avg-response-time', { title: 'Avg_response_time', isTime: true, of: (chats) => average(responses(chats)) }],
  ['avg-reaction-time', { title: 'Avg_reaction_time', isTime: true, of: (chats) => average(reactions(chats)) }],
])

const dayName = new Intl.DateTimeFormat('en', { month: 'short', day: 'numeric', timeZone: 'UTC' })

/** The figures of a range of days. */
export const registerAnalytics = (server: Server) => {
  /** The range names the midnights, on the caller's clock, with which its first and its last day begin. */
  const read = (caller: Caller, query: unknown) => {
    caller.requirePermission('view-livechat-analytics')
    check(query, 'object')
    const { daterange, chartOptions, analyticsOptions } = query
    const option = chartOptions ?? analyticsOptions
    check(daterange, 'object')
    check(option, 'object')
    const [from, to] = [daterange.from, daterange.to].map((text) => Date.parse(String(text)))
    // Both ends count: midnight of 1 March to midnight of 3 March is 2 days apart and gives 3.
    // Rounding absorbs the hour that a clock change adds or takes away. A range that ends before
    // it begins gives 0.
    const days = Math.max(0, Math.round((to - from) / day) + 1)
    // Written as a negation because an unreadable date makes days NaN, for which every comparison
    // is false; days > maxDays would let it pass. The limit also bounds the number of slots in a
    // chart.
    if (!(days <= maxDays)) throw new ServerError('Invalid_dates', 'Invalid dates')
    return { from, days, option: option.value, chats: chatsBetween(server, new Date(from), new Date(to + day)) }
  }

  const requireChart = (option: unknown) => {
    if (!charts.has(option)) throw new ServerError(400, 'Unknown chart')
    return charts.get(option)!
  }

  server.method('livechat:getAnalyticsOverviewData', function (query) {
    const { days, option, chats } = read(this, query)
    if (option === 'productivity') return figures(productivityFigures(chats))
    // An empty range has 0 days, so the divisor falls back to 1. Seven chats in two days give
    // '3.5'.
    return figures({ ...conversationFigures(chats), Conversations_per_day: (chats.length / (days || 1)).toFixed(1) })
  })

  server.method('livechat:getAnalyticsChartData', function (query) {
    const { from, days, option, chats } = read(this, query)
    const chart = requireChart(option)
    // A single day is split into 24 hours, and a longer range into its days.
    const [length, step] = days === 1 ? [24, hour] : [days, day]
    const slots = Array.from({ length }, (_, slot) => slot)
    // Counted from the start of the range and not from UTC midnight. On a single day, a chat begun
    // 13 hours and 20 minutes after the start falls into slot 13; in a longer range, one begun
    // after 26 hours falls into slot 1.
    const slotOf = ({ room }: Chat) => Math.floor((room.ts!.getTime() - from) / step)
    return {
      chartLabel: chart.title,
      // The caller's noon falls on the same date in UTC.
      dataLabels: slots.map((slot) => (days === 1 ? `${slot}:00` : dayName.format(from + (slot + 0.5) * day))),
      dataPoints: slots.map((slot) => chart.of(chats.filter((chat) => slotOf(chat) === slot))),
    }
  })

  server.method('livechat:getAgentOverviewData', function (query) {
    const { option, chats } = read(this, query)
    const { title, isTime, of } = requireChart(option)
    return {
      head: [{ name: 'Agent' }, { name: title }],
      data: groupChats(chats, ({ servedBy }) => servedBy?.username).map((agent) => ({
        name: agent.name,
        value: isTime ? clockTime(of(agent.chats)) : of(agent.chats),
      })),
    }
  })
}

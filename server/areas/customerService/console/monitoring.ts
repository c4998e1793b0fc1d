/*
 * Answers the requests of the real-time dashboards. `dashboard` does what the paths share: it
 * checks the permission, reads the time range and measures the chats, so that each callback only
 * turns chats into an answer. `totalizers` goes through it too and wraps its figures as a list of
 * titles and values. Everything is worked out anew on each request.
 */
import type { Server } from '../../../core/server'
import { type LivechatRoom, tables } from '../tables'
import {
  average,
  type Chat,
  chatsBetween,
  clockTime,
  conversationFigures,
  durations,
  figures,
  groupChats,
  longest,
  productivityFigures,
  reactions,
  responses,
  sum,
} from './measures'

/**
 * A chat that is open but has no agent counts in neither number. The `charts/chats` answer adds it
 * as `queued`, and there the three numbers add up to all chats.
 */
const byState = (chats: Chat[]) => ({
  open: chats.filter(({ room }) => room.open && room.servedBy).length,
  closed: chats.filter(({ room }) => !room.open).length,
})

const statesPer = (chats: Chat[], nameOf: (room: LivechatRoom) => string | undefined) =>
  Object.fromEntries(groupChats(chats, nameOf).map((group) => [group.name, byState(group.chats)]))

const spread = (times: (number | undefined)[]) => ({ avg: average(times), longest: longest(times) })

const agentOf = ({ servedBy }: LivechatRoom) => servedBy?.username

/** The figures of one day, as it goes on. */
export const registerMonitoring = (server: Server) => {
  const dashboard = (path: string, answer: (chats: Chat[]) => object) =>
    server.rest('GET', `livechat/analytics/dashboards/${path}`, (request) => {
      request.requirePermission('view-livechat-real-time-monitoring')
      // A missing parameter falls back to the start of 1970, so leaving out `start` takes in all
      // chats before `end`.
      const [start, end] = ['start', 'end'].map((name) => new Date(request.query.get(name) ?? 0))
      return answer(chatsBetween(server, start, end))
    })

  const totalizers = (name: string, values: (chats: Chat[]) => Record<string, string | number>) =>
    dashboard(`${name}-totalizers`, (chats) => ({ totalizers: figures(values(chats)) }))

  totalizers('conversation', (chats) => ({
    ...conversationFigures(chats),
    Total_visitors: new Set(chats.map(({ room }) => room.v._id)).size,
  }))
  totalizers('productivity', productivityFigures)
  // A chat counts as abandoned when it was closed before anybody but the visitor had written in
  // it.
  totalizers('chats', (chats) => ({
    Total_abandoned_chats: chats.filter(({ room, reaction }) => !room.open && reaction === undefined).length,
    Avg_chat_duration: clockTime(average(durations(chats))),
  }))
  // Chats that nobody serves drop out in the grouping. If one agent had chats of 100 and 200
  // seconds and another had one of 60, the service times are 300 and 60, with an average of
  // 00:03:00, and the 1.5 chats per agent are rounded to 2.
  totalizers('agents-productivity', (chats) => {
    const agents = groupChats(chats, agentOf)
    return {
      Avg_chats_per_agent: average(agents.map((agent) => agent.chats.length)),
      Avg_of_service_time: clockTime(average(agents.map((agent) => sum(durations(agent.chats))))),
    }
  })

  dashboard('charts/chats', (chats) => ({
    ...byState(chats),
    queued: chats.filter(({ room }) => room.open && !room.servedBy).length,
  }))
  dashboard('charts/chats-per-agent', (chats) => statesPer(chats, agentOf))
  // Chats whose department can't be found are left out, and departments that share a name share
  // one entry.
  dashboard('charts/chats-per-department', (chats) =>
    statesPer(chats, ({ departmentId = '' }) => tables(server).departments.findOne(departmentId)?.name),
  )
  dashboard('charts/timings', (chats) => ({
    reaction: spread(reactions(chats)),
    response: spread(responses(chats)),
    chatDuration: spread(durations(chats)),
  }))
  dashboard('charts/agents-status', () => {
    const count = (selector = {}) => server.data.users.find({ roles: 'livechat-agent', ...selector }).length
    const [available, away, busy] = ['online', 'away', 'busy'].map((status) =>
      count({ status, statusLivechat: 'available' }),
    )
    // What remains counts as offline, including agents who are online but not available for
    // livechat. With 5 agents, of whom 2 are available and 1 is away, it is 2.
    return { available, away, busy, offline: count() - available - away - busy }
  })
}

/*
 * Reports figures about the server to holders of view-statistics. A report is gathered anew for
 * each request, by counting records in the tables and by asking Node for facts about the process
 * and the machine. Nothing is cached, so the cost grows with the number of records. The list of
 * instances, in contrast, is made once when the module loads.
 */
import os from 'node:os'
import type { Statistics } from '../../client/admin/info/statistics'
import type { Selector } from '../../client/platform/store/selector'
import type { Server } from '../core/server'
import { ago, day } from '../sample/time'
import { integrationCounts } from './integrations/tables'
import { uploads } from './uploads'

export const permissions = {
  'view-statistics': ['admin'],
}

/** The stand-in is one process. It reports two, so that there is something to show. */
const instances = [1, 2].map((number) => ({
  address: `10.0.0.${number}:3000`,
  broadcastAuth: true,
  currentStatus: { connected: true, retryCount: 0, status: 'connected' },
  instanceRecord: { _id: `instance-${number}`, pid: 4100 + number, _createdAt: ago(3 * day), _updatedAt: ago(0) },
}))

const gather = (server: Server): Statistics => {
  const { data } = server
  // Without a selector all users are counted. The same holds for rooms and messages below.
  const users = (selector?: Selector) => data.users.find(selector).length
  const rooms = (selector?: Selector) => data.rooms.find(selector).length
  // Adds up the msgs counters of the rooms and does not read the messages, so the selector picks
  // rooms. A room without a counter adds 0: counters of 5, none and 7 give 12.
  const messages = (selector?: Selector) => data.rooms.find(selector).reduce((sum, { msgs = 0 }) => sum + msgs, 0)
  // Unfinished uploads are left out of both the number and the total size.
  const files = uploads(server).find({ complete: true })
  // Active and non-active users add up to the total, because $ne also matches users with no active
  // field. Room counts may overlap, as a discussion is counted by its prid and also by its type.
  // Threads are found by the presence of tcount, which is removed, not set to 0, when the last
  // reply goes.
  return {
    version: 'stand-in',
    uniqueId: 'stand-in',
    installedAt: ago(400 * day).toISOString(),
    instanceCount: instances.length,
    oplogEnabled: true,
    migration: { version: 1, lockedAt: ago(3 * day).toISOString() },
    process: { uptime: process.uptime(), pid: process.pid, nodeVersion: process.version },
    os: {
      type: os.type(),
      platform: os.platform(),
      arch: os.arch(),
      release: os.release(),
      uptime: os.uptime(),
      loadavg: os.loadavg(),
      totalmem: os.totalmem(),
      freemem: os.freemem(),
      cpus: os.cpus(),
    },
    mongoVersion: 'none',
    mongoStorageEngine: 'memory',
    totalUsers: users(),
    activeUsers: users({ active: true }),
    appUsers: users({ type: 'app' }),
    nonActiveUsers: users({ active: { $ne: true } }),
    totalConnectedUsers: users({ status: { $ne: 'offline' } }),
    onlineUsers: users({ status: 'online' }),
    awayUsers: users({ status: 'away' }),
    offlineUsers: users({ status: 'offline' }),
    totalRooms: rooms(),
    totalChannels: rooms({ t: 'c' }),
    totalPrivateGroups: rooms({ t: 'p' }),
    totalDirect: rooms({ t: 'd' }),
    totalLivechat: rooms({ t: 'l' }),
    totalDiscussions: rooms({ prid: { $exists: true } }),
    totalThreads: data.messages.find({ tcount: { $exists: true } }).length,
    totalMessages: messages(),
    totalChannelMessages: messages({ t: 'c' }),
    totalPrivateGroupMessages: messages({ t: 'p' }),
    totalDirectMessages: messages({ t: 'd' }),
    totalLivechatMessages: messages({ t: 'l' }),
    uploadsTotal: files.length,
    uploadsTotalSize: files.reduce((sum, { size }) => sum + size, 0),
    integrations: integrationCounts(server),
  }
}

export const register = (server: Server) => {
  server.rest('GET', 'statistics', (request) => {
    // Checked before gathering, so a refused request costs no counting.
    request.requirePermission('view-statistics')
    return gather(server)
  })

  server.method('instances/get', function () {
    this.requirePermission('view-statistics')
    // The times inside stay as they were at load and do not move between calls.
    return instances
  })
}

/*
 * Records who has read which message, and clears the `unread` mark once the other members have
 * caught up. The mark is set at posting, and a subscription's later `ls` drives the rest.
 */
import type { MessageRecord } from '../../client/foundation/data/records'
import { perServer } from '../core/area'
import { check } from '../core/check'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { Table } from '../core/table'

export const settings = [
  publicSettings('Message > Read_Receipts', {
    Message_Read_Receipt_Enabled: false,
    Message_Read_Receipt_Store_Users: { value: false, enabledBy: 'Message_Read_Receipt_Enabled' },
  }),
]

const readings = perServer(() => new Table<{ _id: string; messageId: string; userId: string; ts: Date }>('messageId'))

/** The sample's messages were never recorded as read, so the members' last visits stand in. */
const readingsOf = (server: Server, { _id: messageId, rid, ts, unread }: MessageRecord) => {
  const recorded = readings(server).find({ messageId })
  // For a message still marked, an empty list means that nobody has read it, so the estimate below
  // must not be used.
  if (unread || recorded.length > 0) return recorded
  return server.data.subscriptions.find({ rid, ls: { $gte: ts } }).map(({ u, ls }) => ({ userId: u._id, ts: ls! }))
}

export const register = (server: Server) => {
  const { data } = server

  server.hooks.on('beforeMessagePosted', (draft) => {
    if (data.setting('Message_Read_Receipt_Enabled')) draft.unread = true
  })

  data.subscriptions.onChange((action, { rid, u, ls }, before) => {
    // Only a forward move of `ls` counts; a missing earlier value counts as 0.
    if (action !== 'updated' || !ls || ls <= (before?.ls ?? 0)) return
    for (const { _id: messageId, ts, u: sender } of data.messages.find({ rid, unread: true, ts: { $lte: ls } })) {
      const reading = { messageId, userId: u._id }
      // The first reading stays, so later visits do not move its time.
      if (!readings(server).findOne(reading)) readings(server).insert({ ...reading, ts: ls })
      // With a message from 10:00 and members last there at 10:05 and 9:50, the mark stays. The
      // sender is not counted.
      const isBehind = data.subscriptions.find({ rid, 'u._id': { $ne: sender._id } }).some(({ ls }) => !ls || ls < ts)
      if (!isBehind) data.messages.update(messageId, { $unset: { unread: 1 } })
    }
  })

  server.method('getReadReceipts', function (query) {
    this.requireUser()
    check(query, 'object')
    const message = data.messages.require('message', query.messageId)
    this.requireRoom(message.rid)
    // Readings are recorded regardless of this setting, which decides only whether they are shown.
    if (!data.setting('Message_Read_Receipt_Store_Users')) return []
    return readingsOf(server, message).map(({ userId, ts }) => {
      const { username, name } = data.users.findOne(userId) ?? {}
      return { user: { username, name }, ts }
    })
  })
}

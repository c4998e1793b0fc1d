import { perServer } from '../core/area'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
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

export const register = (server: Server) => {
  const { data } = server

  server.hooks.on('beforeMessagePosted', (draft) => {
    if (data.setting('Message_Read_Receipt_Enabled')) draft.unread = true
  })

  data.subscriptions.onChange((action, { rid, u, ls }, before) => {
    if (action !== 'updated' || !ls || ls <= (before?.ls ?? 0)) return
    for (const { _id: messageId, ts, u: sender } of data.messages.find({ rid, unread: true, ts: { $lte: ls } })) {
      const reading = { messageId, userId: u._id }
      if (!readings(server).findOne(reading)) readings(server).insert({ ...reading, ts: ls })
      const isBehind = data.subscriptions.find({ rid, 'u._id': { $ne: sender._id } }).some(({ ls }) => !ls || ls < ts)
      if (!isBehind) data.messages.update(messageId, { $unset: { unread: 1 } })
    }
  })

  server.method('getReadReceipts', function (query) {
    this.requireUser()
    check(query, 'object')
    const { messageId } = query
    check(messageId, 'string')
    const message = data.messages.findOne(messageId)
    if (!message) throw new ServerError('error-invalid-message', 'Invalid message')
    this.requireRoom(message.rid)
    if (!data.setting('Message_Read_Receipt_Store_Users')) return []
    return readings(server)
      .find({ messageId })
      .map(({ userId, ts }) => {
        const { username, name } = data.users.findOne(userId) ?? {}
        return { user: { username, name }, ts }
      })
  })
}

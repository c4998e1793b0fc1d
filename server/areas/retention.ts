/*
 * Declares the settings of the retention policy and lets permitted users clear a room's history by
 * hand. One method selects messages by time, author and kind and deletes their uploaded files. It
 * then either leaves the messages in place with a note or removes them and tells the room.
 */
import { uploadPath } from '../chat/files'
import { recountMessages } from '../chat/messages'
import { check, checkArrayOf } from '../core/check'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

/**
 * Spread into every setting below except the switch that it names, tying them all to that switch.
 */
const on = { enabledBy: 'RetentionPolicy_Enabled' } as const

/** The policy is only shown: the stand-in prunes nothing by itself. */
export const settings = [
  publicSettings('RetentionPolicy', {
    RetentionPolicy_Enabled: false,
    RetentionPolicy_AppliesToChannels: { value: false, ...on },
    RetentionPolicy_MaxAge_Channels: { value: 30, ...on },
    RetentionPolicy_AppliesToGroups: { value: false, ...on },
    RetentionPolicy_MaxAge_Groups: { value: 30, ...on },
    RetentionPolicy_AppliesToDMs: { value: false, ...on },
    RetentionPolicy_MaxAge_DMs: { value: 30, ...on },
    RetentionPolicy_ExcludePinned: { value: false, ...on },
    RetentionPolicy_FilesOnly: { value: false, ...on },
  }),
]

export const permissions = {
  'clean-channel-history': ['admin', 'owner'],
  'edit-room-retention-policy': ['admin'],
}

export const register = (server: Server) => {
  const { data } = server

  server.method('cleanRoomHistory', function (request) {
    check(request, 'object')
    const { roomId, oldest, latest, inclusive, limit, excludePinned, ignoreDiscussion, filesOnly, fromUsers } = request
    const rid = this.requireRoom(roomId)._id
    // Checked for this very room, so an owner can clear the rooms he owns without holding the
    // right elsewhere.
    this.requirePermission('clean-channel-history', rid)
    check(oldest, 'date')
    check(latest, 'date')
    check(limit, 'number')
    check(excludePinned, 'boolean')
    check(ignoreDiscussion, 'boolean')
    checkArrayOf(fromUsers, 'string')

    // The flag decides whether messages sent exactly at either bound are included. The same range
    // goes to the clients below, so both sides cut at the same points.
    const ts: Record<string, Date> = inclusive ? { $gte: oldest, $lte: latest } : { $gt: oldest, $lt: latest }
    const selector: Record<string, unknown> = { rid, ts }
    if (excludePinned) selector.pinned = { $ne: true }
    if (ignoreDiscussion) selector.drid = { $exists: false }
    if (fromUsers.length > 0) selector['u.username'] = { $in: fromUsers }
    if (filesOnly) selector['attachments.type'] = 'file'
    // Oldest first, so that a limit smaller than the number of matches takes the oldest ones.
    const found = data.messages.find(selector, { sort: { ts: 1 }, limit })

    // Uploads go in both modes, and before the records change, because the path is derived from
    // the file on the message.
    for (const { file } of found) if (file) server.files.delete(uploadPath(file))
    // The messages survive, with the note in place of their attachments. As the note has no type,
    // a second run with filesOnly does not match them again.
    if (filesOnly) {
      const attachments = [{ color: 'danger', text: 'File removed by prune' }]
      for (const { _id } of found) data.messages.update(_id, { $set: { attachments }, $unset: { file: 1 } })
    } else if (found.length > 0) {
      // Clients hear of it once, not message by message.
      const gone = new Set(found.map(({ _id }) => _id))
      // Unfiltered on purpose: fill receives the whole table, so the messages of all other rooms
      // must be in the list too.
      data.messages.fill(data.messages.find().filter(({ _id }) => !gone.has(_id)))
      server.notifyRoom(rid, 'deleteMessageBulk', { rid, ts, excludePinned, ignoreDiscussion, users: fromUsers })
      recountMessages(data, rid, found.length)
    }
    return found.length
  })
}

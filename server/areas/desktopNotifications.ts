/*
 * Listens for posted messages and notifies the other members of the room, with a desktop
 * notification, a sound or both. For each subscription it first drops members who have switched
 * notifications off or ignore the sender, then asks wants about each kind separately. System
 * messages notify nobody.
 */
import type { MessageRecord, SubscriptionRecord } from '../../client/foundation/data/records'
import { isSystemMessage } from '../chat/messages'
import type { Server } from '../core/server'

type Kind = 'desktopNotifications' | 'audioNotifications'

/**
 * In a direct chat each message counts as addressed. Elsewhere it takes a mention of the member,
 * or of "all" or "here" unless the member has muted group mentions.
 */
const isAddressed = ({ mentions = [] }: MessageRecord, { t, u, muteGroupMentions }: SubscriptionRecord) =>
  t === 'd' || mentions.some(({ _id }) => _id === u._id || (!muteGroupMentions && ['all', 'here'].includes(_id)))

/** Tells the members of a room about each new message, as far as they have asked for it. */
export const register = (server: Server) => {
  const { data } = server

  /** The room's own choice comes first, then the user's, then the server's default. */
  const wants = (kind: Kind, message: MessageRecord, subscription: SubscriptionRecord) => {
    // Empty values and 'default' pass the question on to the next level. With 'default' in the
    // room, 'mentions' for the user and 'all' on the server, the result is 'mentions'.
    const choice = [
      subscription[kind],
      data.users.findOne(subscription.u._id)?.settings?.preferences?.[kind],
      data.setting(`Accounts_Default_User_Preferences_${kind}`),
    ].find((value) => value && value !== 'default')
    // Values other than these two mean no notification.
    return choice === 'all' || (choice === 'mentions' && isAddressed(message, subscription))
  }

  server.hooks.on('messagePosted', (message) => {
    // This t is the type of the message, while room.t below is the type of the room.
    const { _id, rid, msg, t, u: sender } = message
    const room = data.rooms.findOne(rid)
    if (!room || isSystemMessage(message)) return
    const payload = { _id, rid, sender: { username: sender.username }, type: room.t, name: room.name }
    // The real name needs both the setting and a sender who has one; otherwise the username is
    // shown.
    const from = (data.setting('UI_Use_Real_Name') ? sender.name : undefined) || sender.username || ''
    const words =
      room.t === 'd' ? { title: from, text: msg } : { title: `#${room.fname || room.name}`, text: `${from}: ${msg}` }

    // The sender has a subscription too, and is left out here so as not to be told of their own
    // message.
    for (const subscription of data.subscriptions.find({ rid, 'u._id': { $ne: sender._id } })) {
      const { u, disableNotifications, ignored, desktopNotificationDuration: duration } = subscription
      if (disableNotifications || ignored?.includes(sender._id)) continue
      if (wants('desktopNotifications', message, subscription)) {
        server.notifyUser(u._id, 'notification', { ...words, duration, payload: { ...payload, message: { msg, t } } })
      }
      if (wants('audioNotifications', message, subscription)) server.notifyUser(u._id, 'audioNotification', { payload })
    }
  })
}

/*
 * Watches messages, rooms, memberships and users, and calls the outgoing webhooks that wait for
 * what has happened. Each listener reduces a change to an event name with its user, room and
 * message, and hands it to `happened`. That function takes the enabled webhooks of the event and
 * filters them by channel and trigger words, as far as the event uses these.
 */
import type { MessageRecord, RoomRecord } from '../../../client/foundation/data/records'
import { outgoingEvent } from '../../../client/integrations/records'
import type { Server } from '../../core/server'
import { callWebhook } from './calling'
import { allOfType } from './checks'
import { destinations } from './posting'
import { type Webhook, webhooks } from './tables'

const listensOn = ({ channel, username }: Webhook, { t, name, usernames = [] }: RoomRecord) => {
  const partners = usernames.includes(username) ? usernames.map((partner) => `@${partner}`) : []
  const names = [allOfType[t], ...(t === 'd' ? partners : [`#${name}`])]
  return destinations(channel).some((destination) => names.includes(destination))
}

const isTriggeredBy = ({ triggerWords = [], triggerWordAnywhere, runOnEdits }: Webhook, message: MessageRecord) => {
  // An edited message counts only for webhooks that run on edits, even if the edit has just added
  // the trigger word.
  if (message.editedAt && !runOnEdits) return false
  const lines = message.msg.split('\n')
  const found = (word: string) =>
    lines.some((line) => (triggerWordAnywhere ? line.includes(word) : line.startsWith(word)))
  // No trigger words means that every message triggers. Otherwise one word on one line is enough:
  // "!echo" is found at the start of a second line too.
  return triggerWords.length === 0 || triggerWords.some((word) => found(word.trim()))
}

/** Calls the outgoing webhooks when their events happen. */
export const watchEvents = (server: Server) => {
  const { data } = server

  const happened = (event: string, user?: { username?: string }, rid?: string, message?: MessageRecord) => {
    const { use } = outgoingEvent(event)
    for (const webhook of webhooks(server).find({ event, enabled: true })) {
      const room = rid ? data.rooms.findOne(rid) : undefined
      // An event that uses channels needs a room that still exists and that the webhook listens
      // on.
      if (use.channel && !(room && listensOn(webhook, room))) continue
      if (use.triggerWords && !isTriggeredBy(webhook, message!)) continue
      callWebhook(server, webhook, {
        channel_id: rid,
        channel_name: room?.name,
        user_name: user?.username,
        message_id: message?._id,
        text: message?.msg,
      })
    }
  }

  const written = (message: MessageRecord) => {
    // What a webhook has posted triggers none, or an answer would be answered for ever.
    if (!message.t && !message.bot) happened('sendMessage', message.u, message.rid, message)
  }

  server.hooks.on('messagePosted', (message) => {
    // A message with a file can raise two events, first as a message and then as an upload.
    written(message)
    if (message.file) happened('fileUploaded', message.u, message.rid, message)
  })
  data.messages.onChange((action, message, before) => {
    // Pinning or starring updates a message as well, so only a changed text counts as written
    // again.
    if (action === 'updated' && message.msg !== before?.msg) written(message)
  })
  data.rooms.onChange((action, room, before) => {
    if (action === 'inserted' && ['c', 'p'].includes(room.t)) happened('roomCreated', room.u, room._id)
    // Comparing with the former record keeps later updates of an archived room from raising the
    // event again.
    if (action === 'updated' && room.archived && !before?.archived) happened('roomArchived', undefined, room._id)
  })
  data.subscriptions.onChange((action, { u, rid }) => {
    if (action !== 'updated') happened(action === 'inserted' ? 'roomJoined' : 'roomLeft', u, rid)
  })
  data.users.onChange((action, user) => {
    if (action === 'inserted') happened('userCreated', user)
  })
}

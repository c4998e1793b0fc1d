/*
 * Turns the destinations a webhook names into rooms, and posts an outside system's payload to each
 * of them. roomsOf resolves a comma-separated channel list to room records, which postPayload
 * takes together with the poster's account. An unknown destination throws during resolving, before
 * postPayload has anything to work on. The splitting of the list is shared with the matching of
 * outgoing webhooks.
 */
import type { RoomRecord, UserRecord } from '../../../client/foundation/data/records'
import { defaultUsername } from '../../../client/integrations/records'
import { postMessage } from '../../chat/messages'
import { directRoom } from '../../chat/rooms'
import { createUser } from '../../chat/users'
import { checkArrayOf, checkOptional } from '../../core/check'
import { invalid, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import type { Webhook } from './tables'

/** The server's own bot gets its account when it is first needed. */
export const requirePoster = (server: Server, username = '') => {
  const user = server.data.users.findOne({ username })
  if (user) return user
  // An unknown name other than the default is refused, so a mistyped poster creates no account.
  if (username !== defaultUsername) throw invalid('user')
  return createUser(server, { username, name: 'Vylo Bot', type: 'bot', roles: ['bot'] })
}

export const destinations = (channel = '') => channel.split(',').map((name) => name.trim())

/** The room of "#name", or the user of "@name". */
export const requireDestination = ({ data }: Server, destination: string) => {
  const name = destination.slice(1)
  const room = destination.startsWith('#') ? data.rooms.findOne({ name }) : undefined
  const user = destination.startsWith('@') ? data.users.findOne({ username: name }) : undefined
  if (!room && !user) throw invalid('room')
  return { room, user }
}

export const roomsOf = (server: Server, poster: UserRecord, channel?: string) =>
  destinations(channel).map((destination) => {
    const { room, user } = requireDestination(server, destination)
    // Without a room there must be a user, or requireDestination would have thrown. The message
    // then goes to the poster's direct room with that user.
    return room ?? directRoom(server, poster, user!)
  })

/** Posts what an outside system has sent. Returns the messages. */
export const postPayload = (
  server: Server,
  webhook: Webhook,
  poster: UserRecord,
  rooms: RoomRecord[],
  { text, username, icon_emoji, icon_url, attachments = [] }: Record<string, unknown>,
) => {
  checkOptional(text, 'string')
  checkOptional(username, 'string')
  checkOptional(icon_emoji, 'string')
  checkOptional(icon_url, 'string')
  checkArrayOf(attachments, 'object')
  // Attachments alone are enough, and an empty text counts as no text.
  if (!text && attachments.length === 0) throw new ServerError(400, 'The message is empty')
  return rooms.map((room) =>
    postMessage(server, {
      rid: room._id,
      u: poster,
      msg: text ?? '',
      alias: username ?? webhook.alias,
      emoji: icon_emoji ?? webhook.emoji,
      avatar: icon_url ?? webhook.avatar,
      attachments,
      bot: { i: webhook._id },
      groupable: false,
    }),
  )
}

/*
 * Keeps the live broadcasts of rooms and takes in their media over a web socket. A user first
 * links the streaming account, then livestreamGet creates a broadcast with ids for its stream and
 * its socket. The socket marks the stream active once a recording starts to arrive, and the client
 * moves the status forward step by step. Both live in one table per server.
 */
import { randomUUID } from 'node:crypto'
import { perServer } from '../../core/area'
import type { Caller } from '../../core/caller'
import { check } from '../../core/check'
import { invalid, notAllowed } from '../../core/errors'
import { signedInPage } from '../../core/replies'
import type { Server } from '../../core/server'
import { Table } from '../../core/table'

/**
 * The client gets all three ids: _id for status changes, streamId to ask whether media arrives,
 * and socketId for the address to which it sends the recording.
 */
interface Broadcast {
  _id: string
  streamId: string
  socketId: string
  userId: string
  status: string
  /** Whether a recording has arrived on the media socket. */
  active: boolean
}

/** The status that a broadcast must have before it takes the next. */
const before: Record<string, string> = { testing: 'ready', live: 'testing', complete: 'live' }

/**
 * Eight hex digits, so the first four bytes of a recording.
 */
const WEBM_SIGNATURE = '1a45dfa3'

export const broadcasts = perServer(() => new Table<Broadcast>())

export const registerBroadcasts = (server: Server) => {
  const { data } = server
  const table = broadcasts(server)

  // Finds a broadcast of the caller by either id. One that belongs to somebody else gives the same
  // error as one that doesn't exist.
  const find = (caller: Caller, argument: unknown, key: 'broadcastId' | 'streamId' = 'broadcastId') => {
    check(argument, 'object')
    const id = argument[key]
    check(id, 'string')
    const found = table.findOne({ [key === 'streamId' ? key : '_id']: id, userId: caller.requireUser()._id })
    if (!found) throw notAllowed()
    return found
  }

  server.route('GET', '/api/v1/livestream/oauth', (request) => {
    // The browser opens this address as a page, so the user comes from the query and the token
    // from a cookie.
    request.authenticate(request.query.get('userId'), request.cookie('pn_token'))
    // An empty object is enough, as livestreamGet only tests that the field is there.
    data.users.update(request.requireUser()._id, { $set: { 'settings.livestream': {} } })
    return signedInPage()
  })

  server.method('livestreamGet', function (argument) {
    check(argument, 'object')
    const user = this.requirePermission('edit-room', this.requireRoom(argument.rid)._id)
    if (!data.setting('Broadcasting_enabled') || !user.settings?.livestream) throw notAllowed()
    const ids = { streamId: randomUUID(), socketId: randomUUID() }
    const { _id } = table.insert({ ...ids, userId: user._id, status: 'ready', active: false })
    return { id: ids.socketId, stream: { id: ids.streamId }, broadcast: { id: _id } }
  })

  server.socket('/stand-in/media/:socketId', (socket, { socketId }) => {
    if (!table.findOne({ socketId })) return socket.close()
    let start = ''
    socket.on('message', (chunk: Buffer) => {
      // With eight digits collected the answer is settled, so later chunks are ignored. A stream
      // that began with other bytes stays inactive.
      if (start.length >= WEBM_SIGNATURE.length) return
      // The signature may arrive in pieces: a chunk of one byte and then one of three give "1a"
      // and "45dfa3". At most four bytes of each chunk are needed.
      start += chunk.toString('hex', 0, 4)
      if (start.startsWith(WEBM_SIGNATURE)) table.update({ socketId }, { $set: { active: true } })
    })
    socket.on('close', () => table.update({ socketId }, { $set: { active: false } }))
  })

  server.method('livestreamStreamStatus', function (argument) {
    return find(this, argument, 'streamId').active ? 'active' : 'inactive'
  })

  server.method('getBroadcastStatus', function (argument) {
    return find(this, argument).status
  })

  for (const name of ['setLivestreamStatus', 'setBroadcastStatus'] as const) {
    server.method(name, function (argument) {
      const broadcast = find(this, argument)
      const { status } = argument as { status: unknown }
      check(status, 'string')
      // The status moves only from ready to testing, live and complete, without skipping or going
      // back. An unknown status, or ready itself, has no entry in the table and is refused.
      if (before[status] !== broadcast.status) throw invalid('status')
      table.update(broadcast._id, { $set: { status } })
    })
  }
}

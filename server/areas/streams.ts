import type { Caller } from '../core/caller'
import type { Server } from '../core/server'

/** The events of a room or a user are named "<id>/<event>". */
const split = (eventName: string) => {
  const slash = eventName.indexOf('/')
  return { owner: eventName.slice(0, slash), event: eventName.slice(slash + 1) }
}

/** Whom and which room a client's signal names. Its receiver must be able to rely on both. */
const signalOf = (event: string, [, signal]: unknown[]): { from?: unknown; rid?: unknown } => {
  const { from, room, userId, roomId } = Object(signal)
  if (event === 'otr') return { from: userId, rid: roomId }
  return event === 'webrtc' ? { from, rid: room } : {}
}

/** The streams that many areas use. An area opens them to its own events with `server.streams.allow`. */
export const register = (server: Server) => {
  const { data } = server

  const shownName = ({ user }: Caller) =>
    data.setting('UI_Use_Real_Name') ? user?.name || user?.username : user?.username

  server.stream('notify-all', { listen: () => true })
  server.stream('notify-logged', { listen: (caller) => caller.requireUser() })

  server.stream('notify-room', {
    listen: (caller, eventName) => caller.requireRoom(split(eventName).owner),
    send: (caller, eventName, ...args) => {
      const { owner, event } = split(eventName)
      caller.requireMember(owner)
      // Typing may be reported only under the caller's own name.
      return event === 'typing' ? args[0] === shownName(caller) : signalOf(event, args).from === caller.userId
    },
  })

  server.stream('notify-user', {
    listen: (caller, eventName) => split(eventName).owner === caller.userId,
    send: (caller, eventName, ...args) => {
      const { owner, event } = split(eventName)
      const signal = signalOf(event, args)
      const { rid } = caller.requireMember(signal.rid)
      return signal.from === caller.userId && data.subscriptions.findOne({ rid, 'u._id': owner })
    },
  })

  /** Whether a call is announced by who has started it, and in its own room. */
  const isOwnCall = ({ user }: Caller, owner: string, [call]: unknown[]) => {
    const { rid, startedBy } = Object(call)
    return (
      rid === owner && (['_id', 'username', 'name'] as const).every((key) => Object(startedBy)[key] === user?.[key])
    )
  }

  /** Relayed to the members, on their "notify-user" stream. Only of signals does the sender get none back. */
  server.stream('notify-room-users', {
    send: (caller, eventName, ...args) => {
      const { owner, event } = split(eventName)
      caller.requireMember(owner)
      const { from, rid } = signalOf(event, args)
      const isOwnSignal = from === caller.userId && rid === owner
      const mayPass = event === 'vylo-call-started' ? isOwnCall(caller, owner, args) : event === 'e2ekeyRequest'
      if (!isOwnSignal && !mayPass) return false
      for (const { u } of data.subscriptions.find({ rid: owner })) {
        if (!isOwnSignal || u._id !== caller.userId) server.streams.emit('notify-user', `${u._id}/${event}`, args)
      }
      return true
    },
  })

  server.stream('room-messages', { listen: (caller, rid) => caller.requireRoom(rid) })
  server.stream('room-data-observer', { listen: (caller, rid) => caller.requireRoom(rid) })
  server.stream('roles', { listen: (caller) => caller.requireUser() })
}

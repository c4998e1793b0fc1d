import type { Caller } from '../caller'
import type { Server } from '../server'

/** Events of a room or of a person go by its id, a slash and their name. */
const split = (eventName: string) => {
  const slash = eventName.indexOf('/')
  return { owner: eventName.slice(0, slash), event: eventName.slice(slash + 1) }
}

export const streams = (server: Server) => {
  const { data } = server

  const shownName = ({ user }: Caller) =>
    data.setting('UI_Use_Real_Name') ? user?.name || user?.username : user?.username

  const meets = (caller: Caller, userId: string) =>
    data.subscriptions
      .find({ 'u._id': caller.userId })
      .some(({ rid }) => data.subscriptions.findOne({ rid, 'u._id': userId }))

  server.stream('notify-all', { listen: () => true })
  server.stream('notify-logged', { listen: (caller) => caller.requireUser() })

  server.stream('notify-room', {
    listen: (caller, eventName) => caller.requireRoom(split(eventName).owner),
    send: (caller, eventName, name) => {
      const { owner, event } = split(eventName)
      caller.requireMember(owner)
      // Nobody types in another's name.
      return event === 'typing' ? name === shownName(caller) : event === 'webrtc'
    },
  })

  server.stream('notify-user', {
    listen: (caller, eventName) => split(eventName).owner === caller.userId,
    send: (caller, eventName) => {
      const { owner, event } = split(eventName)
      return ['otr', 'webrtc'].includes(event) && meets(caller, owner)
    },
  })

  /** Reaches every other member as an event of their own. */
  server.stream('notify-room-users', {
    listen: () => false,
    send: (caller, eventName, ...args) => {
      const { owner, event } = split(eventName)
      caller.requireMember(owner)
      if (!['e2ekeyRequest', 'webrtc', 'vylo-call-started'].includes(event)) return false
      for (const { u } of data.subscriptions.find({ rid: owner })) {
        if (u._id !== caller.userId) server.notifyUser(u._id, event, ...args)
      }
      return true
    },
  })

  server.stream('room-messages', { listen: (caller, rid) => caller.requireRoom(rid) })
  server.stream('room-data-observer', { listen: (caller, rid) => caller.requireRoom(rid) })
  server.stream('roles', { listen: (caller) => caller.requireUser() })
  server.stream('apps', { listen: (caller) => caller.requireUser() })
  server.stream('importers', { listen: (caller) => caller.requirePermission('run-import') })
  server.stream('stdout', { listen: (caller) => caller.requirePermission('view-logs') })
  server.stream('integrationHistory', { listen: (caller) => caller.requirePermission('manage-outgoing-integrations') })
  for (const name of ['livechat-queue-stream', 'livechat-inquiry-data-observer']) {
    server.stream(name, { listen: (caller) => caller.requirePermission('view-l-room') })
  }
}

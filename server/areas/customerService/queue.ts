/*
 * Shows waiting visitors to the agents who may take them, by a publication, a stream and REST
 * lists. `mayTake` is the rule that these share, and it is asked again for each caller and
 * inquiry. Changes in the tables drive the live parts: a changed inquiry is told to those it
 * concerns, and a changed department link makes the publication go through the queue again.
 */
import type { Caller } from '../../core/caller'
import { paged } from '../../core/paging'
import type { Server } from '../../core/server'
import type { Action } from '../../core/table'
import { toldAs } from '../../core/table'
import { type InquiryRecord, tables } from './tables'

const queueStream = 'livechat-queue-stream'
const generalEvent = 'livechat-inquiry-queue-observer'

const isManager = (caller: Caller) => caller.hasPermission('view-livechat-rooms')

/** A department's queue is for its agents and the managers; a chat without a department is for every agent. */
export const mayTake = (server: Server, caller: Caller, { status, department }: InquiryRecord) =>
  status === 'queued' &&
  caller.hasPermission('view-l-room') &&
  (!department ||
    isManager(caller) ||
    tables(server).departmentAgents.findOne({ departmentId: department, agentId: caller.userId }) !== undefined)

const registerPublication = (server: Server) => {
  const { inquiries, departmentAgents } = tables(server)
  server.publish('livechat:inquiry', function () {
    if (!this.hasPermission('view-l-room')) return
    const isOffered = (inquiry: InquiryRecord) => mayTake(server, this, inquiry)
    const onChange = (listener: (action: Action, record: InquiryRecord, before: undefined) => void) => {
      // An inquiry that this caller may not take is passed on as removed, whatever happened to it.
      // When another agent takes a chat, its status is no longer 'queued', and so it vanishes from
      // this caller's list. The listener may also hear of the removal of an inquiry that it never
      // had.
      const tell = (action: Action, inquiry: InquiryRecord) =>
        listener(isOffered(inquiry) ? action : 'removed', inquiry, undefined)
      const stops = [
        inquiries.onChange(tell),
        departmentAgents.onChange(() => {
          // Joining or leaving a department changes what is on offer without any change to an
          // inquiry, so each queued one is told again, as updated or as removed.
          for (const inquiry of inquiries.find({ status: 'queued' })) tell('updated', inquiry)
        }),
      ]
      // Both listeners have to be stopped, or a caller who has left would go on being told.
      return (): undefined => {
        for (const stop of stops) stop()
      }
    }
    return {
      collection: 'parlonet_livechat_inquiry',
      table: { find: () => inquiries.find().filter(isOffered), onChange },
    }
  })
}

const registerStreams = (server: Server) => {
  const { inquiries, departments, departmentAgents } = tables(server)
  const listen = (caller: Caller) => caller.requirePermission('view-l-room')
  server.stream(queueStream, { listen })
  server.stream('livechat-inquiry-data-observer', { listen })

  /** Tells those to whom `offered` is, or was, on offer. */
  const tell = (type: string, inquiry: InquiryRecord, offered: InquiryRecord) => {
    // An inquiry without a department goes out on the event of every department besides the
    // general one, as agents may listen to just their own. With two departments that makes three
    // events.
    const ids = offered.department ? [offered.department] : departments.find().map(({ _id }) => _id)
    for (const event of [generalEvent, ...ids.map((id) => `${generalEvent}/${id}`)]) {
      // Listeners are tested against `offered`, not against the inquiry as it is now. Once taken,
      // it is no longer queued, and `mayTake` would turn away the very agents who must learn that
      // it is gone.
      server.streams.emit(queueStream, event, [{ ...inquiry, type }], (listener) => mayTake(server, listener, offered))
    }
  }

  inquiries.onChange((action, inquiry, before) => {
    if (action !== 'inserted') server.emit('livechat-inquiry-data-observer', inquiry._id, inquiry)
    // Those who could take it before hear first, then those who can take it now. When a chat moves
    // from orders to returns, the orders agents are told of the change and the returns agents get
    // 'added'. A new inquiry has no `before` and is only added.
    if (before) tell(toldAs(action), inquiry, before)
    const isNew = inquiry.status !== before?.status || inquiry.department !== before.department
    if (isNew) tell('added', inquiry, inquiry)
  })
  departmentAgents.onChange((_action, { agentId, departmentId }) =>
    server.notifyUser(agentId, 'departmentAgentData', { departmentId }),
  )
}

/** How agents learn of waiting visitors. Chats are never assigned here: agents pick them from the queue. */
export const registerQueue = (server: Server) => {
  const { data } = server
  const { inquiries, departments, departmentAgents } = tables(server)
  registerPublication(server)
  registerStreams(server)

  server.method('livechat:getRoutingConfig', function () {
    this.requireUser()
    return { showQueue: true, showQueueLink: true, previewRoom: true, returnQueue: true, enableTriggerAction: true }
  })

  server.rest('GET', 'livechat/inquiries.queued', (request) => {
    request.requirePermission('view-l-room')
    // The longest waiting come first.
    return { inquiries: inquiries.find({}, { sort: { ts: 1 } }).filter((one) => mayTake(server, request, one)) }
  })

  server.rest('GET', 'livechat/inquiries.getOne', (request) => {
    request.requirePermission('view-l-room')
    return { inquiry: inquiries.findOne({ rid: request.query.get('roomId') ?? '' }) }
  })

  server.rest('GET', 'livechat/queue', (request) => {
    // The setting opens the list to all who may view livechat rooms; otherwise it takes a
    // permission of its own.
    request.requirePermission(data.setting('Livechat_show_queue_list_link') ? 'view-l-room' : 'view-livechat-queue')
    const { agentId, departmentId, includeOfflineAgents } = Object.fromEntries(request.query)
    // A parameter that is missing or empty adds no condition, so without both all links are
    // listed.
    const links = departmentAgents.find({ ...(agentId && { agentId }), ...(departmentId && { departmentId }) })
    const entries = links.flatMap(({ agentId, departmentId }) => {
      // An agent whose user record is missing counts as offline, and so appears only when offline
      // agents are asked for.
      const { username, status = 'offline' } = data.users.findOne(agentId) ?? {}
      if (status === 'offline' && includeOfflineAgents !== 'true') return []
      // Chats are counted for each agent and department together, so an agent in two departments
      // has two entries with separate counts.
      const chats = data.rooms.find({ t: 'l', open: true, departmentId, 'servedBy._id': agentId }).length
      return { user: { username, status }, department: { name: departments.findOne(departmentId)?.name }, chats }
    })
    return paged(request, 'queue', entries, { chats: -1 })
  })
}

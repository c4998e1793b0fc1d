/*
 * Holds the life of a chat: opening, queueing, assigning, transferring and closing it, and what
 * the visitor is told on the way. The state is spread over three records that must move together:
 * the room with its servedBy, the memberships of the agents, and an inquiry that is 'queued' or
 * 'taken' while the chat is open. An opened chat starts as queued, assignChat takes it, the two
 * transfers to a queue put it back, and closeChat removes the inquiry. Queue positions are
 * computed from the queued inquiries each time and are not stored.
 */
import type { MessageRecord, UserRef } from '../../../client/foundation/data/records'
import type { Agent, QueueInfo, RoomEvent } from '../../../widget/server/records'
import { postSystemMessage } from '../../chat/messages'
import { addMember, createRoom, removeMember } from '../../chat/rooms'
import { userRef } from '../../chat/users'
import type { Server } from '../../core/server'
import { isOfficeOpen } from './console/officeHours'
import {
  type AgentRecord,
  type InquiryRecord,
  type LivechatRoom,
  type PageVisitRecord,
  tables,
  type VisitorRecord,
} from './tables'

/**
 * A fixed guess per chat: the third in a queue is told 3 * 120 = 360 seconds.
 */
const secondsPerChat = 120

/**
 * The type comes after the spread, so a selector cannot replace it and other kinds of room are
 * never returned.
 */
export const findChat = ({ data }: Server, selector: Record<string, unknown>) =>
  data.rooms.findOne({ ...selector, t: 'l' }) as LivechatRoom | undefined

export const findOpenChat = (server: Server, visitor: VisitorRecord) =>
  findChat(server, { 'v._id': visitor._id, open: true })

/** The agents who take chats now: those of a department, or all. */
export const availableAgents = (server: Server, departmentId?: string): AgentRecord[] => {
  // An agent who is away still counts, as only 'offline' is excluded.
  const agents = server.data.users.find({
    roles: 'livechat-agent',
    statusLivechat: 'available',
    status: { $ne: 'offline' },
  })
  const { departmentAgents } = tables(server)
  // A department needs a membership row for the agent; without a departmentId the whole list
  // passes.
  return agents.filter(({ _id }) => !departmentId || departmentAgents.findOne({ departmentId, agentId: _id }))
}

export const isOnline = (server: Server) =>
  server.data.setting('Livechat_enabled') === true && isOfficeOpen(server) && availableAgents(server).length > 0

/** What a visitor may know of an agent. */
export const agentInfo = ({ data }: Server, userId: string): Agent | undefined => {
  const user = data.users.findOne(userId)
  if (!user) return
  // The visitor still learns that there is an agent, but gets nothing that identifies them.
  if (!data.setting('Livechat_show_agent_info')) return { hiddenInfo: true }
  const emails = data.setting('Livechat_show_agent_email') ? user.emails : undefined
  return { ...userRef(user), status: user.status, emails }
}

export const tellVisitor = (server: Server, rid: string, event: RoomEvent) =>
  server.streams.emit('livechat-room', rid, [event])

/**
 * The oldest comes first, so ts decides the place in the queue. Whoever changes an inquiry's ts
 * moves the chat.
 */
export const queuedInquiries = (server: Server) =>
  tables(server).inquiries.find({ status: 'queued' }, { sort: { ts: 1 } })

/** Each department has a queue of its own. */
export const queueInfo = (server: Server, rid: string, queued = queuedInquiries(server)): QueueInfo | undefined => {
  const own = queued.find((inquiry) => inquiry.rid === rid)
  if (!own) return
  // Counts only inquiries of the same department, and those without one form a queue together.
  // With waiting chats of departments A, B and A, the last has spot 2 and an estimate of 240
  // seconds. The search by identity works because own was taken from the same list.
  const spot = queued.filter(({ department }) => department === own.department).indexOf(own) + 1
  const text = String(server.data.setting('Livechat_waiting_queue_message'))
  const message = text ? { text, user: { _id: 'parlonet', username: 'parlonet' } } : undefined
  return { spot, estimatedWaitTimeSeconds: spot * secondsPerChat, message }
}

/**
 * A caller with many chats to inform can pass the list once instead of having it read for each. A
 * chat that is not in the list gets no event.
 */
export const tellQueuePosition = (server: Server, rid: string, queued?: InquiryRecord[]) => {
  const data = queueInfo(server, rid, queued)
  if (data) tellVisitor(server, rid, { type: 'queueData', data })
}

/** A system message with fields that only this area knows. */
const postNote = (server: Server, rid: string, t: string, by: UserRef, fields: object) =>
  postSystemMessage(server, rid, t, '', by, fields as Partial<MessageRecord>)

/**
 * The visit's own ts is passed among the fields, as the visitor may have seen the page long before
 * the chat began.
 */
export const postPageVisit = (server: Server, room: LivechatRoom, { page, ts }: Pick<PageVisitRecord, 'page' | 'ts'>) =>
  postNote(server, room._id, 'livechat_navigation_history', room.v, { ts, navigation: { page } })

/** Gives the chat to an agent, in place of the one who had it. */
export const assignChat = (server: Server, room: LivechatRoom, agent: AgentRecord) => {
  // Removing comes before adding: if the same agent were assigned again, the other order would end
  // with the agent outside the chat.
  if (room.servedBy) removeMember(server, room.servedBy._id, room._id)
  server.data.rooms.update(room._id, { $set: { servedBy: { _id: agent._id, username: agent.username } } })
  addMember(server, agent, room)
  // The inquiry is marked and not removed, so that returnToQueue can revive it with its original
  // time.
  tables(server).inquiries.update({ rid: room._id }, { $set: { status: 'taken' } })
  tellVisitor(server, room._id, { type: 'agentData', data: agentInfo(server, agent._id)! })
}

/** The new chat waits in the queue until it is assigned. */
export const openChat = (server: Server, visitor: VisitorRecord) => {
  const { inquiries, pageVisits } = tables(server)
  const { _id, username, status, department, token } = visitor
  const name = visitor.name || username
  const fields = { t: 'l', fname: name, v: { _id, username, status }, open: true, departmentId: department }
  const room = createRoom(server, fields) as LivechatRoom
  // Visits made before the chat are known only by the visitor's token. They are moved into the
  // room and then deleted, or the visitor's next chat would show them again.
  for (const visit of pageVisits.find({ token })) postPageVisit(server, room, visit)
  pageVisits.remove({ token })
  // The room has to exist first, because the inquiry refers to its id. The department is called
  // departmentId on the room but department on the inquiry and the visitor, and
  // transferToDepartment has to keep all three equal.
  inquiries.insert({ rid: room._id, t: 'l', name, status: 'queued', ts: new Date(), department, v: { _id, status } })
  return room
}

export const transferToAgent = (server: Server, room: LivechatRoom, agent: AgentRecord, by: UserRef) => {
  const transferData = { scope: 'agent', transferredBy: userRef(by), transferredTo: userRef(agent) }
  // The note is posted before the assignment, so the history of the chat shows the transfer ahead
  // of anything that follows from it.
  postNote(server, room._id, 'livechat_transfer_history', by, { transferData })
  assignChat(server, room, agent)
  server.data.subscriptions.update({ rid: room._id }, { $set: { alert: true } })
}

/** The chat keeps its place in the queue. */
export const returnToQueue = (server: Server, room: LivechatRoom, by: UserRef) => {
  const transferData = { scope: 'queue', transferredBy: userRef(by) }
  postNote(server, room._id, 'livechat_transfer_history', by, { transferData })
  if (room.servedBy) removeMember(server, room.servedBy._id, room._id)
  server.data.rooms.update(room._id, { $unset: { servedBy: 1 } })
  // The ts stays as it was. A chat waiting since 10:00 that is taken and returned goes ahead of
  // one from 10:02.
  tables(server).inquiries.update({ rid: room._id }, { $set: { status: 'queued' } })
}

/** Puts the chat at the end of the department's queue. Returns false if nobody is there to take it. */
export const transferToDepartment = (server: Server, room: LivechatRoom, departmentId: string, by: UserRef) => {
  const { departments, inquiries, visitors } = tables(server)
  const department = departments.findOne({ _id: departmentId, enabled: true })
  // Decided before anything is written, so on false the chat stays with its agent and carries no
  // transfer note.
  if (!department || availableAgents(server, departmentId).length === 0) return false
  const nextDepartment = { _id: department._id, name: department.name }
  const transferData = { scope: 'department', transferredBy: userRef(by), nextDepartment }
  postNote(server, room._id, 'livechat_transfer_history', by, { transferData })
  if (room.servedBy) removeMember(server, room.servedBy._id, room._id)
  server.data.rooms.update(room._id, { $set: { departmentId }, $unset: { servedBy: 1 } })
  // openChat reads the department from the visitor, so it has to follow the chat here.
  visitors.update(room.v._id, { $set: { department: departmentId } })
  // The new ts is what sends the chat to the end, in contrast to returnToQueue.
  inquiries.update({ rid: room._id }, { $set: { status: 'queued', department: departmentId, ts: new Date() } })
  return true
}

export const closeChat = (
  server: Server,
  room: LivechatRoom,
  closer: 'user' | 'visitor',
  by: UserRef,
  comment: string,
) => {
  const closedBy = { _id: by._id, username: by.username }
  // The room keeps servedBy, so a closed chat can still be listed and counted under its agent.
  server.data.rooms.update(room._id, { $set: { open: false, closedAt: new Date(), closedBy, closer } })
  postSystemMessage(server, room._id, 'livechat-close', comment, by)
  // Without an inquiry the chat drops out of the queue, and the spots of those behind it move up
  // when they are next computed.
  tables(server).inquiries.remove({ rid: room._id })
  server.data.subscriptions.update({ rid: room._id }, { $set: { open: false, alert: false } })
}

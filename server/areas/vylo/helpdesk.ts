/*
 * Keeps the tickets of help-desk rooms and one connection per partner organisation, in two tables
 * held per server. Each of its four methods demands that the caller has a role at the room's
 * partner before it touches either table, and the connection's id is derived from that partner.
 * Listing and creating tickets also need a valid connection, which sample inserts and
 * configureZendesk replaces. A ticket belongs to one room, while a connection serves every room
 * with the same partner.
 */
import { getHelpdeskRoomId, getZendeskConfigId } from '../../../client/vylo/consts'
import type { Ticket, TicketRequest } from '../../../client/vylo/helpdesk/names'
import { perServer } from '../../core/area'
import type { Caller } from '../../core/caller'
import { check, checkArrayOf } from '../../core/check'
import { notAllowed, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { Table } from '../../core/table'
import { ago, day } from '../../sample/time'
import { organizations } from './sample'

/** The stand-in reaches no help desk, so it keeps neither e-mail address nor token. */
export const helpdeskConnections = perServer(() => new Table<{ _id: string; url: string; valid: boolean }>())

export const helpdeskTickets = perServer(() => new Table<{ _id: string } & Ticket & Partial<TicketRequest>>())

/**
 * Ids count up from 1041 by the number of tickets in the table: the three samples get 1041 to
 * 1043, the next ticket 1044. They stay unique only as long as no ticket is removed.
 */
const addTicket = (server: Server, ticket: Omit<Ticket, 'id'> & Partial<TicketRequest>) =>
  helpdeskTickets(server).insert({ ...ticket, id: 1041 + helpdeskTickets(server).find().length })

export const sample = (server: Server) => {
  // The connection is keyed by the accountants but the tickets by the bakery's room, because that
  // room names the accountants as its partner.
  const _id = getZendeskConfigId(organizations.accountants.id)
  helpdeskConnections(server).insert({ _id, url: 'https://helpdesk.example', valid: true })
  const roomId = getHelpdeskRoomId(organizations.bakery.id)
  for (const [subject, status, age] of [
    ['Access for the new bookkeeper', 'solved', 40],
    ['Last year’s payslips are missing', 'pending', 9],
    ['The VAT number on invoices is wrong', 'open', 2],
  ] as const) {
    addTicket(server, { roomId, subject, status, created_at: ago(age * day).toISOString() })
  }
}

export const register = (server: Server) => {
  const connections = helpdeskConnections(server)

  /** Throws unless the caller is an agent of the room. Returns the id of its connection. */
  const requireAgent = (caller: Caller, roomId: unknown) => {
    const partner = caller.requireRoom(roomId).cvpPartner
    const roles = caller.requireUser().cvpData?.roles ?? []
    // The role must be at the partner itself. In the bakery's help-desk room the partner is 5, so
    // flo, whose only role is at 12, is refused.
    if (!partner || !roles.some(({ organization }) => organization.id === partner.id)) throw notAllowed()
    return getZendeskConfigId(partner.id)
  }

  const requireConnection = (caller: Caller, roomId: unknown) => {
    // A missing connection and an invalid one end in the same error.
    if (!connections.findOne(requireAgent(caller, roomId))?.valid)
      throw new ServerError('ZENDESK_CONFIG_NOT_VALID_ANYMORE')
  }

  server.method('getZendeskConfig', function (request) {
    check(request, 'object')
    // Calls requireAgent alone, so that a room without a connection is answered with valid false
    // and no url instead of an error.
    const connection = connections.findOne(requireAgent(this, request.roomId))
    return { valid: connection?.valid ?? false, url: connection?.url }
  })

  server.method('configureZendesk', function (request) {
    check(request, 'object')
    const { email, token, url } = request
    const _id = requireAgent(this, request.roomId)
    check(email, 'string')
    check(token, 'string')
    check(url, 'string')
    if (!email || !token || !url.startsWith('https://')) throw new ServerError('ZENDESK_CONFIG_ERROR')
    // Comes after all checks, so a refused request leaves the old connection in place.
    connections.remove(_id)
    connections.insert({ _id, url, valid: true })
  })

  server.method('getZendeskTickets', function (request) {
    check(request, 'object')
    requireConnection(this, request.roomId)
    // Tickets are added oldest first, hence the reversal.
    const tickets = helpdeskTickets(server).find({ roomId: request.roomId }).toReversed()
    return { results: tickets.map(({ id, status, subject, created_at }) => ({ id, status, subject, created_at })) }
  })

  server.method('createZendeskTicket', function (request) {
    check(request, 'object')
    const { roomId, subject, note, messages, language } = request
    check(roomId, 'string')
    check(subject, 'string')
    check(note, 'string')
    checkArrayOf(messages, 'string')
    check(language, 'string')
    requireConnection(this, roomId)
    if (!subject.trim()) throw new ServerError('ZENDESK_SUBJECT_REQUIRED')
    // Each quoted message must exist in this same room. An empty list passes.
    if (messages.some((_id) => !server.data.messages.findOne({ _id, rid: roomId }))) throw notAllowed()
    addTicket(server, {
      roomId,
      subject,
      note,
      messages,
      language,
      status: 'new',
      created_at: new Date().toISOString(),
    })
  })
}

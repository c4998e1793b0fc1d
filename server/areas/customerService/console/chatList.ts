/*
 * Lists chats for managers with optional filters, and deletes closed chats one at a time or in
 * bulk. Both parts read rooms of type 'l' through findChats or findChat, so no other room can be
 * listed or deleted here. Each filter lets everything pass when its parameter is absent, and the
 * filters combine, so a chat must satisfy all that are given.
 */
import { deleteRoom } from '../../../chat/rooms'
import { check, checkArrayOf } from '../../../core/check'
import { notAllowed } from '../../../core/errors'
import { jsonParameter, paged } from '../../../core/paging'
import type { Server } from '../../../core/server'
import { findChat } from '../chats'
import { type LivechatRoom, tables } from '../tables'
import { mentions } from './records'

/** The list of all chats, and the removal of closed ones. */
export const registerChatList = (server: Server) => {
  const { data } = server
  const findChats = (selector = {}) => data.rooms.find({ ...selector, t: 'l' }) as LivechatRoom[]

  server.rest('GET', 'livechat/rooms', (request) => {
    request.requirePermission('view-livechat-rooms')
    const { query } = request
    const [tags, agents] = [query.getAll('tags[]'), query.getAll('agents[]')]
    const values = Object.entries(jsonParameter(request, 'customFields') ?? {})
    // A missing bound becomes an invalid date, and comparisons with that are false. The filter
    // below rejects a chat only when a comparison is true, so a range with only a start is open at
    // its end.
    const { start, end } = jsonParameter(request, 'createdAt') ?? {}
    // Among the tags one match is enough, while the custom fields must all be equal. A chat
    // without a servedBy never matches a list of agent ids. The department record is looked up
    // only for the chats that remain.
    const rooms = findChats()
      .filter(({ open }) => !query.has('open') || query.get('open') === String(Boolean(open)))
      .filter(({ departmentId }) => !query.has('departmentId') || departmentId === query.get('departmentId'))
      .filter((room) => tags.length === 0 || tags.some((tag) => room.tags?.includes(tag)))
      .filter(({ servedBy }) => agents.length === 0 || agents.includes(servedBy?._id ?? ''))
      .filter(({ livechatData }) => values.every(([id, value]) => livechatData?.[id] === value))
      .filter(({ ts }) => !(ts! < new Date(String(start)) || ts! > new Date(String(end))))
      .filter(({ fname }) => mentions(request, 'roomName', fname))
      .map((room) => ({ ...room, department: tables(server).departments.findOne(room.departmentId ?? '') }))
    return paged(request, 'rooms', rooms)
  })

  server.method('livechat:removeRoom', function (rid) {
    this.requirePermission('remove-closed-livechat-rooms')
    check(rid, 'string')
    const room = findChat(server, { _id: rid })
    // An unknown id and an open chat get the same refusal; an open one has to be closed first.
    if (!room || room.open) throw notAllowed()
    deleteRoom(server, rid)
  })

  server.method('livechat:removeAllClosedRooms', function (departmentIds) {
    this.requirePermission('remove-closed-livechat-rooms')
    if (departmentIds) checkArrayOf(departmentIds, 'string')
    // Without departmentIds the closed chats of all departments are taken. The condition 'not
    // true' also covers rooms that have no open field at all.
    const closed = findChats({
      open: { $ne: true },
      ...(departmentIds ? { departmentId: { $in: departmentIds } } : {}),
    })
    for (const { _id } of closed) deleteRoom(server, _id)
    return true
  })
}

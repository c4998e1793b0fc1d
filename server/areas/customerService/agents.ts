/*
 * Gives agents their actions on chats: taking one from the queue, returning, transferring and
 * closing it, and switching their own availability. The methods check the arguments and the
 * agent's rights here and leave the changes to the functions for chats. Those that act on a chat
 * already assigned find it through one shared check.
 */
import { actionLinkHandlers } from '../../chat/actionLinks'
import type { Caller, GrantedPermission } from '../../core/caller'
import { check, checkOptional } from '../../core/check'
import { invalid, notAllowed, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import {
  assignChat,
  availableAgents,
  closeChat,
  findChat,
  returnToQueue,
  transferToAgent,
  transferToDepartment,
} from './chats'
import { mayTake } from './queue'
import { tables } from './tables'

/** What agents do with a chat. They write in it as in any other room. */
export const registerAgents = (server: Server) => {
  const { inquiries } = tables(server)

  /** An open chat that the caller serves. That of another agent takes the permission. */
  const requireChat = (caller: Caller, rid: unknown, permission: GrantedPermission = 'view-livechat-manager') => {
    const user = caller.requirePermission('view-l-room')
    check(rid, 'string')
    const room = findChat(server, { _id: rid, open: true })
    if (!room) throw invalid('room')
    // The agent who serves the chat needs nothing more than view-l-room. For anybody else the
    // given permission decides, by default the manager's.
    if (room.servedBy?._id !== user._id && !caller.hasPermission(permission)) throw notAllowed()
    return { user, room }
  }

  server.method('livechat:changeLivechatStatus', function () {
    const { _id, statusLivechat } = this.requirePermission('view-l-room')
    // Anything but available, including a status never set, turns into available.
    const next = statusLivechat === 'available' ? 'not-available' : 'available'
    server.data.users.update(_id, { $set: { statusLivechat: next } })
  })

  server.method('livechat:returnAsInquiry', function (rid) {
    const { user, room } = requireChat(this, rid)
    returnToQueue(server, room, user)
  })

  // This link has no work to do on the server, while its counterpart below closes the chat.
  actionLinkHandlers(server).add('createLivechatCall', () => {})
  actionLinkHandlers(server).add('denyLivechatCall', (caller, { rid }) => {
    const { user, room } = requireChat(caller, rid)
    closeChat(server, room, 'user', user, 'Video Call Declined.')
  })

  server.method('livechat:takeInquiry', function (inquiryId) {
    const agent = this.requirePermission('view-l-room')
    check(inquiryId, 'string')
    // Looking only for queued inquiries means that when two agents reach for the same one, the
    // second finds nothing and gets the error.
    const inquiry = inquiries.findOne({ _id: inquiryId, status: 'queued' })
    if (!inquiry) throw new ServerError('error-not-allowed', 'Inquiry already taken')
    if (!mayTake(server, this, inquiry)) throw notAllowed()
    // Relies on a queued inquiry still having its chat.
    assignChat(server, findChat(server, { _id: inquiry.rid })!, agent)
  })

  server.method('livechat:closeRoom', function (rid, comment) {
    // Closing a colleague's chat takes its own permission instead of the manager's.
    const { user, room } = requireChat(this, rid, 'close-others-livechat-room')
    check(comment, 'string')
    closeChat(server, room, 'user', user, comment)
  })

  server.method('livechat:transfer', function (transfer) {
    check(transfer, 'object')
    const { roomId, userId, departmentId } = transfer
    const { user, room } = requireChat(this, roomId)
    // This is needed on top of the right to the chat, even for the agent who serves it.
    this.requirePermission('transfer-livechat-guest')
    checkOptional(userId, 'string')
    checkOptional(departmentId, 'string')
    // A user id takes precedence over a department. With neither, the answer is false and the chat
    // stays where it is.
    if (!userId) return !!departmentId && transferToDepartment(server, room, departmentId, user)
    // Only agents who are available can receive a chat; for others the method returns false and
    // moves nothing.
    const agent = availableAgents(server).find(({ _id }) => _id === userId)
    if (agent) transferToAgent(server, room, agent, user)
    return !!agent
  })
}

/*
 * Marks messages as pinned, starred or snippets, and lists the marked ones and the mentions of a
 * room. The marks are fields on the message itself, and the lists are queries for those fields.
 * The methods that change a mark go through requireChangeable, and the two ways to read a single
 * snippet go through requireSnippet.
 */
import type { Selector } from '../../client/platform/store/selector'
import { postSystemMessage, quote, requireUserMessage } from '../chat/messages'
import type { Caller, GrantedPermission } from '../core/caller'
import { check } from '../core/check'
import { invalid, notAllowed } from '../core/errors'
import { paged } from '../core/paging'
import type { Server } from '../core/server'
import { type DeclaredSetting, publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message', {
    Message_AllowPinning: true,
    Message_AllowSnippeting: true,
    Message_AllowStarring: true,
  }),
]

export const permissions = {
  'pin-message': ['admin', 'owner', 'moderator'],
  'snippet-message': ['admin', 'user'],
}

export const register = (server: Server) => {
  const { data } = server

  // Registers one endpoint. The selector gets the caller's id, so mentions and stars are the
  // caller's own, while pins and snippets ignore it and are the same for everybody in the room.
  const list = (endpoint: string, selector: (userId: string) => Selector) =>
    server.rest('GET', endpoint, (request) => {
      const user = request.requireUser()
      const rid = request.requireRoom(request.query.get('roomId'))._id
      // The newest messages come first.
      return paged(request, 'messages', data.messages.find({ rid, ...selector(user._id) }), { ts: -1 })
    })

  list('chat.getMentionedMessages', (userId) => ({ 'mentions._id': userId }))
  list('chat.getStarredMessages', (userId) => ({ 'starred._id': userId }))
  list('chat.getPinnedMessages', () => ({ pinned: true }))
  list('chat.getSnippetedMessages', () => ({ snippeted: true }))

  /** Returns the stored message that the caller sent a copy of, if the setting and the permission allow the change. */
  const requireChangeable = (
    caller: Caller,
    sent: unknown,
    setting: DeclaredSetting,
    permission?: GrantedPermission,
  ) => {
    check(sent, 'object')
    // Only the id of the sent copy is used. The stored message supplies the room in which the
    // permission is checked, so the copy cannot name another one.
    const message = requireUserMessage(server, caller, sent._id)
    if (!data.setting(setting)) throw notAllowed()
    // Starring passes no permission, as it concerns only the caller.
    if (permission) caller.requirePermission(permission, message.rid)
    return message
  }

  server.method('pinMessage', function (sent) {
    const message = requireChangeable(this, sent, 'Message_AllowPinning', 'pin-message')
    // Pinning twice changes nothing and posts no second announcement.
    if (message.pinned) return
    data.messages.update(message._id, { $set: { pinned: true } })
    // A message of type "e2e" is announced without a quote of it.
    const attachments = message.t === 'e2e' ? [] : [quote(message, '')]
    postSystemMessage(server, message.rid, 'message_pinned', '', this.requireUser(), { attachments })
  })

  server.method('unpinMessage', function (sent) {
    const { _id } = requireChangeable(this, sent, 'Message_AllowPinning', 'pin-message')
    // The field stays on the message as false, which the list of pinned messages does not match.
    data.messages.update(_id, { $set: { pinned: false } })
  })

  server.method('starMessage', function (sent) {
    // `sent` is unknown in this function, and the check inside requireChangeable does not narrow
    // it here, where `starred` is read.
    check(sent, 'object')
    const { _id } = requireChangeable(this, sent, 'Message_AllowStarring')
    // `starred` is a list with one entry for each user, so stars are added and removed without
    // touching those of others.
    data.messages.update(_id, { [sent.starred ? '$addToSet' : '$pull']: { starred: { _id: this.userId } } })
  })

  server.method('snippetMessage', function (sent, snippetName) {
    const { _id, rid } = requireChangeable(this, sent, 'Message_AllowSnippeting', 'snippet-message')
    check(snippetName, 'string')
    data.messages.update(_id, { $set: { snippeted: true, snippetName } })
    // The announcement carries the id and the name, by which the snippet can be found from it.
    postSystemMessage(server, rid, 'message_snippeted', '', this.requireUser(), { snippetId: _id, snippetName })
  })

  const requireSnippet = (caller: Caller, _id: unknown) => {
    caller.requireUser()
    check(_id, 'string')
    // Only a message marked as a snippet is found, so an ordinary message cannot be fetched this
    // way by its id.
    const snippet = data.messages.findOne({ _id, snippeted: true })
    if (!snippet) throw invalid('message')
    // The room is known only once the snippet is found, so access to it is checked last.
    caller.requireRoom(snippet.rid)
    return snippet
  }

  server.rest('GET', 'chat.getSnippetedMessageById', (request) => ({
    message: requireSnippet(request, request.query.get('messageId')),
  }))

  server.route('GET', '/snippet/download/:id/:name', (request) => {
    // The id and token may come in cookies or in the query of the link. Both are tried before
    // requireSnippet asks for a user.
    request.authenticate(request.cookie('pn_uid'), request.cookie('pn_token'))
    request.authenticate(request.query.get('pn_uid'), request.query.get('pn_token'))
    const { msg } = requireSnippet(request, request.params.id)
    // The download holds the inside of the first fenced code block, without the fences and the
    // language: a block marked "js" around "let a" gives "let a" and a line break. The `s` flag
    // lets the match run over several lines. A message without such a block is sent whole.
    return {
      headers: { 'content-type': 'text/plain; charset=utf-8', 'content-disposition': 'attachment' },
      body: /```\w*\n(.*?)```/s.exec(msg)?.[1] ?? msg,
    }
  })
}

/** Marks messages that are there already, so that the sample rooms read as before. */
export const sample = ({ data }: Server) => {
  // Marks the first match only, and does nothing if no message in the room has the text.
  const mark = (text: RegExp, fields: Record<string, unknown>) => {
    const [message] = data.messages.find({ rid: 'id-general', msg: text }, { limit: 1 })
    if (message) data.messages.update(message._id, { $set: fields })
  }
  mark(/Search sorts by the start of words/, { pinned: true })
  mark(/^Heads up/, { pinned: true, starred: [{ _id: 'id-ann' }] })
  mark(/This is the query that runs now/, {
    snippeted: true,
    snippetName: 'room-search.js',
    starred: [{ _id: 'id-ann' }],
  })
}

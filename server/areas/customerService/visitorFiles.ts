/*
 * Takes files that visitors upload into their chat and decides whether a visitor may download one.
 * An upload passes the checks for chat, setting, type and size, is stored in server.files, and is
 * then announced by a message that carries its id. That message is also the proof of access later:
 * isVisitorsFile looks for the file id among the messages of the visitor's own room.
 */
import { randomId } from '../../../client/platform/random'
import { fileAttachment, isAccepted, uploadPath } from '../../chat/files'
import { postMessage } from '../../chat/messages'
import { ServerError } from '../../core/errors'
import { json } from '../../core/replies'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'
import { requireOpenChat } from './visitorChats'
import { findOwnChat } from './visitors'

/**
 * Rounds to whole units, changing to MB at 2 ** 20 bytes: 524288 gives "512 KB" and 1572864, which
 * is 1.5 MB, gives "2 MB".
 */
const sizeInWords = (bytes: number) =>
  bytes < 2 ** 20 ? `${Math.round(bytes / 1024)} KB` : `${Math.round(bytes / 2 ** 20)} MB`

/** A visitor may download what was sent in their own chat, which the widget names in cookies. */
export const isVisitorsFile = (server: Server, request: HttpRequest, fileId: string) => {
  // Cookies are used because a browser that follows a link or loads an image cannot add a token
  // header.
  const rid = request.cookie('pn_rid')
  if (request.cookie('pn_room_type') !== 'l' || !rid) return false
  const isOwnChat = findOwnChat(server, request.cookie('pn_token'), rid)
  // Owning the chat is not enough: the file must also have been sent in that very room.
  return Boolean(isOwnChat && server.data.messages.findOne({ rid, 'file._id': fileId }))
}

export const registerVisitorFiles = (server: Server) => {
  const { data } = server

  // Not a plain endpoint: its refusals have fields of their own.
  server.route('POST', '/api/v1/livechat/upload/:rid', ({ headers, params, files }) => {
    const { visitor, room } = requireOpenChat(server, headers['x-visitor-token'], params.rid)
    const file = files.get('file')
    if (!file) throw new ServerError('error-invalid-file', 'No file')
    // Answers with status 400 and the given fields, such as reason and sizeAllowed, which a thrown
    // ServerError would not carry here.
    const refuse = (fields: object) => json({ success: false, ...fields }, 400)
    const maxSize = Number(data.setting('FileUpload_MaxFileSize'))
    if (!data.setting('Livechat_fileupload_enabled')) return refuse({ reason: 'error-file-upload-disabled' })
    const accepted = String(data.setting('FileUpload_MediaTypeWhiteList'))
    if (!isAccepted(file.type, accepted)) return refuse({ reason: 'error-type-not-allowed' })
    // A limit of zero or less means that size is not restricted.
    if (maxSize > 0 && file.bytes.length > maxSize) {
      return refuse({ reason: 'error-size-not-allowed', sizeAllowed: sizeInWords(maxSize) })
    }

    const stored = { _id: randomId(), name: file.name, type: file.type }
    // Stored before the message goes out, so the link already works when the message reaches the
    // agent.
    server.files.set(uploadPath(stored), file)
    const attachments = [fileAttachment(stored, file.bytes.length)]
    postMessage(server, { rid: room._id, msg: '', u: visitor, file: stored, attachments })
    return json({ success: true })
  })
}

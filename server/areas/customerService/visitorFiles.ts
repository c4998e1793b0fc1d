import { randomId } from '../../../client/platform/random'
import { postMessage } from '../../chat/messages'
import { ServerError } from '../../core/errors'
import { fileReply, json, type StoredFile } from '../../core/replies'
import type { Server } from '../../core/server'
import { requireOpenChat } from './visitorChats'
import { findOwnChat } from './visitors'

const folder = '/file-upload/livechat'

const sizeInWords = (bytes: number) =>
  bytes < 2 ** 20 ? `${Math.round(bytes / 1024)} KB` : `${Math.round(bytes / 2 ** 20)} MB`

const attachment = ({ name, type }: StoredFile, address: string) => {
  const [kind] = /^(image|audio|video)(?=\/)/.exec(type) ?? []
  return { title: name, title_link: address, title_link_download: true, ...(kind && { [`${kind}_url`]: address }) }
}

export const registerVisitorFiles = (server: Server) => {
  const { data } = server

  const isAllowedType = (type: string) => {
    const allowed = String(data.setting('FileUpload_MediaTypeWhiteList')).match(/[^\s,]+/g)
    return !allowed || allowed.includes(type) || allowed.includes(type.replace(/\/.*/, '/*'))
  }

  // Not a plain endpoint: its refusals have fields of their own.
  server.route('POST', '/api/v1/livechat/upload/:rid', ({ headers, params, files }) => {
    const { visitor, room } = requireOpenChat(server, headers['x-visitor-token'], params.rid)
    const file = files.get('file')
    if (!file) throw new ServerError('error-invalid-file', 'No file')
    const refuse = (fields: object) => json({ success: false, ...fields }, 400)
    const maxSize = Number(data.setting('FileUpload_MaxFileSize'))
    if (!data.setting('Livechat_fileupload_enabled')) return refuse({ reason: 'error-file-upload-disabled' })
    if (!isAllowedType(file.type)) return refuse({ reason: 'error-type-not-allowed' })
    if (maxSize > 0 && file.bytes.length > maxSize) {
      return refuse({ reason: 'error-size-not-allowed', sizeAllowed: sizeInWords(maxSize) })
    }

    const _id = randomId()
    const place = `${folder}/${room._id}/${_id}`
    server.files.set(place, file)
    postMessage(server, {
      rid: room._id,
      msg: '',
      u: visitor,
      file: { _id, name: file.name, type: file.type },
      attachments: [attachment(file, `${place}/${encodeURIComponent(file.name)}`)],
    })
    return json({ success: true })
  })

  server.route('GET', `${folder}/:rid/:id/:name`, (request) => {
    const { rid, id } = request.params
    const token = request.cookie('pn_token')
    const isVisitor =
      request.cookie('pn_room_type') === 'l' && request.cookie('pn_rid') === rid && findOwnChat(server, token, rid)
    if (!isVisitor) {
      request.authenticate(request.cookie('pn_uid'), token)
      request.requireUser()
      request.requireRoom(rid)
    }
    const file = server.files.get(`${folder}/${rid}/${id}`)
    if (!file) throw new ServerError(404, 'Not found')
    return fileReply(file, request)
  })
}

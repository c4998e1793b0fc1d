/*
 * Lists the files of a room by reading its messages, newest first, so no table of uploads is
 * consulted. The sample part gives messages with a file attachment the file field that this list
 * and the removal of uploads depend on.
 */
import type { MessageRecord } from '../../client/foundation/data/records'
import { compileSelector, type Selector } from '../../client/platform/store/selector'
import { uploadAddress, uploadPath } from '../chat/files'
import { userRef } from '../chat/users'
import { jsonParameter } from '../core/paging'
import type { Server } from '../core/server'

/** An upload is known by the message that carries it. */
const uploadOf = ({ file, rid, ts, u, attachments }: MessageRecord) => ({
  ...file!,
  rid,
  description: attachments?.[0]?.description,
  url: uploadAddress(file!),
  uploadedAt: ts,
  userId: u._id,
  user: userRef(u),
})

export const register = (server: Server) => {
  server.rest('GET', 'files.list', (request) => {
    request.requireUser()
    const room = request.requireRoom(request.query.get('roomId'))
    const matches = compileSelector((jsonParameter(request, 'query') ?? {}) as Selector)
    // The caller's query runs after uploadOf, since it may name fields that messages lack, such as
    // typeGroup, which is 'image' for 'image/png'.
    const files = server.data.messages
      .find({ rid: room._id, 'file._id': { $exists: true } }, { sort: { ts: -1 } })
      .map(uploadOf)
      .filter((file) => matches({ ...file, complete: true, uploading: false, typeGroup: file.type.split('/')[0] }))
    // A limit that is absent, 0 or not a number gives 50.
    return { files: files.slice(0, Number(request.query.get('limit')) || 50) }
  })
}

/** Makes uploads of the sample's attachments. */
export const sample = ({ data, files }: Server) => {
  for (const { _id, attachments } of data.messages.find({ 'attachments.type': 'file', file: { $exists: false } })) {
    const stored = files.get(String(attachments![0].title_link))
    if (!stored) continue
    // Parameters are cut off: 'text/plain; charset=utf-8' becomes 'text/plain'.
    const file = { _id: `file-${_id}`, name: stored.name, type: stored.type.split(';')[0] }
    files.set(uploadPath(file), stored)
    data.messages.update(_id, { $set: { file } })
  }
}

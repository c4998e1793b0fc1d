/*
 * Takes files in over three steps and gives them out again. ufsCreate checks the announced file,
 * inserts a record and returns a token with an address; POSTs to that address collect chunks in
 * memory; ufsComplete joins them into server.files and marks the record complete. sendFileMessage
 * then posts a message that carries the upload, while avatars need no message. When such a message
 * is removed, the bytes and the record go with it.
 */
import { formatBytes } from '../../client/files/formatBytes'
import type { FileMeta, StoreName, UploadedFile } from '../../client/files/names'
import { randomId } from '../../client/platform/random'
import bell from '../../client/public/sounds/seasons.mp3?inline'
import { fileAttachment, isAccepted, uploadAddress, uploadPath } from '../chat/files'
import { type Draft, postMessage, requireWritableRoom } from '../chat/messages'
import { perServer } from '../core/area'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { invalid, notAllowed, ServerError } from '../core/errors'
import { fileReply, inlined, mediaType } from '../core/replies'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { Table } from '../core/table'
import cleaningPlan from '../sample/cleaning-plan.png?inline'
import fonts from '../sample/fonts.pdf?raw'
import releaseNotes from '../sample/release-notes.txt?raw'
import { isVisitorsFile } from './customerService/visitorFiles'

export const settings = [
  publicSettings('FileUpload', {
    FileUpload_Enabled: true,
    FileUpload_MaxFileSize: { value: 104857600, enabledBy: 'FileUpload_Enabled' },
    FileUpload_MediaTypeWhiteList: { value: '', enabledBy: 'FileUpload_Enabled' },
  }),
  publicSettings('FileUpload > GoogleVision', { GoogleVision_Enable: false }),
  publicSettings('Message > Recording', {
    Message_AudioRecorderEnabled: true,
    Message_Audio_bitRate: 32,
    Message_VideoRecorderEnabled: true,
  }),
]

interface StoredUpload extends FileMeta {
  _id: string
  store: StoreName
  userId: string
  size: number
  type: string

  /** Its bytes are in `server.files` under this, once it is complete. */
  path: string
  /**
   * False from ufsCreate until ufsComplete; sendFileMessage finds complete uploads only.
   */
  complete: boolean
  uploadedAt?: Date
  identify?: UploadedFile['identify']
}

export const uploads = perServer(() => new Table<StoredUpload>())

/** The stand-in measures only PNG pictures. */
const identify = (bytes: Buffer) =>
  bytes.length >= 24 && bytes.toString('latin1', 1, 4) === 'PNG'
    ? { format: 'png', size: { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) } }
    : undefined

export const register = (server: Server) => {
  const { data, files } = server
  const records = uploads(server)
  /** The uploads that are under way, by file id. */
  const transfers = new Map<string, { token: string; chunks: Buffer[]; missing: number }>()

  const requireTransfer = (fileId: unknown, token: unknown) => {
    check(fileId, 'string')
    const transfer = transfers.get(fileId)
    // An unknown id and a wrong token get the same answer. Once ufsComplete or discard has dropped
    // the transfer, its token no longer works.
    if (!transfer || transfer.token !== token) throw new ServerError(403, 'Invalid upload token')
    return { transfer, upload: records.findOne(fileId)! }
  }

  const discard = (fileId: unknown, _store: unknown, token: unknown) => {
    const { upload } = requireTransfer(fileId, token)
    transfers.delete(upload._id)
    records.remove(upload._id)
  }

  const checkFile = (store: StoreName, type: string, size: number) => {
    if (store === 'Uploads' && !data.setting('FileUpload_Enabled')) throw notAllowed()
    const limit = Number(data.setting('FileUpload_MaxFileSize'))
    // A negative limit means no limit. With 104857600, a file of exactly that many bytes passes
    // and one byte more is refused.
    if (limit >= 0 && size > limit) {
      throw new ServerError('error-file-too-large', `File exceeds allowed size of ${formatBytes(limit)}.`)
    }
    // Avatars must be pictures whatever the white list says. They skip the FileUpload_Enabled test
    // above, but the size limit holds for them too.
    const list = store === 'Avatars' ? 'image/*' : String(data.setting('FileUpload_MediaTypeWhiteList'))
    if (!isAccepted(type, list)) throw invalid('file-type')
  }

  server.method('ufsCreate', function (file) {
    const user = this.requireUser()
    check(file, 'object')
    const { store, name, size, type, description } = file
    check(name, 'string')
    check(size, 'number')
    check(type, 'string')
    checkOptional(description, 'string')
    if (store !== 'Uploads' && store !== 'Avatars') throw new ServerError('invalid-store', 'Store not found')
    if (store === 'Avatars' && data.setting('Accounts_AllowUserAvatarChange') === false) throw notAllowed()
    // An avatar belongs to no room, so its rid stays undefined and sendFileMessage, which searches
    // by the room's id, can't find it.
    const rid = store === 'Uploads' ? requireWritableRoom(this, file.rid)._id : undefined
    checkFile(store, type, size)
    const [_id, token] = [randomId(), randomId()]
    records.insert({
      _id,
      store,
      userId: user._id,
      rid,
      name,
      description: description ?? undefined,
      size,
      type,

      path: store === 'Avatars' ? `/avatar/${user.username}` : uploadPath({ _id, name }),
      complete: false,
    })
    // Missing counts down from the announced size. A file of 0 bytes can therefore be completed
    // without a single POST.
    transfers.set(_id, { token, chunks: [], missing: size })
    // Without a host: the page may know this machine under another name.
    return { fileId: _id, token, url: `${new URL(`${server.url}/ufs/${store}/${_id}`).pathname}?token=${token}` }
  })

  server.route('POST', '/ufs/:store/:fileId', ({ params, query, bytes }) => {
    const { transfer } = requireTransfer(params.fileId, query.get('token'))
    // Of 10 announced bytes, a chunk of 6 leaves 4 missing. A next chunk of 5 is refused before it
    // is added, so the transfer stays as it was and can go on.
    if (bytes.length > transfer.missing) throw new ServerError(403, 'More bytes than announced')
    transfer.chunks.push(bytes)
    transfer.missing -= bytes.length
    return { status: 204 }
  })

  server.method('ufsComplete', function (fileId, _store, token) {
    const { transfer, upload } = requireTransfer(fileId, token)
    if (transfer.missing > 0) throw new ServerError('error-invalid-file', 'The file is incomplete')
    const { _id, name, type, size, description, path } = upload
    // Chunks are joined in the order in which they arrived, so the sender must send them one after
    // another.
    const bytes = Buffer.concat(transfer.chunks)
    transfers.delete(_id)
    // An avatar's path holds the username and not the file id, so a new picture takes the place of
    // the old one.
    files.set(path, { name, type: type || 'application/octet-stream', bytes })
    records.update(_id, { $set: { complete: true, uploadedAt: new Date(), identify: identify(bytes) } })
    if (upload.store === 'Avatars') server.notifyLogged('updateAvatar', { username: this.user?.username })
    return { _id, name, type, size, description, identify: identify(bytes), url: server.url + uploadAddress(upload) }
  })

  server.method('ufsStop', discard)
  server.method('ufsDelete', discard)

  server.method('sendFileMessage', function (rid, _store, file, message) {
    const user = this.requireUser()
    const room = requireWritableRoom(this, rid)
    check(file, 'object')
    check(file._id, 'string')
    checkOptional(message, 'object')
    checkOptional(message?.msg, 'string')
    // All four conditions must hold: a file of another user, of another room or still under way is
    // answered like one that doesn't exist.
    const upload = records.findOne({ _id: file._id, rid: room._id, userId: user._id, complete: true })
    if (!upload) throw invalid('file')
    const { _id, name, type, size, description, identify } = upload
    const draft: Draft = {
      rid: room._id,
      msg: String(message?.msg ?? ''),
      u: user,
      groupable: false,
      file: { _id, name, type },
      attachments: [
        { ...fileAttachment(upload, size), description, ...(identify && { image_dimensions: identify.size }) },
      ],
    }
    // The hooks run before posting because they may change the draft, as the location handler
    // below does.
    server.hooks.run('messageReceived', draft, message ?? {}, this)
    postMessage(server, draft)
  })

  data.messages.onChange((action, { file }) => {
    if (action !== 'removed' || !file) return
    // uploadPath builds the key from the id and name that the message's file carries, so it
    // matches the path set in ufsCreate.
    files.delete(uploadPath(file))
    records.remove(file._id)
  })

  server.hooks.on('messageReceived', (draft, { location }) => {
    if (!location) return
    check(location, 'object')
    checkArrayOf(location.coordinates, 'number')
    const [longitude, latitude] = location.coordinates
    draft.location = { type: 'Point', coordinates: [longitude, latitude] }
  })

  server.route('GET', '/file-upload/*name', (request) => {
    const credential = (name: string) => request.query.get(name) ?? request.cookie(name)
    // For /file-upload/abc/plan.png the split gives '', 'file-upload', 'abc' and 'plan.png', so
    // the third part is the file id. A visitor's file skips the login; for others a query
    // parameter wins over the cookie.
    if (!isVisitorsFile(server, request, request.path.split('/')[2])) {
      request.authenticate(credential('pn_uid'), credential('pn_token'))
      if (!request.user) throw new ServerError(403, 'Forbidden')
    }
    const file = files.get(request.path)
    if (!file) throw new ServerError(404, 'Not found')
    return fileReply(file, request)
  })
}

export const sample = ({ files }: Server) => {
  const contents = {
    'bell.mp3': inlined(bell),
    'cleaning-plan.png': inlined(cleaningPlan),
    'fonts.pdf': Buffer.from(fonts),
    'release-notes.txt': Buffer.from(releaseNotes),
  }
  for (const [name, bytes] of Object.entries(contents)) {
    // These paths have no id part. The sample in uploadsList looks them up by a message's link and
    // stores them again under an upload's path.
    files.set(`/file-upload/${name}`, { name, type: mediaType(name), bytes })
  }
}

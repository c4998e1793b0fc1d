import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord, UserRef } from '../../foundation/data/records'
import { APIClient } from '../../foundation/network/rest'
import { fileName } from '../../platform/checks'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { autorun, nonreactive } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import { Collection } from '../../platform/store/collection'
import type { Selector } from '../../platform/store/selector'
import { watchMessages } from '../../rooms/history/watchMessages'

export interface RoomFile {
  _id: string
  rid: string
  name: string
  type?: string
  description?: string
  url?: string
  uploadedAt: Date
  userId?: string
  user?: UserRef
}

interface FileFilter {
  text: string
  /** "all", or the part of a media type before the slash. */
  kind: string
}

const pageSize = 50
const fields = { _id: 1, userId: 1, rid: 1, name: 1, description: 1, type: 1, url: 1, uploadedAt: 1 }

/** The server takes no offset, so each page is the whole list again, and longer. */
const fetchFiles = async (rid: string, limit: number, { text, kind }: FileFilter) => {
  const query = {
    rid,
    complete: true,
    uploading: false,
    _hidden: { $ne: true },
    ...(kind !== 'all' && { typeGroup: kind }),
    ...(text && { name: { $regex: escapeRegExp(text), $options: 'i' } }),
  }
  const { files = [] } = await APIClient.v1.get('files.list', { roomId: rid, limit, query, fields })
  const rows = files.map((file) => ({
    ...file,
    name: fileName(file.name) ?? '',
    uploadedAt: new Date(file.uploadedAt),
  }))
  return { rows, total: rows.length < limit ? rows.length : undefined }
}

const fileOf = ({ file, rid, ts, u, attachments }: MessageRecord): RoomFile => {
  const { description, image_url, audio_url, video_url } = attachments?.[0] ?? {}
  return {
    ...file!,
    rid,
    description,
    url: image_url ?? audio_url ?? video_url,
    uploadedAt: ts,
    userId: u._id,
    user: u,
  }
}

/** The uploads of a room: those that the server lists, and at once those of the messages that arrive here. */
export const roomFiles = (rid: string, filter: () => FileFilter) => {
  const files = pager((offset, wanted) => fetchFiles(rid, offset + pageSize, wanted), filter)
  /** Deletions name messages, and the room forgets its own at a jump. */
  const messages = new Collection<MessageRecord>()

  const drop = (selector: Selector | string) => {
    for (const { file } of messages.find(selector, { reactive: false })) files.rows.remove(file!._id)
    messages.remove(selector)
  }
  const take = (message: MessageRecord) => {
    // Pruning can take the file and leave its message.
    if (!message.file?._id) return drop(message._id)
    messages.upsert(message._id, message)
    files.rows.upsert(message.file._id, fileOf(message))
  }
  watchMessages(rid, { changed: take, deleted: drop })
  ChatMessage.find({ rid, 'file._id': { $exists: true } }).observe({ added: take })

  autorun(() => {
    const { text, kind } = filter()
    if (text || kind !== 'all') nonreactive(() => files.rows.remove({}))
  })
  return files
}

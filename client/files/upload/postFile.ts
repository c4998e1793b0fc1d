import { hasText, t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import type { MethodArgs } from '../../platform/methods'
import { randomId } from '../../platform/random'
import { nonreactive, session } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { holdPage } from '../../platform/upgrades'
import type { UploadEntry } from '../../rooms/names'
import type { FileMeta, UploadedFile } from '../names'
import { type FileUploadBase, fileUploadHandler } from './uploader'

// @texts error-* connection-lost Upload_interrupted

/** How long the entry of a posted file stays, in ms. */
const afterglow = 2000

const running = new Map<string, FileUploadBase>()
/** The files that could not be posted. Each waits for the user to say whether to try again. */
const failed = new Map<string, (again: boolean) => void>()

const changeEntries = (change: (entries: UploadEntry[]) => UploadEntry[]) =>
  session.set('uploading', change(nonreactive(() => session.get('uploading')) ?? []))

const update = (id: string, fields: Partial<UploadEntry>) =>
  changeEntries((entries) => entries.map((entry) => (entry.id === id ? { ...entry, ...fields } : entry)))

/** Removes an entry of the progress list, and stops its upload if that still runs. */
export const closeUpload = (id: string) => {
  running.get(id)?.stop()
  failed.get(id)?.(false)
  changeEntries((entries) => entries.filter((entry) => entry.id !== id))
}

export const retryUpload = (id: string) => failed.get(id)?.(true)

holdPage(() => session.get('uploading')?.some(({ isPosted }) => !isPosted) && t('Upload_will_be_lost'))

accounts.onLogout(() => {
  for (const { id } of session.get('uploading') ?? []) closeUpload(id)
})

const explain = ({ error, reason, message, details }: RealtimeError) => {
  const code = String(error ?? message)
  return hasText(code) ? t(code, { ...(details as object) }) : reason || message
}

/** Posts an uploaded file. If the answer is lost, the room tells whether the server has done it. */
const post = async (...[rid, store, file, message]: MethodArgs<'sendFileMessage'>): Promise<void> => {
  // A minute early, in case the clocks differ.
  const before = new Date(realtime.serverTime() - 60_000)
  try {
    await realtime.call('sendFileMessage', rid, store, file, message)
  } catch (error) {
    if ((error as RealtimeError).error !== 'connection-lost') throw error
    const missed = (await realtime.call('loadMissedMessages', rid, before)) || []
    if (!missed.some((posted) => posted.file?._id === file._id)) return post(rid, store, file, message)
  }
}

/**
 * Uploads a file and posts it in a room, with an entry in the progress list. If that fails, the entry keeps the file for
 * another try. Resolves to false once the user has given up.
 */
export const postFile = async (
  file: Blob,
  meta: FileMeta & { rid: string },
  message: { msg?: string; tmid?: string } = {},
) => {
  const id = randomId()
  let stored: UploadedFile | undefined
  changeEntries((entries) => [...entries, { id, rid: meta.rid, name: meta.name, percentage: 0 }])
  for (;;) {
    const upload = fileUploadHandler('Uploads', { ...meta, size: file.size }, file)
    upload.onProgress = (fraction) => update(id, { percentage: Math.round(fraction * 100) })
    running.set(id, upload)
    try {
      stored ??= await upload.start()
      if (!stored) return false
      update(id, { isUploaded: true })
      await post(meta.rid, upload.store, stored, message)
      update(id, { isPosted: true })
      setTimeout(closeUpload, afterglow, id)
      return true
    } catch (error) {
      update(id, { error: explain(error as RealtimeError), percentage: 0, isUploaded: false })
    } finally {
      running.delete(id)
    }
    const triesAgain = await new Promise<boolean>((resolve) => failed.set(id, resolve))
    failed.delete(id)
    if (!triesAgain) return false
    update(id, { error: undefined })
  }
}

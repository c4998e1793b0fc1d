import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { composerFor } from '../../rooms/composer/composers'
import type { UploadItem, UploadTarget } from '../../rooms/composer/fileUpload'
import { findPlace } from '../../rooms/composer/send'
import { handleError } from '../../shell/errors'
import { fileUploadIsValidContentType } from '../../shell/fileTypes'
import { type ModalOptions, modal } from '../../shell/overlays/modal'
import { formatBytes } from '../formatBytes'
import { postFile } from './postFile'
import { askAboutFile } from './UploadQuestion'

/** The dialog that tells why a file can't be sent, if there is a reason. */
const refusal = ({ type, size }: Blob, name: string) => {
  const limit = settings.get('FileUpload_MaxFileSize') ?? 0
  if (limit > 0 && size > limit) {
    const reason = t('FileUpload_Limit', { size: formatBytes(limit) })
    return { title: t('FileUpload_File_Too_Large'), text: `${name}: ${reason}` }
  }
  if (!fileUploadIsValidContentType(type || undefined)) {
    const reason = type || `*.${name.split('.').at(-1)}`
    return { title: t('FileUpload_MediaType_NotAccepted'), text: `${name}: ${reason}`, timer: 3000 }
  }
  return size === 0 ? { title: t('FileUpload_File_Empty'), text: name, timer: 3000 } : undefined
}

/** Resolves once the user has closed the dialog, or it has closed itself. */
const tell = (notice: ModalOptions) =>
  new Promise<void>((onClosed) => modal.push({ type: 'error', ...notice, onClosed }))

/** The text and the thread of a batch, and what to do once one of its files is on its way. */
const prepare = async ({ rid, tmid, msg }: UploadTarget) => {
  const unquoted = { message: { msg: msg ?? '', tmid }, onConfirmed: () => {} }
  if (msg !== undefined) return unquoted
  const composer = composerFor(rid, tmid)
  const reply = composer.reply.get()
  try {
    const place = await findPlace(composer, reply, composer.mentionUser.get())
    return {
      message: { msg: place.quotes, tmid: place.tmid },
      // The next text, written during the upload, is no answer to these. What has been quoted since then stays.
      onConfirmed: () => composer.dropReplies(reply),
    }
  } catch (error) {
    // Such as a thread that was deleted meanwhile. A recording has no other copy, so it is offered all the same.
    handleError(error)
    return unquoted
  }
}

/** Offers the files from last to first, until the user cancels. Those that can't be sent are named and left out. */
export const offerFiles = async (items: UploadItem[], target: UploadTarget) => {
  const postings: Promise<boolean>[] = []
  if (!settings.get('FileUpload_Enabled')) {
    await tell({ title: t('FileUpload_Disabled'), timer: 3000 })
    return postings
  }
  const { message, onConfirmed } = await prepare(target)
  for (const { file, name: proposed, withoutPreview } of items.toReversed()) {
    const name = proposed || (file instanceof File ? file.name : '')
    const reason = refusal(file, name)
    if (reason) {
      await tell(reason)
      continue
    }
    const answer = await askAboutFile(target.rid, file, name, { withoutPreview, isNext: postings.length > 0 })
    if (!answer) return postings
    onConfirmed()
    postings.push(postFile(file, { ...answer, type: file.type, rid: target.rid }, message))
  }
  return postings
}

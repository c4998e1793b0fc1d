/*
 * Describes what an attachment is drawn from: its own record, a few fields of its message, and the
 * settings.
 */
import type { AttachmentRecord, MessageRecord } from '../../foundation/data/records'
import type { MessageContext } from '../../rooms/list/renderContext'

/** The data of the attachment template. */
export interface AttachmentData extends AttachmentRecord {
  msg: Pick<MessageRecord, '_id' | 'rid' | 'file'>
  settings: MessageContext['settings']
}

import type { AttachmentRecord, MessageRecord } from '../../foundation/data/records'
import type { MessageData } from '../../rooms/list/Messages'
import type { MessageContext } from '../../rooms/list/renderContext'

/** The data of the attachment template. */
export interface AttachmentData extends AttachmentRecord {
  msg: Pick<MessageRecord, '_id' | 'rid' | 'file'>
  settings: MessageContext['settings']
  /** The data of the message that it belongs to, or of the attachment around it. */
  parent?: MessageData | AttachmentData
}

import type { MessageRecord } from '../../foundation/data/records'
import type { MessageContext } from '../../rooms/list/renderContext'

/** What hangs on a message: another one that it quotes, a file, or a card that a program has sent. */
export interface AttachmentRecord {
  pretext?: string
  /** Names the fields that are written like messages. */
  mrkdwn_in?: string[]
  /** A name of ours, any colour that CSS knows, or "none" for no frame at all. */
  color?: string
  author_name?: string
  author_link?: string
  author_icon?: string
  ts?: Date
  /** Leads to the quoted message. */
  message_link?: string
  title?: string
  title_link?: string
  title_link_download?: boolean
  collapsed?: boolean
  thumb_url?: string
  text?: string
  image_url?: string
  /** A tiny copy of the picture: PNG in Base64. */
  image_preview?: string
  image_dimensions?: { width?: number; height?: number }
  labels?: { label?: string; bgColor?: string; fontColor?: string }[]
  audio_url?: string
  audio_type?: string
  video_url?: string
  video_type?: string
  description?: string
  type?: string
  fields?: AttachmentField[]
  actions?: AttachmentAction[]
  button_alignment?: string
  attachments?: AttachmentRecord[]
}

/** What one is drawn with. */
export interface AttachmentData extends AttachmentRecord {
  msg: Pick<MessageRecord, '_id' | 'rid' | 'file'>
  settings: MessageContext['settings']
}

export interface AttachmentField {
  title?: string
  value?: string | number
  /** Leaves room for another one beside it. */
  short?: boolean
  /** Asks for a template of its own. */
  type?: string
}

export interface AttachmentAction {
  type?: string
  text?: string
  image_url?: string
  url?: string
  /** What the button says for whoever presses it. */
  msg?: string
  msg_in_chat_window?: boolean
  msg_processing_type?: string
}

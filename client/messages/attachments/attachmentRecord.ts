import type { MessageRecord } from '../../foundation/data/records'
import type { MessageData } from '../../rooms/list/Messages'
import type { MessageContext } from '../../rooms/list/renderContext'

/** A message's attachment: a quoted message, a file, or a card from an integration. */
export interface AttachmentRecord {
  pretext?: string
  /** The fields that use message formatting. */
  mrkdwn_in?: string[]
  /** One of our colour names, any CSS colour, or "none" for no border. */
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
  /** While image recognition is off, the texts that it once gave stay texts and are not shown. */
  labels?: (string | { label?: string; bgColor?: string; fontColor?: string })[]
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

/** The data of the attachment template. */
export interface AttachmentData extends AttachmentRecord {
  msg: Pick<MessageRecord, '_id' | 'rid' | 'file'>
  settings: MessageContext['settings']
  /** The data of the message that it belongs to, or of the attachment around it. */
  parent?: MessageData | AttachmentData
}

export interface AttachmentField {
  title?: string
  value?: string | number
  /** Half width, so that two fit side by side. */
  short?: boolean
  /** Selects a registered field template. */
  type?: string
}

export interface AttachmentAction {
  type?: string
  text?: string
  image_url?: string
  url?: string
  /** The message that the button sends as the user. */
  msg?: string
  msg_in_chat_window?: boolean
  msg_processing_type?: string
}

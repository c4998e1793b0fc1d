/** What the widget reads of the server's records. */

export interface Department {
  _id: string
  name: string
  showOnRegistration?: boolean
  showOnOfflineForm?: boolean
}

export interface TriggerAction {
  name: string
  params: { sender: string; msg: string; name?: string }
}

export interface Trigger {
  _id: string
  runOnce?: boolean
  conditions: { name: string; value: string }[]
  actions: TriggerAction[]
}

export interface Config {
  enabled?: boolean
  /** An agent is available. Unknown until the server has answered once. */
  online?: boolean
  settings: {
    registrationForm?: boolean
    nameFieldRegistrationForm?: boolean
    emailFieldRegistrationForm?: boolean
    forceAcceptDataProcessingConsent?: boolean
    displayOfflineForm?: boolean
    fileUpload?: boolean
    allowSwitchingDepartments?: boolean
    showConnecting?: boolean
    transcript?: boolean
    agentHiddenInfo?: boolean
    language?: string
  }
  theme: { title?: string; color?: string; offlineTitle?: string; offlineColor?: string }
  messages: {
    transcriptMessage?: string
    conversationFinishedMessage?: string
    conversationFinishedText?: string
    registrationFormMessage?: string
    offlineMessage?: string
    offlineSuccessMessage?: string
    offlineUnavailableMessage?: string
    dataProcessingConsentText?: string
  }
  triggers: Trigger[]
  departments: Department[]
}

/** The configuration as it comes, with the visitor's own situation in it. */
export interface ConfigAnswer extends Partial<Config> {
  agent?: Agent
  room?: Room
  guest?: Visitor
  queueInfo?: QueueInfo
  resources?: { sound?: string }
}

export interface Sender {
  _id?: string
  username?: string
  name?: string
}

export interface Agent extends Sender {
  status?: string
  emails?: { address: string }[]
  phone?: { phoneNumber: string }[]
  customFields?: { phone?: string }
  /** The server keeps all else about the agent to itself. */
  hiddenInfo?: boolean
}

export interface Visitor {
  _id: string
  token: string
  username?: string
  visitorEmails?: { address: string }[]
}

export interface Room {
  _id: string
  servedBy?: { _id: string }
  departmentId?: string
}

export interface QueueInfo {
  /** 1 for the first in the queue. */
  spot: number
  estimatedWaitTimeSeconds?: number
  message?: { text?: string; user?: Sender }
}

export interface Attachment {
  audio_url?: string
  video_url?: string
  image_url?: string
  image_type?: string
  title_link?: string
  title?: string
  /** What was written to a file. */
  description?: string
  /** With one of these two, the attachment quotes a message. */
  message_link?: string
  tmid?: string
  text?: string
  attachments?: Attachment[]
}

export interface Message {
  _id: string
  rid?: string
  /** ISO 8601 in UTC, so the order of the texts is the order of the times. */
  ts: string
  msg?: string
  /** The type of a system message. */
  t?: string
  u?: Sender
  /** The message that this one answers in a thread. */
  tmid?: string
  replies?: string[]
  editedAt?: unknown
  attachments?: Attachment[]
}

export type RoomEvent =
  { type: 'agentData'; data: Agent } | { type: 'agentStatus'; status: string } | { type: 'queueData'; data: QueueInfo }

// The stand-in server reads this file too.

export type Kind = 'incoming' | 'outgoing'

export const permissionsOf = (kind: Kind) =>
  ({
    all: `manage-${kind}-integrations`,
    own: `manage-own-${kind}-integrations`,
  }) as const

export const defaultUsername = 'vylo.bot'

export const retryDelays = ['powers-of-ten', 'powers-of-two', 'increments-of-two'] as const
export type RetryDelay = (typeof retryDelays)[number]
export const defaultRetries = { retryCount: 6, retryDelay: 'powers-of-ten' } as const

type EventField = 'channel' | 'triggerWords' | 'targetRoom'

const event = (value: string, label: string, ...fields: EventField[]) => ({
  label,
  value,
  use: {
    channel: fields.includes('channel'),
    triggerWords: fields.includes('triggerWords'),
    targetRoom: fields.includes('targetRoom'),
  },
})

/** What can trigger an outgoing webhook, and which of its fields each event uses. */
export const outgoingEvents = [
  event('sendMessage', 'Integrations_Outgoing_Type_SendMessage', 'channel', 'triggerWords'),
  event('fileUploaded', 'Integrations_Outgoing_Type_FileUploaded', 'channel'),
  event('roomArchived', 'Integrations_Outgoing_Type_RoomArchived'),
  event('roomCreated', 'Integrations_Outgoing_Type_RoomCreated'),
  event('roomJoined', 'Integrations_Outgoing_Type_RoomJoined', 'channel'),
  event('roomLeft', 'Integrations_Outgoing_Type_RoomLeft', 'channel'),
  event('userCreated', 'Integrations_Outgoing_Type_UserCreated', 'targetRoom'),
]

/** An event that only the server knows goes by its own name, and uses none of the fields. */
export const outgoingEvent = (name = '') => outgoingEvents.find(({ value }) => value === name) ?? event(name, name)

/** Who a webhook's messages appear to come from. */
export interface Sender {
  username: string
  alias?: string
  emoji?: string
  avatar?: string
}

interface CommonFields extends Sender {
  enabled: boolean
  name?: string
  script?: string
  scriptEnabled: boolean
}

export interface IncomingFields extends CommonFields {
  channel: string
}

export interface OutgoingFields extends CommonFields {
  event: string
  channel?: string
  targetRoom?: string
  triggerWords?: string[]
  urls: string[]
  token?: string
  impersonateUser: boolean
  retryFailedCalls: boolean
  retryCount: number
  retryDelay: RetryDelay
  triggerWordAnywhere: boolean
  runOnEdits: boolean
}

export interface Integration extends CommonFields, Partial<Omit<OutgoingFields, keyof CommonFields>> {
  _id: string
  type: `webhook-${Kind}`
  scriptError?: { name: string; message: string }
  _createdAt: Date | string
  _createdBy?: { username?: string }
}

/** One call of an outgoing webhook. Its times are dates from the stream, and texts from REST. */
export interface HistoryEntry {
  _id: string
  _createdAt: Date | string
  _updatedAt: Date | string
  event: string
  step: string
  error?: boolean
  finished?: boolean
  data?: unknown
  prepareSentMessage?: unknown
  processSentMessage?: unknown
  url?: string
  httpCallData?: unknown
  httpError?: unknown
  httpResult?: unknown
  errorStack?: unknown
}

export type HistoryEvent =
  | { type: 'inserted'; data: HistoryEntry }
  | { type: 'updated'; id: string; diff: Partial<HistoryEntry> }
  | { type: 'removed'; id?: string }

/*
 * Talks to the server's livechat endpoints on the visitor's behalf. The methods of `api` put
 * together a path and fields, which get and send pass on to request. That returns the parsed
 * answer, or throws a Refusal for a status of 400 and above. Other failures keep their own type,
 * so isRefusal tells callers whether the server has said no or the outcome is open. Records that
 * the widget can't do without are checked first, and an unusable one counts as a failure.
 */
import { passing } from '../../client/platform/checks'
import { holdReload } from '../../client/platform/upgrades'
import type { Guest } from '../host/protocol'
import { type LiveText, t } from '../languages/translate'
import { state } from '../state/store'
import { attachmentUrlFor, serverUrl } from './address'
import { checkAgent, checkConfig, checkMessage, checkRoom, checkVisitor } from './checks'

interface RefusalBody {
  error?: string
  message?: string
  reason?: string
  sizeAllowed?: string
}

/** The server has answered, and said no. */
class Refusal extends Error {
  readonly data: RefusalBody

  constructor(status: number, data: RefusalBody) {
    super(`Refused with status ${status}`)
    this.data = data
  }
}

export const isRefusal = (failure: unknown) => failure instanceof Refusal

/** What the server said to a failed request: nothing, if it never answered. */
export const refusalOf = (failure: unknown) => (isRefusal(failure) ? failure.data : {})

/** The server's reason for a failure, or else that it could not be reached. */
export const failureText = (failure: unknown): LiveText => {
  // Returns a function, so that t() is called when the text is shown and not when the failure
  // occurs. `error` goes before `message` if both are there.
  const { error, message } = refusalOf(failure)
  return () => error || message || t('Livechat is not connected.')
}

/** A request that hangs must not block the forms and the messages behind it for ever. */
const patience = 30_000

let running = 0
// Asked as a function, since the count changes with every request.
holdReload(() => running > 0)

const request = async <Answer>(path: string, init: RequestInit): Promise<Answer> => {
  running++
  // Counts down after a failure too, or one lost connection would hold the reload for good.
  const response = await fetch(`${serverUrl}/api/v1/livechat/${path}`, init).finally(() => running--)
  const text = await response.text()
  // An empty body is not JSON, and parsing it would throw.
  const data = text ? JSON.parse(text) : {}
  // Comes after the parsing, so that the refusal can carry the server's reason.
  if (response.status >= 400) throw new Refusal(response.status, data)
  return data
}

const get = <Answer = Record<string, unknown>>(
  path: string,
  parameters: Record<string, string | number | undefined> = {},
) => {
  // An undefined value would be sent as the word "undefined". With { token: 'a b', rid: undefined
  // } the query is token=a%20b.
  const given = Object.entries(parameters).filter(([, value]) => value !== undefined)
  const query = given.map(([key, value]) => `${key}=${encodeURIComponent(value!)}`).join('&')
  return request<Answer>(`${path}?${query}`, { signal: AbortSignal.timeout(patience) })
}

const send = <Answer = Record<string, unknown>>(path: string, fields: object, method = 'POST') => {
  const body = JSON.stringify(fields)
  return request<Answer>(path, {
    method,
    headers: { 'Content-Type': 'application/json' },
    body,
    // It must not get lost when the host page changes. Browsers promise that for short requests only.
    keepalive: body.length < 10_000,
    signal: AbortSignal.timeout(patience),
  })
}

/**
 * Reads the token at each call, so the first request after a change of visitor already carries the
 * new one.
 */
const signed = <Fields extends object>(fields: Fields) => ({ token: state.token, ...fields })
const tokenInPath = () => encodeURIComponent(state.token)

/** Without it, the answer is as good as none. */
const needed = <T>(record: T | undefined) => {
  if (!record) throw new Error('The server sent no usable record')
  return record
}

type Outcome = { success?: boolean; message?: string }

/** The visitor's endpoints. Their token is all that identifies them. */
export const api = {
  config: async () => needed(checkConfig((await get('config', signed({}))).config)),
  grantVisitor: async (visitor: Guest) => needed(checkVisitor((await send('visitor', { visitor })).visitor)),
  deleteVisitor: () => send(`visitor/${tokenInPath()}`, {}, 'DELETE'),
  updateVisitorStatus: (status: 'online' | 'away') => send('visitor.status', signed({ status })),
  sendCustomField: (field: { key: string; value: unknown; overwrite: boolean }) => send('custom.field', signed(field)),
  sendVisitorNavigation: (rid: string | undefined, pageInfo: object) => send('page.visited', signed({ rid, pageInfo })),

  room: async (agentId?: string) => needed(checkRoom((await get('room', signed({ agentId }))).room)),
  closeChat: (rid: string) => send('room.close', signed({ rid })),
  transferChat: (rid: string, department: string) => send<Outcome>('room.transfer', signed({ rid, department })),
  requestTranscript: (rid: string, email: string) => send<Outcome>('transcript', signed({ rid, email })),
  // Without needed(), unlike the other records: that there is no agent to name is not a failure.
  nextAgent: async (department = '') => checkAgent((await get(`agent.next/${tokenInPath()}`, { department })).agent),

  message: async (id: string, rid?: string) =>
    needed(checkMessage((await get(`message/${encodeURIComponent(id)}`, signed({ rid }))).message)),
  /** Newest first. `count` includes those that can't be used. */
  loadMessages: async (rid: string, limit?: number) => {
    const { messages } = await get<{ messages: unknown[] }>(`messages.history/${rid}`, signed({ limit }))
    // If 2 of 50 messages fail the check, 48 are returned with a count of 50, so a caller can
    // still tell that a full page came.
    return { messages: passing(checkMessage, messages), count: messages.length }
  },
  sendMessage: (rid: string, msg: string) => send('message', signed({ rid, msg })),
  sendOfflineMessage: async (fields: object) => (await send<Outcome>('offline.message', fields)).message,
  file: async (path: string) => {
    const response = await fetch(attachmentUrlFor(path))
    // This download does not go through request(), so it makes its own refusal, with a text that
    // failureText can show.
    if (!response.ok) throw new Refusal(response.status, { error: 'The file could not be downloaded.' })
    return response.blob()
  },
  // No content type is set, because fetch adds the one for FormData together with its boundary.
  // Nor is there a time limit like that of get and send, so a slow upload is not broken off after
  // 30 seconds.
  uploadFile(rid: string, file: File) {
    const body = new FormData()
    body.append('file', file)
    return request(`upload/${rid}`, { method: 'POST', headers: { 'x-visitor-token': state.token }, body })
  },
}

import { accounts } from '../../platform/accounts'
import { requestURL } from '../../platform/host'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'

/**
 * What the client reads of each endpoint's answer. A folder adds those that it asks in its `names.ts`, with ":id" for each
 * part of the path that the caller fills in:
 *
 *     declare module '../foundation/network/rest' {
 *       interface Endpoints {
 *         'GET v1/livechat/department/:id': { department?: LivechatDepartment }
 *       }
 *     }
 *
 * A path that is only known at run time may be any `string`, and answers `unknown`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: other folders extend it
export interface Endpoints {}

/** A path as it stands in `Endpoints`: without its query, and with ":id" for what is filled in. */
export type Pattern<Path extends string> = Path extends `${infer Bare}?${string}`
  ? Pattern<Bare>
  : Path extends `${infer First}/${infer Rest}`
    ? `${Pattern<First>}/${Pattern<Rest>}`
    : string extends Path
      ? ':id'
      : Path

/** The path itself if `Endpoints` has it below `Start`, such as "GET v1/". */
export type Known<Start extends string, Path extends string> = string extends Path
  ? Path
  : `${Start}${Pattern<Path>}` extends keyof Endpoints
    ? Path
    : keyof Endpoints

export type Answer<Name extends string> = Name extends keyof Endpoints ? Endpoints[Name] : unknown

type Params = Record<string, unknown>

/** Carries the finished request, as callers read it. */
export class RequestError extends Error {
  // biome-ignore lint/suspicious/noExplicitAny: each endpoint fails in its own words
  readonly xhr: { status: number; responseText: string; responseJSON?: any }

  constructor(reason: string, xhr: RequestError['xhr']) {
    super(reason)
    this.xhr = xhr
  }
}

const written = (value: unknown) => {
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

/** A missing record costs only itself. */
const withoutGaps = (_: string, value: unknown) =>
  Array.isArray(value) && value.every((item) => typeof item === 'object') ? value.filter(Boolean) : value

const parsed = (text: string) => {
  try {
    return JSON.parse(text, withoutGaps)
  } catch {
    return undefined
  }
}

const whenAnswering = () => retry(() => fetch(requestURL('_timesync'), { cache: 'no-store' }))

const request = async (method: string, endpoint: string, params: Params | undefined, body?: BodyInit) => {
  const path = `api/${endpoint}${APIClient._generateQueryFromParams(params)}`
  const login = accounts.stored()
  const headers = new Headers(login && { 'X-User-Id': login.userId, 'X-Auth-Token': login.token })
  // For FormData the browser sets the content type, including the multipart boundary.
  if (!(body instanceof FormData)) headers.set('Content-Type', 'application/json')
  const fail = (error: Error) => {
    const errorType = method === 'GET' ? 'no-answer' : 'connection-lost'
    // Like a lost method call, any other request may have been carried out.
    if (method !== 'GET') whenAnswering().then(() => realtime.unseenChanges.changed())
    throw new RequestError(error.message, { status: 0, responseText: '', responseJSON: { errorType } })
  }
  // After "Back", browsers would otherwise give an old answer.
  const answer = await fetch(requestURL(path), { method, headers, body, cache: 'no-cache' }).catch(fail)
  const responseText = await answer.text().catch(fail)
  const isJSON = answer.headers.get('Content-Type')?.includes('json')
  const responseJSON = isJSON ? parsed(responseText) : undefined
  const isRefusal = !answer.ok || responseJSON?.success === false
  if (isRefusal || (isJSON && responseJSON === undefined)) {
    throw new RequestError(answer.statusText, { status: answer.status, responseText, responseJSON })
  }
  return isJSON ? responseJSON : responseText
}

type Ask<Start extends string, Rest extends unknown[]> = <Path extends string>(
  endpoint: Known<Start, Path>,
  ...rest: Rest
) => Promise<Answer<`${Start}${Pattern<Path>}`>>

/** `post` and `upload` take the query parameters before the body, or the body alone. */
interface Client<Root extends string> {
  get: Ask<`GET ${Root}`, [params?: Params]>
  delete: Ask<`DELETE ${Root}`, [params?: Params]>
  post: Ask<`POST ${Root}`, [params: Params, body: unknown] | [body?: unknown]>
  upload: Ask<`POST ${Root}`, [params: Params, form: FormData] | [form: FormData]>
}

const under = <Root extends string>(root: Root): Client<Root> => ({
  get: (endpoint, params) => request('GET', root + endpoint, params),
  delete: (endpoint, params) => request('DELETE', root + endpoint, params),
  post(endpoint, ...rest) {
    const [params, body] = rest.length > 1 ? rest : [undefined, rest[0]]
    return request('POST', root + endpoint, params as Params, body === undefined ? undefined : JSON.stringify(body))
  },
  upload(endpoint, ...rest) {
    const [params, form] = rest.length > 1 ? rest : [undefined, rest[0]]
    return request('POST', root + endpoint, params as Params, form as FormData)
  },
})

/** The REST client. Requests carry the logged-in user's credentials. */
export const APIClient = {
  ...under(''),
  v1: under('v1/'),

  /** Takes raw values: they are encoded here, once. */
  _generateQueryFromParams(params: Params | undefined) {
    const known = Object.entries(params ?? {}).filter(([, value]) => value !== undefined)
    const pairs = known.map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(written(value))}`)
    return pairs.length > 0 ? `?${pairs.join('&')}` : ''
  },
}

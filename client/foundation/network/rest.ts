import { accounts } from '../../platform/accounts'
import { requestURL } from '../../platform/host'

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

const parsed = (text: string) => {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const request = async (method: string, endpoint: string, params: Params | undefined, body?: BodyInit) => {
  const path = `api/${endpoint}${APIClient._generateQueryFromParams(params)}`
  const login = accounts.stored()
  const headers = new Headers(login && { 'X-User-Id': login.userId, 'X-Auth-Token': login.token })
  // For FormData the browser sets the content type, including the multipart boundary.
  if (!(body instanceof FormData)) headers.set('Content-Type', 'application/json')
  const answer = await fetch(requestURL(path), { method, headers, body }).catch((error: Error) => {
    throw new RequestError(error.message, { status: 0, responseText: '' })
  })
  const responseText = await answer.text()
  const isJSON = answer.headers.get('Content-Type')?.includes('json')
  const responseJSON = isJSON ? parsed(responseText) : undefined
  if (!answer.ok || (isJSON && responseJSON === undefined)) {
    throw new RequestError(answer.statusText, { status: answer.status, responseText, responseJSON })
  }
  return isJSON ? responseJSON : responseText
}

/** `post` and `upload` take the query parameters before the body, or the body alone. */
// biome-ignore-start lint/suspicious/noExplicitAny: each endpoint answers in its own form
const under = (root: string) => ({
  get: <T = any>(endpoint: string, params?: Params): Promise<T> => request('GET', root + endpoint, params),
  delete: <T = any>(endpoint: string, params?: Params): Promise<T> => request('DELETE', root + endpoint, params),
  post<T = any>(endpoint: string, ...rest: [params: Params, body: unknown] | [body?: unknown]): Promise<T> {
    const [params, body] = rest.length > 1 ? rest : [undefined, rest[0]]
    return request('POST', root + endpoint, params as Params, body === undefined ? undefined : JSON.stringify(body))
  },
  upload<T = any>(endpoint: string, ...rest: [params: Params, form: FormData] | [form: FormData]): Promise<T> {
    const [params, form] = rest.length > 1 ? rest : [undefined, rest[0]]
    return request('POST', root + endpoint, params as Params, form as FormData)
  },
})
// biome-ignore-end lint/suspicious/noExplicitAny: end of the endpoints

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

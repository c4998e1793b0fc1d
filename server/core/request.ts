import type { IncomingHttpHeaders } from 'node:http'
import { Caller, type Context } from './caller'
import { check, parseJson } from './check'
import type { Credentials } from './credentials'
import { ServerError } from './errors'
import type { StoredFile } from './replies'
import { decodePath } from './router'

interface RequestParts {
  /** Decoded, and without the server's prefix. */
  path: string
  params: Record<string, string>
  query: URLSearchParams
  headers: IncomingHttpHeaders
  bytes: Buffer
}

/** One HTTP request. Its user is the one whose id and token are in its headers. */
export class HttpRequest extends Caller {
  readonly path: string
  readonly params: Record<string, string>
  readonly query: URLSearchParams
  readonly headers: IncomingHttpHeaders
  /** The body as it came. */
  readonly bytes: Buffer
  /** The fields of a JSON body, or the text fields of a form. */
  body: Record<string, unknown> = {}
  /** The files of a multipart form, by field name. */
  readonly files = new Map<string, StoredFile>()
  readonly #credentials: Credentials

  constructor(context: Context & { credentials: Credentials }, { path, params, query, headers, bytes }: RequestParts) {
    super(context)
    this.#credentials = context.credentials
    this.path = path
    this.params = params
    this.query = query
    this.headers = headers
    this.bytes = bytes
    this.authenticate(headers['x-user-id'], headers['x-auth-token'])
  }

  /** For routes that also take the login from cookies or the query. A wrong pair changes nothing. */
  authenticate(userId: unknown, token: unknown) {
    const login = this.#credentials.find(String(token)) ?? this.#credentials.find(String(token), 'api')
    if (!login || login.userId !== userId) return
    // An access token outlives the logins of a user who has been deactivated.
    if (this.data.users.findOne(login.userId)?.active !== false) this.userId = login.userId
  }

  cookie(name: string) {
    const pair = this.headers.cookie?.split(/;\s*/).find((pair) => pair.startsWith(`${name}=`))
    return pair && decodePath(pair.slice(name.length + 1))
  }

  override requireUser() {
    if (!this.user) throw new ServerError(401, 'You must be logged in to do this.')
    return super.requireUser()
  }

  /** Fills `body` and `files`. Any other content type is read as JSON only if `alwaysJson`. */
  async parseBody(alwaysJson: boolean) {
    const type = this.headers['content-type'] ?? ''
    if (this.bytes.length === 0) return
    if (/^(multipart\/form-data|application\/x-www-form-urlencoded)/.test(type)) return this.#parseForm(type)
    if (!alwaysJson && !type.startsWith('application/json')) return
    const body = parseJson(String(this.bytes))
    check(body, 'object')
    this.body = body
  }

  async #parseForm(type: string) {
    const response = new Response(new Uint8Array(this.bytes), { headers: { 'content-type': type } })
    const form = await response.formData().catch(() => {
      throw new ServerError(400, 'Invalid form')
    })
    for (const [field, value] of form) {
      if (typeof value === 'string') this.body[field] = value
      else this.files.set(field, { name: value.name, type: value.type, bytes: Buffer.from(await value.arrayBuffer()) })
    }
  }
}

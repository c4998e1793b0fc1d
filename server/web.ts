/*
 * Turns each HTTP request into a status, headers and a body. The function that web returns passes
 * the request to answer, which settles the prefix first and then tries the fault setter, REST
 * endpoints, files the server makes, the built client's files and, last, the client's page. Steps
 * refuse by throwing, and failure turns whatever was thrown into a JSON reply. A REST endpoint
 * gets a RestRequest, which carries the caller's login, query and parsed body.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { Caller, refusal, ServerError } from './caller'
import type { Options, Server } from './server'

/**
 * Without a status the reply is a 200, and without a body it has headers alone, as the redirect
 * does.
 */
export interface Served {
  status?: number
  headers?: OutgoingHttpHeaders
  body?: string | Buffer
}

/**
 * Also decides which missing files get a 404 instead of the page, so adding an extension changes
 * both.
 */
const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}

export const typed = (extension: string, body: string | Buffer, headers?: OutgoingHttpHeaders): Served => ({
  headers: { 'content-type': types[extension], ...headers },
  body,
})

/** One call of an endpoint, made by the person whose login stands in its headers. */
export class RestRequest extends Caller {
  readonly query: URLSearchParams
  readonly body: Record<string, unknown>

  constructor(server: Server, { headers }: IncomingMessage, query: URLSearchParams, body: Record<string, unknown>) {
    super(server.data)
    this.query = query
    this.body = body
    const login = server.credentials.find(String(headers['x-auth-token']))
    // The token must belong to the user id sent with it. Otherwise the call goes on without this
    // login, and an endpoint that needs one refuses it through requireUser.
    if (login && login.userId === headers['x-user-id']) this.userId = login.userId
  }

  override requireUser() {
    if (!this.user) throw new ServerError(401, 'You must be logged in to do this.')
    return super.requireUser()
  }
}

/** People type addresses too: "/channel/100%" is one. */
const decodePath = (path: string) => {
  try {
    return decodeURIComponent(path)
  } catch {
    // A stray percent sign makes the decoder throw. The whole path then stays as typed, so
    // "/a%20b%" keeps its "%20".
    return path
  }
}

const readJson = async (request: IncomingMessage) => {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  // Requests without a body, such as a plain GET, count as an empty object rather than as invalid
  // JSON.
  if (chunks.length === 0) return {}
  try {
    // The chunks are joined before decoding, since one may end in the middle of a character.
    return JSON.parse(String(Buffer.concat(chunks)))
  } catch {
    throw new ServerError(400, 'Invalid JSON')
  }
}

const json = (status: number, value: unknown): Served => ({ ...typed('.json', JSON.stringify(value)), status })

const failure = (thrown: unknown) => {
  const { error, reason, details } = refusal(thrown)
  // A numeric error becomes the HTTP status; any other gives 400 and is told by errorType.
  return json(typeof error === 'number' ? error : 400, { success: false, error: reason, errorType: error, details })
}

/** Answers all that browsers ask by HTTP: endpoints, made files, the built client, and its page for every other path. */
export const web = (server: Server, { dist = 'dist', prefix = '', faults }: Options) => {
  const built = async (path: string) => {
    const file = join(dist, path)
    // join resolves "..", so "/../notes.txt" becomes "notes.txt" and fails this test. The
    // separator at the end keeps a neighbour such as "dist-old" from matching.
    if (!file.startsWith(join(dist, sep))) return
    const body = await readFile(file).catch(() => undefined)
    // The build names these files after what they hold.
    const cache = path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache'
    return body && typed(extname(path), body, { 'cache-control': cache })
  }

  const page = async () => {
    const file = await built('/index.html')
    if (!file) throw new ServerError(404, 'The client is not built yet: npm run build')
    // Relative addresses in the page resolve against this base: the prefix "/chat" makes it
    // "/chat/", and an empty one leaves it as built.
    return { ...file, body: String(file.body).replace('<base href="/"', `<base href="${prefix}/"`) }
  }

  const answer = async (request: IncomingMessage): Promise<Served> => {
    const verb = request.method ?? 'GET'
    const url = new URL(request.url ?? '/', 'http://localhost')
    // With the prefix "/chat", both "/" and "/chat" are redirected to "/chat/", while "/chatter"
    // is not found.
    if (!url.pathname.startsWith(`${prefix}/`)) {
      if (url.pathname !== '/' && url.pathname !== prefix) throw new ServerError(404, 'Not found')
      return { status: 302, headers: { location: `${prefix}/` } }
    }
    const path = decodePath(url.pathname.slice(prefix.length))

    if (faults && verb === 'POST' && path === '/stand-in/faults') {
      server.faults.set(await readJson(request))
      return json(200, { success: true })
    }
    if (path.startsWith('/api/v1/')) {
      const endpoint = path.slice('/api/v1/'.length)
      const run = server.endpoint(verb, endpoint)
      if (!run) throw new ServerError(404, `No endpoint ${verb} ${endpoint}`)
      const call = new RestRequest(server, request, url.searchParams, await readJson(request))
      // success comes last, so a field of that name in the endpoint's result cannot replace it.
      return json(200, { ...(await server.faults.answer('rest', endpoint, () => run(call) as object)), success: true })
    }
    if (verb !== 'GET' && verb !== 'HEAD') throw new ServerError(404, 'Not found')
    // The bare index file is kept from built here, because it must pass through page to get its
    // base.
    const file = server.file(path) ?? (path !== '/' && path !== '/index.html' && (await built(path)))
    if (file) return file
    // A room's name may look like a file's; but a missing script must not be answered with a page.
    if (types[extname(path)] && !request.headers.accept?.includes('text/html')) throw new ServerError(404, 'Not found')
    return page()
  }

  return async (request: IncomingMessage, response: ServerResponse) => {
    const { status = 200, headers, body } = await answer(request).catch(failure)
    response.writeHead(status, headers).end(body)
  }
}

/*
 * Turns each request into a single reply and writes it out in one place. Past the prefix check, a
 * path is tried as a route, then as a built file, and at last gets the client's page with the
 * prefix and the public config written into it. Refusals are thrown as ServerError from any depth,
 * and errorReply makes a JSON body and a status of them.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join, sep } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { ServerError, toServerError } from './errors'
import { content, json, type Reply, redirect } from './replies'
import { HttpRequest } from './request'
import { decodePath } from './router'
import type { Server } from './server'

const assetExtension = /\.(css|html|ico|js|json|mp3|png|svg|txt|wasm|woff2)$/

/** A file of the build, or nothing. */
export const builtFile = async ({ dist }: Server, path: string) => {
  const file = join(dist, path)
  // join has already resolved any "..", so with dist at /srv/dist the path "/../dist-old/a"
  // becomes /srv/dist-old/a and gets nothing. Without the separator at its end, the compared start
  // would match that folder too.
  if (!file.startsWith(join(dist, sep))) return
  const body = await readFile(file).catch(() => undefined)
  // The names of these files contain a hash of their content.
  const cache = path.includes('/assets/') ? 'max-age=31536000, immutable' : 'no-cache'
  return body && content(path, body, { 'cache-control': cache })
}

const errorReply = (thrown: unknown) => {
  const { error, reason, details } = toServerError(thrown)
  return json({ success: false, error: reason, errorType: error, details }, typeof error === 'number' ? error : 400)
}

/** Answers HTTP requests: with an area's route, else with a built file, else with the client's page. */
export const requestListener = (server: Server, prefix: string) => {
  const clientPage = async () => {
    const file = await builtFile(server, '/index.html')
    if (!file) throw new ServerError(404, 'The client is not built yet: npm run build')
    const config = server.publicConfig ? JSON.stringify(server.publicConfig()) : ''
    // The config goes in through a function, since a "$&" inside a replacement string would be
    // read as a pattern.
    const body = String(file.body)
      .replace('<base href="/"', `<base href="${prefix}/"`)
      .replace(/<script id="public-config".*?>/, (start) => start + config)
    return { ...file, body }
  }

  const respond = async (incoming: IncomingMessage): Promise<Reply> => {
    const { method = 'GET', headers } = incoming
    const verb = method === 'HEAD' ? 'GET' : method
    const { pathname, searchParams: query } = new URL(incoming.url ?? '/', 'http://localhost')
    // With the prefix "/chat", both "/chat" and "/" are redirected to "/chat/", while "/chatter"
    // is refused. An empty prefix lets every path through.
    if (!pathname.startsWith(`${prefix}/`)) {
      if (pathname !== '/' && pathname !== prefix) throw new ServerError(404, 'Not found')
      return redirect(`${prefix}/`)
    }
    const encodedPath = pathname.slice(prefix.length)
    const path = decodePath(encodedPath)

    const route = server.routes.match(verb, encodedPath)
    if (route) {
      const bytes = await buffer(incoming)
      const reply = await route.handler(new HttpRequest(server, { path, params: route.params, query, headers, bytes }))
      // A handler that returns nothing passes the request on to the files and the page.
      if (reply) return reply
    }
    if (verb !== 'GET' || path.startsWith('/api/')) throw new ServerError(404, `No endpoint ${verb} ${path}`)
    // The bare index.html lacks the prefix and the config, so both of its paths go on to
    // clientPage.
    const file = path !== '/' && path !== '/index.html' && (await builtFile(server, path))
    if (file) return file
    // A room's name may look like a file name, but a missing script must not be answered with the page.
    if (assetExtension.test(path) && !headers.accept?.includes('text/html')) throw new ServerError(404, 'Not found')
    return clientPage()
  }

  return async (incoming: IncomingMessage, response: ServerResponse) => {
    const { status = 200, headers, body } = await respond(incoming).catch(errorReply)
    response.writeHead(status, headers).end(body)
  }
}

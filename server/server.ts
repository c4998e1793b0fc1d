import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { WebSocketServer } from 'ws'
import * as areaList from './areaList'
import { addSampleChats } from './areas/customerService/console/sampleChats'
import { type Area, addAreas } from './core/area'
import { parseJson } from './core/check'
import { acceptClient } from './core/protocol'
import { json } from './core/replies'
import { Server } from './core/server'
import { requestListener } from './core/web'
import { addCrowd } from './sample/crowd'
import { fillEmpty, fillSample, type SampleOptions } from './sample/fill'
import { vyloAreas } from './vyloAreaList'

export interface Options extends SampleOptions {
  port?: number
  /** The path under which everything is served, such as "/chat". */
  prefix?: string
  /** Starts before any set-up: no users, and only one room. */
  empty?: boolean
  /** Also plays the organisation platform, and switches the client's layer for it on. */
  vylo?: boolean
  /** Adds to the sample until there are 120 users and 120 rooms, and five weeks of customer chats. */
  crowd?: boolean
  /** Enables the endpoint that sets faults. */
  faults?: boolean
  /** The folder of the built client. */
  dist?: string
  /** Sees every request first, and calls `next` for those that it leaves to the stand-in. */
  middleware?: (request: IncomingMessage, response: ServerResponse, next: () => void) => void
}

/**
 * Starts a stand-in for the chat server, for trying and testing the client. It speaks the real protocol, checks what a
 * real server checks, and keeps its data in memory. It listens on loopback only, since its sample password is public.
 */
export const startServer = async (options: Options = {}) => {
  const { prefix = '', middleware = (_request, _response, next) => next() } = options
  const areas: Area[] = [...Object.values(areaList), ...(options.vylo ? vyloAreas : [])]
  const server = new Server(options.dist)
  addAreas(server, areas)
  server.socket('/websocket', (socket) => acceptClient(server, socket))
  if (options.faults) {
    server.route('POST', '/stand-in/faults', ({ bytes }) => {
      server.faults.set(parseJson(String(bytes)))
      return json({ success: true })
    })
  }

  const respond = requestListener(server, prefix)
  const http = createServer((request, response) => middleware(request, response, () => respond(request, response)))
  const sockets = new WebSocketServer({ noServer: true })
  http.on('upgrade', (request, socket, head) => {
    const [path] = (request.url ?? '').split('?')
    const route = path.startsWith(prefix) && server.sockets.match('GET', path.slice(prefix.length))
    if (!route || server.faults.closed) return socket.destroy()
    sockets.handleUpgrade(request, socket, head, (client) => route.handler(client, route.params))
  })
  await new Promise<void>((resolve, reject) => {
    http.once('error', reject).listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const { port } = http.address() as AddressInfo
  server.url = `http://localhost:${port}${prefix}`
  server.data.settings.update('Site_Url', { $set: { value: server.url, packageValue: server.url } })

  if (options.empty) fillEmpty(server)
  else {
    fillSample(server, options)
    for (const area of areas) area.sample?.(server)
    if (options.crowd) {
      addCrowd(server)
      addSampleChats(server)
    }
  }

  const heartbeat = setInterval(() => {
    for (const connection of server.connections) connection.ping()
  }, 20_000)

  return {
    url: server.url,
    port,
    server,
    hints: areas.flatMap((area) => area.hints?.(server) ?? []),
    async stop() {
      server.hooks.run('stopping')
      clearInterval(heartbeat)
      for (const client of sockets.clients) client.terminate()
      http.closeAllConnections()
      await new Promise((resolve) => http.close(resolve))
    },
  }
}

type AreaList = typeof areaList

declare module './core/settings' {
  interface Areas extends AreaList {
    /** The only one of `vyloAreas` with settings. */
    vyloPlatform: typeof import('./areas/vylo/platform')
  }
}

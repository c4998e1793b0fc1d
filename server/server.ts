import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { WebSocketServer } from 'ws'
import { accounts } from './areas/accounts'
import { avatars } from './areas/avatars'
import { commands } from './areas/commands'
import { files } from './areas/files'
import { history } from './areas/history'
import { languages } from './areas/languages'
import { messages } from './areas/messages'
import { permissions } from './areas/permissions'
import { presence } from './areas/presence'
import { rooms } from './areas/rooms'
import { search } from './areas/search'
import { settings } from './areas/settings'
import { streams } from './areas/streams'
import { twoFactor } from './areas/twoFactor'
import { users } from './areas/users'
import { type Caller, check, ServerError } from './caller'
import { Connection } from './connection'
import { Credentials } from './credentials'
import { Data } from './data'
import { Faults } from './faults'
import { fill, type SampleOptions } from './fill'
import { type RestRequest, type Served, web } from './web'

export interface Options extends SampleOptions {
  port?: number
  /** The path under which all is served, such as "/chat". */
  prefix?: string
  /** Opens the address that causes trouble on demand. */
  faults?: boolean
  /** The folder of the built client. */
  dist?: string
}

type Method = (this: Connection, ...args: unknown[]) => unknown

interface StreamRules {
  /** Who may listen to an event: anything but a true answer refuses. */
  listen(caller: Caller, eventName: string): unknown
  /** Who may send one from their browser to the others. Without it, only the server speaks. */
  send?(caller: Caller, eventName: string, ...args: unknown[]): unknown
}

/**
 * A stand-in for the chat server, for trying and testing the client: it speaks the real wire, checks what a real
 * one checks, and forgets everything when it ends. Each area adds its methods, endpoints and streams.
 */
export class Server {
  readonly data = new Data()
  readonly credentials = new Credentials()
  readonly connections = new Set<Connection>()
  readonly faults = new Faults(() => {
    for (const connection of this.connections) connection.cut()
  })
  /** Takes the letters that a real server would send. */
  mail: (to: string, text: string) => void = () => {}
  url = ''

  readonly #methods = new Map<string, Method>()
  readonly #endpoints = new Map<string, (request: RestRequest) => unknown>()
  readonly #streams = new Map<string, StreamRules>()
  readonly #files: [string, (path: string) => Served | undefined][] = []
  readonly #moved: ((userId: string) => void)[] = []

  method(name: string, run: Method) {
    this.#methods.set(name, run)
  }

  call(connection: Connection, name: string, params: unknown) {
    check(params, 'list')
    const method = this.#methods.get(name)
    if (!method) throw new ServerError(404, `Method '${name}' not found`)
    return method.apply(connection, params)
  }

  /** An endpoint under /api/v1, which answers with the fields of a record. */
  rest(verb: 'GET' | 'POST' | 'DELETE', endpoint: string, run: (request: RestRequest) => unknown) {
    this.#endpoints.set(`${verb} ${endpoint}`, run)
  }

  endpoint(verb: string, endpoint: string) {
    return this.#endpoints.get(`${verb} ${endpoint}`)
  }

  /** Files that are made when somebody asks for them; `make` gets the path after `folder`. */
  serve(folder: string, make: (path: string) => Served | undefined) {
    this.#files.push([folder, make])
  }

  file(path: string) {
    for (const [folder, make] of this.#files) if (path.startsWith(folder)) return make(path.slice(folder.length))
  }

  stream(name: string, rules: StreamRules) {
    this.#streams.set(name, rules)
    const server = this
    this.method(`stream-${name}`, function (eventName, ...args) {
      check(eventName, 'text')
      if (!rules.send?.(this, eventName, ...args)) throw new ServerError('error-not-allowed', 'Not allowed')
      server.relay(name, eventName, args, this)
    })
  }

  requireListener(caller: Caller, stream: string, eventName: unknown) {
    const rules = this.#streams.get(stream)
    if (!rules) throw new ServerError(404, `Subscription 'stream-${stream}' not found`)
    check(eventName, 'text')
    if (!rules.listen(caller, eventName)) throw new ServerError('error-not-allowed', 'Not allowed')
  }

  emit(stream: string, eventName: string, ...args: unknown[]) {
    this.relay(stream, eventName, args)
  }

  /** To all who listen but the sender. */
  relay(stream: string, eventName: string, args: unknown[], sender?: Connection) {
    const message = { msg: 'changed', collection: `stream-${stream}`, id: 'id', fields: { eventName, args } }
    for (const connection of this.connections) {
      if (connection !== sender && connection.listensTo(stream, eventName)) connection.send(message)
    }
  }

  notifyAll(event: string, ...args: unknown[]) {
    this.emit('notify-all', event, ...args)
  }

  notifyLogged(event: string, ...args: unknown[]) {
    this.emit('notify-logged', event, ...args)
  }

  notifyUser(userId: string, event: string, ...args: unknown[]) {
    this.emit('notify-user', `${userId}/${event}`, ...args)
  }

  notifyRoom(rid: string, event: string, ...args: unknown[]) {
    this.emit('notify-room', `${rid}/${event}`, ...args)
  }

  /** Calls `listener` when a person signs in on a connection or leaves one. */
  onMoved(listener: (userId: string) => void) {
    this.#moved.push(listener)
  }

  moved(userId: string) {
    for (const listener of this.#moved) listener(userId)
  }
}

const areas = [
  accounts,
  avatars,
  commands,
  files,
  history,
  languages,
  messages,
  permissions,
  presence,
  rooms,
  search,
  settings,
  streams,
  twoFactor,
  users,
]

/** Listens on this machine alone: whoever knows the sample password could do anything here. */
export const startServer = async (options: Options = {}) => {
  const { port = 0, prefix = '' } = options
  const server = new Server()
  fill(server, options)
  for (const area of areas) area(server)

  const http = createServer(web(server, options))
  const sockets = new WebSocketServer({ noServer: true })
  http.on('upgrade', (request, socket, head) => {
    if (request.url !== `${prefix}/websocket` || server.faults.closed) return socket.destroy()
    sockets.handleUpgrade(request, socket, head, (browser) => {
      const connection = new Connection(server, browser)
      server.connections.add(connection)
      browser.on('close', () => {
        server.connections.delete(connection)
        if (connection.userId) server.moved(connection.userId)
      })
    })
  })
  await new Promise<void>((resolve, reject) => http.once('error', reject).listen(port, '127.0.0.1', resolve))
  const heartbeat = setInterval(() => {
    for (const connection of server.connections) connection.ping()
  }, 20_000)

  const used = (http.address() as AddressInfo).port
  server.url = `http://localhost:${used}${prefix}`
  server.data.settings.update('Site_Url', { $set: { value: server.url } })
  return {
    url: server.url,
    port: used,
    server,
    async stop() {
      clearInterval(heartbeat)
      for (const connection of server.connections) connection.cut()
      http.closeAllConnections()
      await new Promise((resolve) => http.close(resolve))
    },
  }
}

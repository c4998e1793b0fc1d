import type { WebSocket } from 'ws'
import type {
  EventArgs,
  EventName,
  LoggedEvents,
  PublicEvents,
  RoomEvents,
  Streams as StreamEvents,
  UserEvents,
} from '../../client/foundation/network/streams'
import type { MethodName, MethodResult } from '../../client/platform/methods'
import { check } from './check'
import type { Connection } from './connection'
import { Credentials } from './credentials'
import { Data } from './data'
import { ServerError } from './errors'
import { Faults } from './faults'
import { Hooks } from './hooks'
import { type Publication, publicationSubscription } from './publications'
import { Registry } from './registry'
import { fileReply, json, type Reply, type StoredFile } from './replies'
import type { HttpRequest } from './request'
import { Router } from './router'
import { type StreamRules, Streams } from './streams'

type Awaitable<T> = T | Promise<T>
type Verb = 'GET' | 'POST' | 'PUT' | 'DELETE'
type Method<Result = unknown> = (this: Connection, ...args: unknown[]) => Awaitable<Result>
type RouteHandler = (request: HttpRequest) => Awaitable<Reply | undefined>

/** What the areas of the stand-in register with, and what they share. */
export class Server {
  readonly data = new Data()
  readonly hooks = new Hooks()
  readonly credentials = new Credentials()
  readonly connections = new Set<Connection>()
  /** Uploaded and sample files by their path. The area that stores one also serves it, with `fileReply`. */
  readonly files = new Map<string, StoredFile>()
  readonly faults = new Faults(() => {
    for (const connection of this.connections) connection.cut()
  })
  readonly streams = new Streams(this.faults)
  readonly routes = new Router<RouteHandler>()
  /** Handlers of WebSocket connections, by path. */
  readonly sockets = new Router<(socket: WebSocket, params: Record<string, string>) => void>()
  /** Receives the emails that a real server would send. */
  mail: (to: string, text: string) => void = () => {}
  /** Returns what an operator would write into the page of the client. */
  publicConfig?: () => object
  /** Without a closing slash. Known after the areas have registered, and before they add their samples. */
  url = ''
  /** The folder of the built client. */
  readonly dist: string

  readonly #methods = new Registry<Method>('method')
  readonly #publications = new Registry<Publication>('publication')

  constructor(dist = 'dist') {
    this.dist = dist
  }

  /** The name and the result are those of the client's `Methods`. The arguments are untrusted: check them. */
  method<Name extends MethodName>(name: Name, run: Method<MethodResult<Name>>) {
    this.#methods.add(name, run)
  }

  /** For tests that need a method to behave differently. */
  replaceMethod<Name extends MethodName>(name: Name, run: Method<MethodResult<Name>>) {
    this.#methods.set(name, run)
  }

  call(connection: Connection, name: string, params: unknown) {
    check(params, 'array')
    const method = this.#methods.get(name)
    if (!method) throw new ServerError(404, `Method '${name}' not found`)
    return method.apply(connection, params)
  }

  /** A JSON endpoint under /api/v1, unless it starts with a slash. `success: true` is added to what `run` returns. */
  rest(verb: Verb, endpoint: string, run: (request: HttpRequest) => Awaitable<object | undefined> | Awaitable<void>) {
    this.routes.add(verb, endpoint.startsWith('/') ? endpoint : `/api/v1/${endpoint}`, async (request) => {
      await request.parseBody(true)
      const fields = await this.faults.apply('rest', endpoint, () => run(request))
      return json({ ...(fields as object), success: true })
    })
  }

  /** A page, a file or a raw upload. If `run` returns nothing, the request goes on to the built client. */
  route(verb: Verb, path: string, run: RouteHandler) {
    this.routes.add(verb, path, async (request) => {
      await request.parseBody(false)
      return this.faults.apply('route', path, () => run(request))
    })
  }

  /** Lets anybody fetch what `files` holds under paths of this pattern. */
  serveFiles(path: string) {
    this.route('GET', path, (request) => {
      const file = this.files.get(request.path)
      if (!file) throw new ServerError(404, 'Not found')
      return fileReply(file, request)
    })
  }

  socket(path: string, accept: (socket: WebSocket, params: Record<string, string>) => void) {
    this.sockets.add('GET', path, accept)
  }

  publish(name: string, publication: Publication) {
    this.#publications.add(name, publication)
  }

  stream(name: string, rules: StreamRules) {
    const { streams } = this
    streams.add(name, rules)
    this.#methods.add(`stream-${name}`, function (eventName, ...args) {
      check(eventName, 'string')
      streams.require('send', this, name, eventName, args)
      streams.emit(name, eventName, args)
    })
  }

  subscription(connection: Connection, name: string, params: unknown[]) {
    const publication = this.#publications.get(name)
    if (publication) return publicationSubscription(connection, publication, params)
    const stream = name.replace(/^stream-/, '')
    if (stream === name || !this.streams.has(stream)) throw new ServerError(404, `Subscription '${name}' not found`)
    return this.streams.subscription(connection, stream, params)
  }

  /** Here and below, the events and their arguments are those that the client declares. */
  emit<Name extends keyof StreamEvents, Event extends EventName<Name>>(
    stream: Name,
    event: Event,
    ...args: EventArgs<StreamEvents[Name][Event]>
  ) {
    this.streams.emit(stream, event, args)
  }

  notifyAll<Event extends keyof PublicEvents>(event: Event, ...args: EventArgs<PublicEvents[Event]>) {
    this.emit('notify-all', event, ...args)
  }

  notifyLogged<Event extends keyof LoggedEvents>(event: Event, ...args: EventArgs<LoggedEvents[Event]>) {
    this.emit('notify-logged', event, ...args)
  }

  notifyUser<Event extends keyof UserEvents>(userId: string, event: Event, ...args: EventArgs<UserEvents[Event]>) {
    this.emit('notify-user', `${userId}/${event}`, ...args)
  }

  notifyRoom<Event extends keyof RoomEvents>(rid: string, event: Event, ...args: EventArgs<RoomEvents[Event]>) {
    this.emit('notify-room', `${rid}/${event}`, ...args)
  }
}

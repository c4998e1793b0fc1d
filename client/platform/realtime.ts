import { decode, encode } from './ejson'
import { Emitter } from './emitter'
import { absoluteURL } from './host'
import { Published } from './published'
import { ReactiveVar } from './reactivity'
import { type Message, SteadySocket } from './socket'
import { Changes } from './store/changes'
import type { Collection } from './store/collection'

/** What the server answers instead of a result, and what a client stub may throw. */
export class RealtimeError extends Error {
  /** A code for callers to test. */
  readonly error: string | number
  readonly reason?: string
  // biome-ignore lint/suspicious/noExplicitAny: each error has details of its own
  readonly details?: any

  constructor(error: string | number, reason?: string, details?: unknown) {
    super(reason ? `${reason} [${error}]` : `[${error}]`)
    this.error = error
    this.reason = reason
    this.details = details
  }
}

export interface StubContext {
  userId: string | null
  /** What the stub changes is taken back when the server refuses. What it changes after a pause goes through `run`. */
  changes: Changes
}

// biome-ignore lint/suspicious/noExplicitAny: each method has arguments of its own
type Stub = (this: StubContext, ...args: any[]) => unknown

interface Call {
  id: string
  text: string
  context: StubContext
  /** Settles once the stub has done all it does. */
  simulated: Promise<unknown>
  repeatable: boolean
  sent: boolean
  resolve(result: unknown): void
  reject(error: RealtimeError): void
}

interface SubscriptionEvents {
  ready?(): void
  /** However it came to its end; with an error when the server refused or ended it. */
  stopped?(error?: RealtimeError): void
}

interface Subscription {
  text: string
  ready: ReactiveVar<boolean>
  events: SubscriptionEvents
}

const pack = (message: Message) => JSON.stringify(encode(message))

const errorOf = ({ error, reason, details }: Message) => new RealtimeError(error, reason, details)

/** Method calls, subscriptions and published records over a DDP connection that outlives its sockets. */
export class Connection {
  /**
   * Tells the server on each new socket what it must know before all else, such as who is logged in. When that
   * fails, the socket is given up and another one tried later.
   */
  introduce: (call: Connection['call']) => Promise<void> = async () => {}

  readonly #address: () => string
  readonly #socket: SteadySocket
  /** Counts the sockets: what began on one of them must not go on with the next. */
  #turn = 0
  /** Whether the server knows us, so that calls and subscriptions may go out. */
  #introduced = false
  #userId: string | null = null
  #lastId = 0

  readonly #stubs = new Map<string, Stub>()
  #simulation: StubContext | undefined
  readonly #calls = new Map<string, Call>()

  readonly #subscriptions = new Map<string, Subscription>()
  /** Those that the present socket has yet to confirm. */
  readonly #renewing = new Set<string>()
  readonly #published = new Map<string, Published>()

  readonly #events = new Emitter()
  #clockOffset = 0

  constructor(address: () => string) {
    this.#address = address
    this.#socket = new SteadySocket(address, {
      opened: () => this.#socket.send(pack({ msg: 'connect', version: '1', support: ['1'] })),
      received: (message) => this.#receive(message),
      lost: () => this.#lose(),
    })
  }

  /** Connects now, also when the next attempt is due later or somebody has disconnected. */
  connect() {
    this.#socket.connect()
  }

  reconnect() {
    this.#socket.connect()
  }

  /** Stays offline until somebody connects. */
  disconnect() {
    this.#socket.disconnect()
  }

  status() {
    return this.#socket.status()
  }

  /** The server's clock, in ms. */
  serverTime() {
    return Date.now() + this.#clockOffset
  }

  // biome-ignore lint/suspicious/noExplicitAny: callers know what the method answers
  call<T = any>(method: string, ...args: unknown[]) {
    return this.apply<T>(method, args)
  }

  /**
   * Without a connection the call waits for one. When the connection breaks before the answer, nobody knows whether
   * the server did the work, so the call fails; a `repeatable` one is sent again.
   */
  // biome-ignore lint/suspicious/noExplicitAny: callers know what the method answers
  apply<T = any>(method: string, args: unknown[], { repeatable = false } = {}): Promise<T> {
    const outer = this.#simulation
    // Inside a stub only stubs run: the server does the inner work by itself.
    if (outer) return new Promise((resolve) => resolve(this.#simulate(method, args, outer) as T))
    return this.#request(method, args, { userId: this.#userId, repeatable, ahead: false })
  }

  /** Client halves of server methods. They run at once, and show what the server is about to do. */
  stubs(methods: Record<string, Stub>) {
    for (const [name, stub] of Object.entries(methods)) this.#stubs.set(name, stub)
  }

  /** Whether a call has no answer yet. */
  busy() {
    return this.#calls.size > 0
  }

  async whenIdle() {
    if (this.busy()) await new Promise<void>((resolve) => this.#events.once('idle', resolve))
  }

  /** Says who is logged in. What somebody else has called for ends here: the answers are not for this person. */
  setUser(userId: string | null) {
    const before = this.#userId
    this.#userId = userId
    if (before === null) return
    for (const call of [...this.#calls.values()]) {
      if (call.context.userId === before)
        this.#refuse(call, new RealtimeError('login-ended', 'You have been logged out'))
    }
  }

  subscribe(name: string, params: unknown[], events: SubscriptionEvents = {}) {
    const id = this.#newId()
    const subscription = { text: pack({ msg: 'sub', id, name, params }), ready: new ReactiveVar(false), events }
    this.#subscriptions.set(id, subscription)
    if (this.#introduced) this.#socket.send(subscription.text)
    return {
      ready: () => subscription.ready.get(),
      stop: () => {
        if (this.#introduced && this.#subscriptions.has(id)) this.#socket.send(pack({ msg: 'unsub', id }))
        this.#stopped(id)
      },
    }
  }

  /** Keeps a collection equal to the records that the server publishes under a name. */
  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  publishInto(name: string, collection: Collection<any>) {
    this.#published.set(name, new Published(collection))
  }

  /** Hears every message of the server. */
  onMessage(listener: (message: Message) => void) {
    return this.#events.on('message', listener)
  }

  /** Hears of each new socket once it can be used, the subscriptions being renewed already. */
  onReset(listener: () => void) {
    return this.#events.on('reset', listener)
  }

  #newId() {
    return String(++this.#lastId)
  }

  #request<T>(
    method: string,
    args: unknown[],
    options: { userId: string | null; repeatable: boolean; ahead: boolean },
  ) {
    const id = this.#newId()
    // Made now: callers and stubs may change the arguments before they can leave.
    const text = pack({ msg: 'method', id, method, params: args })
    const context = { userId: options.userId, changes: new Changes() }
    const simulated = new Promise((resolve) => resolve(this.#simulate(method, args, context))).catch((error) => {
      context.changes.undo()
      // A refusal is the server's to tell.
      if (!(error instanceof RealtimeError)) reportError(error)
    })
    return new Promise<T>((resolve, reject) => {
      const call = {
        id,
        text,
        context,
        simulated,
        repeatable: options.repeatable,
        sent: false,
        resolve,
        reject,
      } as Call
      this.#calls.set(id, call)
      if (this.#introduced || options.ahead) this.#send(call)
    })
  }

  #simulate(method: string, args: unknown[], context: StubContext) {
    const stub = this.#stubs.get(method)
    if (!stub) return
    const outer = this.#simulation
    this.#simulation = context
    try {
      return context.changes.run(() => stub.apply(context, decode(encode(args)) as unknown[]))
    } finally {
      this.#simulation = outer
    }
  }

  #send(call: Call) {
    call.sent = this.#socket.send(call.text)
  }

  #settle(call: Call) {
    this.#calls.delete(call.id)
    if (!this.busy()) this.#events.emit('idle')
  }

  #refuse(call: Call, error: RealtimeError) {
    this.#settle(call)
    const { changes } = call.context
    changes.undo()
    // Whatever an asynchronous stub still adds goes as well.
    call.simulated.then(() => changes.undo())
    call.reject(error)
  }

  #stopped(id: string, error?: RealtimeError) {
    const subscription = this.#subscriptions.get(id)
    this.#subscriptions.delete(id)
    this.#confirmed(id)
    subscription?.events.stopped?.(error)
  }

  #confirmed(id: string) {
    if (!this.#renewing.delete(id) || this.#renewing.size > 0) return
    for (const published of this.#published.values()) published.renewed()
  }

  #receive(message: Message) {
    switch (message.msg) {
      case 'connected':
        this.#begin()
        break
      case 'failed':
        this.#socket.fail(`The server speaks another version: ${message.version}`)
        break
      case 'error':
        console.warn('The server did not understand a message:', message.reason)
        break
      case 'result': {
        const call = this.#calls.get(message.id)
        if (!call) break
        if (message.error) this.#refuse(call, errorOf(message.error))
        else {
          this.#settle(call)
          call.resolve(message.result)
        }
        break
      }
      case 'ready':
        for (const id of message.subs) this.#ready(id)
        break
      case 'nosub':
        this.#stopped(message.id, message.error && errorOf(message.error))
        break
      case 'added':
      case 'changed':
      case 'removed':
        this.#published.get(message.collection)?.receive(message)
    }
    this.#events.emit('message', message)
  }

  #ready(id: string) {
    const subscription = this.#subscriptions.get(id)
    this.#confirmed(id)
    // After a reconnection it is nothing new.
    if (!subscription || subscription.ready.get()) return
    subscription.ready.set(true)
    subscription.events.ready?.()
  }

  async #begin() {
    const turn = this.#turn
    try {
      await this.introduce((method, ...args) =>
        this.#request(method, args, { userId: null, repeatable: false, ahead: true }),
      )
    } catch (error) {
      if (turn !== this.#turn) return
      console.warn(error)
      return this.#socket.drop()
    }
    if (turn !== this.#turn) return
    this.#introduced = true
    this.#socket.established()
    for (const [id, { text }] of this.#subscriptions) {
      this.#renewing.add(id)
      this.#socket.send(text)
    }
    for (const call of this.#calls.values()) this.#send(call)
    this.#events.emit('reset')
    this.#compareClocks()
  }

  #lose() {
    this.#turn++
    this.#introduced = false
    this.#renewing.clear()
    for (const published of this.#published.values()) published.renew()
    for (const call of [...this.#calls.values()]) {
      if (call.sent && !call.repeatable) {
        this.#refuse(call, new RealtimeError('connection-lost', 'The connection broke before the server answered'))
      }
      call.sent = false
    }
  }

  /** Takes the time from a path that servers may answer, or else from the head of whatever they answer there. */
  async #compareClocks() {
    const asked = Date.now()
    try {
      const answer = await fetch(new URL('_timesync', this.#address()), { cache: 'no-store' })
      const time = Number(await answer.text()) || Date.parse(answer.headers.get('date') ?? '') + 500
      if (time) this.#clockOffset = time - (asked + Date.now()) / 2
    } catch {
      // The next connection asks again.
    }
  }
}

/** The connection to the chat server. It opens when the client starts. */
export const realtime = new Connection(() => absoluteURL('websocket'))

import { Calls, type Handling, isPassing, RealtimeError, type Stubs } from './calls'
import { ServerClock } from './clock'
import { Emitter } from './emitter'
import { requestURL } from './host'
import type { MethodArgs, MethodName, MethodResult } from './methods'
import { Pauses } from './pauses'
import { type Check, Published } from './published'
import { Dependency } from './reactivity'
import { type Message, pack, SteadySocket } from './socket'
import type { Collection } from './store/collection'

export { isPassing, RealtimeError }

interface SubscriptionEvents {
  ready?(): void
  /** Called however the subscription ends, with an error if the server refused or ended it. */
  stopped?(error?: RealtimeError): void
}

interface Subscription {
  text: string
  isReady?: boolean
  events: SubscriptionEvents
  /** How it went out on the present socket: "ahead" is before the login was confirmed. */
  sent?: 'ahead' | 'in turn'
}

/** How long the subscriptions may take before data are loaded without them, and then before they are loaded again. */
const patience = { first: 2000, later: 10_000 }

/** Method calls, subscriptions and published records over a DDP connection that outlives its sockets. */
export class Connection {
  /** Runs first on each new socket, for example to log in. If it fails, the socket is dropped and retried later. */
  introduce: (call: Connection['call']) => Promise<void> = async () => {}
  /** The id of what the user looks at. Its subscriptions are renewed first, as a server may limit them. */
  foremost: () => string | undefined = () => undefined
  /**
   * Wakes whoever shows what the server may have changed unseen, so that he loads it again: once the line is back after a
   * call whose answer was lost, or when an answer came after its form had been left.
   */
  readonly unseenChanges = new Dependency()

  readonly #clock: ServerClock
  readonly #socket: SteadySocket
  readonly #calls = new Calls(
    (text) => this.#socket.send(text),
    () => this.#introduced && this.#calls.sendWaiting(),
  )
  readonly #subscriptions = new Map<string, Subscription>()
  /** The subscriptions whose events are being missed: the server has yet to confirm them, after a cut or a refusal. */
  readonly #missing = new Set<string>()
  /** Before those are sent again that a busy server has refused. */
  readonly #pauses = new Pauses()
  #resetting: ReturnType<typeof setTimeout> | undefined
  /** Whether the listeners have heard of the present socket. */
  #hasReset = false
  readonly #published = new Map<string, Published>()
  readonly #events = new Emitter()
  /** Resolves to true if the present socket's `introduce` succeeds. */
  #introduction: Promise<unknown> | undefined
  /** Whether `introduce` has finished, so that calls may be sent. */
  #introduced = false
  /** Whether the server has run something that was sent behind the login before it. */
  #overtaken = false
  #hasLostAnswers = false
  #userId: string | null = null
  #lastId = 0

  constructor(address: () => string) {
    this.#clock = new ServerClock(() => new URL('_timesync', address()))
    this.#socket = new SteadySocket(address, {
      opened: () => this.#greet(),
      received: (message) => this.#receive(message),
      lost: () => this.#lose(),
    })
  }

  /** Connects now, even during a retry delay or after `disconnect`. */
  connect() {
    this.#socket.connect()
  }

  /** Stays offline until `connect` is called. */
  disconnect() {
    this.#socket.disconnect()
  }

  status() {
    return this.#socket.status()
  }

  /** The server's clock, in ms. Until the first connection has compared the two, it is this computer's. Reactive. */
  serverTime() {
    return this.#clock.now()
  }

  /** The same for a date that must not lie in the future: it waits until the present connection has compared clocks. */
  comparedTime() {
    return this.#clock.compared()
  }

  call<Name extends MethodName>(method: Name, ...args: MethodArgs<Name>) {
    return this.apply(method, args)
  }

  /**
   * Without a connection the call waits for one. When the connection breaks before the response, a call that only reads
   * is sent again. Any other fails, as the server may have done its work, unless it does no harm twice and so is
   * `repeatable`. One that only reads, and that the user is waiting for, may go `ahead`: right behind the login, without
   * waiting for its answer. While the server limits its clients, a `patient` call waits; any other fails.
   */
  apply<Name extends MethodName>(method: Name, args: MethodArgs<Name>, handling: Handling = {}) {
    return this.#calls.make<MethodResult<Name>>(method, args, {
      userId: this.#userId,
      ...handling,
      ahead: handling.ahead && !this.#introduced && !this.#overtaken,
      sendNow: this.#introduced,
    })
  }

  /**
   * Registers client-side simulations of server methods. They run at once, and are rolled back if the server rejects.
   */
  stubs(methods: Stubs) {
    this.#calls.stubs(methods)
  }

  /** Whether any call is pending. */
  busy() {
    return this.#calls.size > 0
  }

  whenIdle() {
    return this.#calls.whenNone()
  }

  /** Sets the logged-in user, and cancels the pending calls of the previous one. */
  setUser(userId: string | null) {
    const before = this.#userId
    this.#userId = userId
    if (before && before !== userId) this.#calls.endFor(before)
  }

  subscribe(name: string, params: unknown[], events: SubscriptionEvents = {}) {
    const id = String(++this.#lastId)
    const text = pack({ msg: 'sub', id, name, params })
    const subscription: Subscription = { text, events }
    this.#subscriptions.set(id, subscription)
    if (!this.#introduced) this.#missing.add(id)
    this.#sendSubscription(subscription)
    return {
      stop: () => {
        if (this.#subscriptions.get(id)?.sent) this.#socket.send(pack({ msg: 'unsub', id }))
        this.#stopped(id)
      },
    }
  }

  /** Keeps a collection equal to the records that the server publishes under a name. `check` gets their new fields. */
  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  publishInto(name: string, collection: Collection<any>, check?: Check) {
    this.#published.set(name, new Published(collection, check))
  }

  /** Calls `listener` for every message from the server. */
  onMessage(listener: (message: Message) => void) {
    return this.#events.on('message', listener)
  }

  /**
   * Calls `listener` when a new socket is ready, and the server has started the subscriptions or has had its time. Those
   * that start later have missed something, and so it is called again.
   */
  onReset(listener: () => void) {
    return this.#events.on('reset', listener)
  }

  #receive(message: Message) {
    this.#clock.check()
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
      case 'result':
        this.#calls.answer(message, this.#introduced)
        break
      case 'ready':
        for (const id of message.subs) this.#ready(id)
        break
      case 'nosub':
        this.#refused(message.id, message.error && RealtimeError.from(message.error))
        break
      case 'added':
      case 'changed':
      case 'removed':
        this.#published.get(message.collection)?.receive(message)
    }
    this.#events.emit('message', message)
  }

  /** The server reads a socket's messages in order, so the login need not wait a round trip for `connected`. */
  #greet() {
    this.#socket.send(pack({ msg: 'connect', version: '1', support: ['1'] }))
    this.#introduction = this.introduce((method, ...args) =>
      this.#calls.make(method, args, { userId: null, repeatable: false, sendNow: true }),
    ).then(() => true, console.warn)
    this.#sendSubscriptions()
    this.#calls.sendWaiting({ onlyAhead: true })
  }

  async #begin() {
    const introduction = this.#introduction
    const introduced = await introduction
    // The socket has gone meanwhile.
    if (introduction !== this.#introduction) return
    if (!introduced) return this.#socket.drop()
    this.#introduced = true
    this.#socket.established()
    this.#sendSubscriptions()
    this.#calls.sendWaiting()
    this.#clock.compare()
    this.#resetSoon()
  }

  /**
   * What is asked for after a cut must not be older than the first events of the subscriptions. If some are late, it is
   * asked for without them, and again once they have started.
   */
  #resetSoon() {
    clearTimeout(this.#resetting)
    const reset = () => {
      this.#hasReset = true
      if (this.#hasLostAnswers) this.unseenChanges.changed()
      this.#hasLostAnswers = false
      this.#events.emit('reset')
    }
    if (this.#missing.size > 0) {
      this.#resetting = setTimeout(reset, this.#hasReset ? patience.later : patience.first)
      return
    }
    for (const published of this.#published.values()) published.renewed()
    reset()
  }

  #sendSubscriptions() {
    const foremost = this.foremost() ?? ''
    const all = [...this.#subscriptions.values()]
    const isFirst = ({ text }: Subscription) => text.includes(foremost)
    for (const subscription of all.filter(isFirst)) this.#sendSubscription(subscription)
    for (const subscription of all) this.#sendSubscription(subscription)
  }

  /** Subscriptions follow the login at once: on a slow line, dozens of them would hold up the first calls. */
  #sendSubscription(subscription: Subscription) {
    if (subscription.sent || !this.#socket.send(subscription.text)) return
    subscription.sent = this.#introduced ? 'in turn' : 'ahead'
  }

  /**
   * A server need not finish the login before it reads on. So a subscription that was sent ahead gets a second try, and
   * if it has overtaken the login, so do the calls behind it. `introduce` may also log out and in again, which ends
   * subscriptions that were ready.
   */
  #refused(id: string, error?: RealtimeError) {
    const subscription = this.#subscriptions.get(id)
    if (subscription && error && isPassing(error)) {
      subscription.sent = undefined
      this.#missing.add(id)
      return this.#pauses.later(() => this.#sendSubscriptions())
    }
    if (!subscription || (this.#introduced && subscription.sent !== 'ahead')) return this.#stopped(id, error)
    subscription.sent = undefined
    if (this.#introduced) return this.#sendSubscription(subscription)
    this.#overtaken = true
    this.#calls.holdBack()
  }

  #lose() {
    this.#introduction = undefined
    this.#introduced = false
    this.#clock.distrust()
    clearTimeout(this.#resetting)
    this.#hasReset = false
    for (const [id, subscription] of this.#subscriptions) {
      subscription.sent = undefined
      this.#missing.add(id)
    }
    for (const published of this.#published.values()) published.renew()
    if (this.#calls.lose()) this.#hasLostAnswers = true
  }

  #ready(id: string) {
    this.#pauses.worksForSome()
    const subscription = this.#subscriptions.get(id)
    if (subscription) subscription.sent = 'in turn'
    this.#confirmed(id)
    // Already reported as ready before the reconnection.
    if (!subscription || subscription.isReady) return
    subscription.isReady = true
    subscription.events.ready?.()
  }

  #stopped(id: string, error?: RealtimeError) {
    const subscription = this.#subscriptions.get(id)
    this.#subscriptions.delete(id)
    this.#confirmed(id)
    // A logout ends them on both sides.
    if (!subscription) return
    if (error) console.warn('The server refused a subscription:', subscription.text, error)
    subscription.events.stopped?.(error)
  }

  #confirmed(id: string) {
    if (!this.#missing.delete(id) || !this.#introduced) return
    if (this.#missing.size === 0 || this.#hasReset) this.#resetSoon()
  }
}

/** The connection to the chat server. It opens when the client starts. */
export const realtime = new Connection(() => requestURL('websocket'))

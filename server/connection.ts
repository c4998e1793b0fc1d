/*
 * Serves one client's socket: incoming text is decoded and dispatched by its msg field to a method
 * call, a subscription change or a short reply, and answers leave through send. The map of
 * subscriptions is the shared state: a sub message fills it, unsub and identify remove from it,
 * and listensTo reads it. Whether the user may listen is decided by the server's requireListener,
 * asked on each sub and again whenever identify changes the user.
 */
import type { WebSocket } from 'ws'
import { decode, encode } from '../client/platform/ejson'
import { randomId } from '../client/platform/random'
import { Caller, refusal, ServerError } from './caller'
import type { Server } from './server'

type Message = Record<string, unknown>

/** One browser at the other end of a socket. */
export class Connection extends Caller {
  /** What the person's device last told about them. */
  activity: 'online' | 'away' = 'online'
  token?: string
  readonly #server: Server
  readonly #socket: WebSocket
  /** By the id that the browser gave each, the stream and the event that it listens to. */
  readonly #subscriptions = new Map<string, { stream: string; eventName: string }>()
  /**
   * Starts true, so that the first ping does not cut a new connection.
   */
  #answered = true

  constructor(server: Server, socket: WebSocket) {
    super(server.data)
    this.#server = server
    this.#socket = socket
    socket.on('message', (data) => this.#receive(String(data)))
    // An error event without a listener would be thrown by Node and could end the process.
    socket.on('error', () => socket.terminate())
  }

  send(message: Message) {
    if (this.#socket.readyState === this.#socket.OPEN) this.#socket.send(JSON.stringify(encode(message)))
  }

  close() {
    this.#socket.close()
  }

  cut() {
    this.#socket.terminate()
  }

  /** Ends a connection that has not answered since the last time. */
  ping() {
    if (!this.#answered) return this.cut()
    this.#answered = false
    this.send({ msg: 'ping' })
  }

  /** Somebody signs in here, or out. What they may no longer listen to ends. */
  identify(userId?: string, token?: string) {
    const before = this.userId
    this.userId = userId
    this.token = token
    this.activity = 'online'
    // A Map allows deleting entries while it is iterated, so the catch may drop the current one.
    for (const [id, { stream, eventName }] of this.#subscriptions) {
      try {
        this.#server.requireListener(this, stream, eventName)
      } catch (error) {
        this.#unsubscribe(id, error)
      }
    }
    // Signing in from nobody reports one id, a switch between two users reports both, and the same
    // user again is reported once.
    for (const id of new Set([before, userId])) if (id) this.#server.moved(id)
  }

  listensTo(stream: string, eventName: string) {
    for (const subscription of this.#subscriptions.values()) {
      if (subscription.stream === stream && subscription.eventName === eventName) return true
    }
    return false
  }

  #receive(text: string) {
    this.#answered = true
    let message: Message
    try {
      message = decode(JSON.parse(text)) as Message
    } catch {
      return this.send({ msg: 'error', reason: 'Parse error' })
    }
    switch (message?.msg) {
      case 'connect':
        if (message.version === '1') return this.send({ msg: 'connected', session: randomId() })
        this.send({ msg: 'failed', version: '1' })
        return this.close()
      case 'ping':
        return this.send({ msg: 'pong', id: message.id })
      case 'pong':
        return
      case 'method':
        // Not awaited, so a slow method does not hold up later messages. Results can therefore
        // leave out of order, each carrying the id of its call.
        return void this.#call(message)
      case 'sub':
        return this.#subscribe(message)
      case 'unsub':
        return this.#unsubscribe(String(message.id))
      default:
        this.send({ msg: 'error', reason: 'Bad request', offendingMessage: message })
    }
  }

  async #call({ id, method, params = [] }: Message) {
    let outcome: Message
    try {
      const name = String(method)
      outcome = {
        result: await this.#server.faults.answer('method', name, () => this.#server.call(this, name, params)),
      }
    } catch (error) {
      outcome = { error: wire(error) }
    }
    this.send({ msg: 'result', id, ...outcome })
    this.send({ msg: 'updated', methods: [id] })
  }

  #subscribe({ id, name, params }: Message) {
    // 'stream-notify-all' becomes 'notify-all'. A name without the prefix stays as it is, which
    // the comparison below takes as not found.
    const stream = String(name).replace(/^stream-/, '')
    const eventName = Array.isArray(params) ? params[0] : undefined
    try {
      if (stream === name) throw new ServerError(404, `Subscription '${name}' not found`)
      this.#server.requireListener(this, stream, eventName)
      this.#subscriptions.set(String(id), { stream, eventName })
      this.send({ msg: 'ready', subs: [id] })
    } catch (error) {
      this.#unsubscribe(String(id), error)
    }
  }

  #unsubscribe(id: string, error?: unknown) {
    this.#subscriptions.delete(id)
    this.send({ msg: 'nosub', id, error: error && wire(error) })
  }
}

/**
 * An Error's message is not enumerable, so JSON.stringify would leave it out if it were not copied
 * here.
 */
const wire = (thrown: unknown) => {
  const { error, reason, message, details } = refusal(thrown)
  return { error, reason, message, details }
}

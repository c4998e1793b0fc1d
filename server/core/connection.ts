import type { WebSocket } from 'ws'
import { encode } from '../../client/platform/ejson'
import { Caller, type Context } from './caller'
import { toServerError } from './errors'

declare module './hooks' {
  interface ServerHooks {
    /** The user logged in or out on a connection, or one of their connections closed. */
    userConnectionsChanged(userId: string): void
  }
}

export type Frame = Record<string, unknown>

/** A client's subscription to a stream or a publication. */
export interface Subscription {
  /** Runs at the start, and again after each login and logout. Throws to refuse or end the subscription. */
  refresh(): void
  stop(): void
}

export const errorFields = (thrown: unknown) => {
  const { error, reason, message, details } = toServerError(thrown)
  return { error, reason, message, details }
}

/** One client's socket. */
export class Connection extends Caller {
  token?: string
  /** Whether the client has sent anything since the last ping. */
  alive = true
  readonly #socket: WebSocket
  readonly #subscriptions = new Map<string, Subscription>()

  constructor(context: Context, socket: WebSocket) {
    super(context)
    this.#socket = socket
  }

  get subscriptionCount() {
    return this.#subscriptions.size
  }

  send(frame: Frame) {
    if (this.#socket.readyState === this.#socket.OPEN) this.#socket.send(JSON.stringify(encode(frame)))
  }

  close() {
    this.#socket.close()
  }

  /** Drops the socket without a closing handshake. */
  cut() {
    this.#socket.terminate()
  }

  ping() {
    if (!this.alive) return this.cut()
    this.alive = false
    this.send({ msg: 'ping' })
  }

  /** Without arguments, logs out. Subscriptions that are no longer allowed end. */
  setUser(userId?: string, token?: string) {
    const before = this.userId
    this.userId = userId
    this.token = token
    for (const [id, subscription] of this.#subscriptions) {
      try {
        subscription.refresh()
      } catch (error) {
        this.unsubscribe(id, error)
      }
    }
    for (const id of new Set([before, userId])) if (id) this.hooks.run('userConnectionsChanged', id)
  }

  subscribe(id: string, subscription: Subscription) {
    this.#subscriptions.get(id)?.stop()
    this.#subscriptions.set(id, subscription)
    subscription.refresh()
    this.send({ msg: 'ready', subs: [id] })
  }

  unsubscribe(id: string, error?: unknown) {
    this.#subscriptions.get(id)?.stop()
    this.#subscriptions.delete(id)
    this.send({ msg: 'nosub', id, error: error && errorFields(error) })
  }

  /** Cleans up after the socket has closed. */
  dispose() {
    for (const subscription of this.#subscriptions.values()) subscription.stop()
    if (this.userId) this.hooks.run('userConnectionsChanged', this.userId)
  }
}

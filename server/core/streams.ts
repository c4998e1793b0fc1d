import type { Caller } from './caller'
import { check } from './check'
import type { Connection, Subscription } from './connection'
import { notAllowed } from './errors'
import type { Faults } from './faults'
import { Registry } from './registry'

/** A rule allows by returning something truthy. */
export interface StreamRules {
  /** `args` are those that the client gave with its subscription. */
  listen?(caller: Caller, eventName: string, ...args: unknown[]): unknown
  /** Who may send an event to the other clients. Without a rule, only the server sends. */
  send?(caller: Caller, eventName: string, ...args: unknown[]): unknown
}

interface Listener {
  connection: Connection
  stream: string
  eventName: string
}

export class Streams {
  readonly #rules = new Registry<StreamRules>('stream')
  readonly #extraRules: [stream: string, StreamRules][] = []
  readonly #listeners = new Set<Listener>()
  readonly #faults: Faults

  constructor(faults: Faults) {
    this.#faults = faults
  }

  add(stream: string, rules: StreamRules) {
    this.#rules.add(stream, rules)
  }

  has(stream: string) {
    return this.#rules.has(stream)
  }

  /** Opens another area's stream to more callers or events. Return false, not an error, to leave it to the others. */
  allow(stream: string, rules: StreamRules) {
    this.#extraRules.push([stream, rules])
  }

  require(action: keyof StreamRules, caller: Caller, stream: string, eventName: string, args: unknown[]) {
    const extra = this.#extraRules.filter(([name]) => name === stream).map(([, rules]) => rules)
    const all = [...extra, this.#rules.get(stream)]
    if (!all.some((rules) => rules?.[action]?.(caller, eventName, ...args))) throw notAllowed()
  }

  subscription(connection: Connection, stream: string, [eventName, options]: unknown[]): Subscription {
    check(eventName, 'string')
    const args = (options as { args?: unknown } | undefined)?.args
    const listener = { connection, stream, eventName }
    return {
      refresh: () => {
        this.require('listen', connection, stream, eventName, Array.isArray(args) ? args : [])
        this.#listeners.add(listener)
      },
      stop: () => this.#listeners.delete(listener),
    }
  }

  /** Sends an event once to each listening connection that `accepts` lets through. */
  emit(stream: string, eventName: string, args: unknown[], accepts = (_connection: Connection) => true) {
    const listeners = [...this.#listeners].filter((one) => one.stream === stream && one.eventName === eventName)
    const frame = { msg: 'changed', collection: `stream-${stream}`, id: 'id', fields: { eventName, args } }
    const receivers = [...new Set(listeners.map(({ connection }) => connection))].filter(accepts)
    const send = () => {
      for (const connection of receivers) connection.send(frame)
    }
    const { eventDelay } = this.#faults
    if (eventDelay) setTimeout(send, eventDelay)
    else send()
  }
}

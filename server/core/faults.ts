import { check, parseJson } from './check'
import { ServerError } from './errors'

interface Fault {
  delay?: number
  error?: string | number
  drop?: boolean
}

/**
 * Failures on demand, since most bugs of a client show only then. POST one of these to /stand-in/faults:
 *
 *     {"method": "rooms/get", "delay": 2000}     carried out at once, answered late
 *     {"method": "rooms/get", "error": "code"}   refused
 *     {"method": "rooms/get", "drop": true}      carried out, never answered
 *     {"rest": "me", …}                          the same for an endpoint, named as it was registered
 *     {"route": "/avatar/:username", …}          the same for any other route
 *     {"limit": 10}                              takes that many calls and subscriptions a second from each client
 *     {"events": 150}                            sends the events of streams that late, and so after the answers
 *     {"disconnect": 5000}                       cuts all realtime connections, and refuses new ones that long
 *     {}                                         clears all
 *
 * The name "*" means every method, endpoint or route that has no fault of its own.
 *
 * The variable FAULT holds one for a whole run. A real server promises no order between an event and the answer to
 * what caused it, and here the event comes first. So this tests the other order, and the same with more time between:
 *
 *     FAULT='{"events": 150}' npm test
 *     FAULT='{"method": "*", "delay": 150}' npm test
 */
export class Faults {
  /** In ms. */
  eventDelay = 0
  /** How many calls and subscriptions each client has a second. */
  limit = Number.POSITIVE_INFINITY
  readonly #faults = new Map<string, Fault>()
  readonly #disconnect: () => void
  #closedUntil = 0

  constructor(disconnect: () => void) {
    this.#disconnect = disconnect
    this.#reset()
  }

  #reset() {
    this.#faults.clear()
    this.#closedUntil = 0
    this.eventDelay = 0
    this.limit = Number.POSITIVE_INFINITY
    if (process.env.FAULT) this.set(parseJson(process.env.FAULT))
  }

  set(command: unknown) {
    check(command, 'object')
    const { method, rest, route, events, limit, disconnect, ...fault } = command
    if (typeof disconnect === 'number') {
      this.#closedUntil = Date.now() + disconnect
      this.#disconnect()
    } else if (typeof events === 'number') this.eventDelay = events
    else if (typeof limit === 'number') this.limit = limit
    else if (typeof method === 'string') this.#faults.set(`method ${method}`, fault)
    else if (typeof rest === 'string') this.#faults.set(`rest ${rest}`, fault)
    else if (typeof route === 'string') this.#faults.set(`route ${route}`, fault)
    else if (Object.keys(command).length === 0) this.#reset()
    else throw new ServerError(400, 'A fault names a method, a rest endpoint, a route, a limit or a time')
  }

  get closed() {
    return Date.now() < this.#closedUntil
  }

  /** Runs `work` under the fault that is set for this name, if any. */
  async apply<T>(kind: 'method' | 'rest' | 'route', name: string, work: () => T) {
    const fault = this.#faults.get(`${kind} ${name}`) ?? this.#faults.get(`${kind} *`) ?? {}
    const late = fault.delay && new Promise((resolve) => setTimeout(resolve, fault.delay))
    try {
      if (fault.error) throw new ServerError(fault.error)
      return await work()
    } finally {
      await late
      if (fault.drop) await new Promise(() => {})
    }
  }
}

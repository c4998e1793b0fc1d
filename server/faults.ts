import { check, ServerError } from './caller'

interface Fault {
  delay?: number
  error?: string | number
  drop?: boolean
}

/**
 * Trouble on demand, since most faults of a client show only then. POST one of these to /stand-in/faults:
 *
 *     {"method": "rooms/get", "delay": 2000}     carried out at once, answered late
 *     {"method": "rooms/get", "error": "code"}   refused
 *     {"method": "rooms/get", "drop": true}      carried out, never answered
 *     {"rest": "me", …}                          the same for an endpoint
 *     {"disconnect": 5000}                       cuts all realtime connections, and refuses new ones that long
 *     {}                                         clears all
 *
 * The name "*" means every method or endpoint that has no fault of its own.
 */
export class Faults {
  readonly #faults = new Map<string, Fault>()
  readonly #disconnect: () => void
  #closedUntil = 0

  constructor(disconnect: () => void) {
    this.#disconnect = disconnect
  }

  set(order: unknown) {
    check(order, 'record')
    const { method, rest, disconnect, ...fault } = order
    if (typeof disconnect === 'number') {
      this.#closedUntil = Date.now() + disconnect
      this.#disconnect()
    } else if (typeof method === 'string') this.#faults.set(`method ${method}`, fault)
    else if (typeof rest === 'string') this.#faults.set(`rest ${rest}`, fault)
    else if (Object.keys(order).length === 0) {
      this.#faults.clear()
      this.#closedUntil = 0
    } else throw new ServerError(400, 'A fault names a method, a rest endpoint or a time to disconnect')
  }

  get closed() {
    return Date.now() < this.#closedUntil
  }

  /** Does the work, and answers as the fault for this name says. */
  async answer<T>(kind: 'method' | 'rest', name: string, work: () => T) {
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

import { getConfig } from '../platform/config'
import { randomId } from '../platform/random'

/**
 * Named steps of one feature's work that others add to. `callbacks` runs its chain at once, `promises` waits for
 * each function: sending and receiving messages pass through the second, where encryption takes its time.
 */

// biome-ignore lint/suspicious/noExplicitAny: each hook has its own value and constant
type Value = any
type HookFunction = (value: Value, constant?: Value) => Value

interface Entry {
  run: HookFunction
  priority: number
  id: string
  /** Where it was added, for the timed mode. */
  origin: string
}

const priority = { HIGH: -1000, MEDIUM: 0, LOW: 1000 } as const

const timed = getConfig('debug') === 'true' || getConfig('timed-callbacks') === 'true'

class Hooks {
  readonly priority = priority
  protected readonly lists = new Map<string, Entry[]>()

  /** An id that the hook has already leaves the earlier function in place. */
  add(hook: string, run: HookFunction, order?: number, id?: string) {
    const list = this.lists.get(hook) ?? []
    if (id && list.some((entry) => entry.id === id)) return
    const origin = timed ? (new Error().stack?.split('\n')[2]?.match(/\((.*)\)/)?.[1] ?? '') : ''
    const entry = { run, priority: Number(order) || priority.MEDIUM, id: id || randomId(), origin }
    this.lists.set(
      hook,
      [...list, entry].sort((a, b) => a.priority - b.priority),
    )
  }

  remove(hook: string, id: string) {
    this.lists.set(
      hook,
      (this.lists.get(hook) ?? []).filter((entry) => entry.id !== id),
    )
  }
}

class Callbacks extends Hooks {
  /** A function that returns nothing keeps the value. */
  run<T = Value>(hook: string, value?: T, constant?: Value): T {
    const list = this.lists.get(hook)
    if (!list) return value as T
    const started = timed ? performance.now() : 0
    let result: Value = value
    for (const entry of list) {
      const next = this.runItem({ hook, callback: timed ? this.#timed(hook, entry) : entry.run, result, constant })
      if (next !== undefined) result = next
    }
    if (timed) console.log(`${hook}:`, performance.now() - started)
    return result
  }

  runItem({ callback, result, constant }: { hook: string; callback: HookFunction; result: Value; constant?: Value }) {
    return callback(result, constant)
  }

  runAsync() {
    throw new Error('callbacks.runAsync on client server not allowed')
  }

  #timed(hook: string, { run, id, origin }: Entry): HookFunction {
    return (value, constant) => {
      const started = performance.now()
      const result = run(value, constant)
      console.log(String(performance.now() - started), hook, id, origin)
      return result
    }
  }
}

class Promises extends Hooks {
  /** What a function gives, even nothing, is what the next one gets. */
  async run<T = Value>(hook: string, value: T, constant?: Value): Promise<T> {
    const list = this.lists.get(hook) ?? []
    let result: Value = await value
    for (const entry of list) result = await entry.run(result, constant)
    return result
  }

  runAsync<T>(_hook: string, value: T) {
    return value
  }
}

export const callbacks = new Callbacks()
export const promises = new Promises()

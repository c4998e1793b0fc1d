import { getConfig } from '../platform/config'
import { randomId } from '../platform/random'

/**
 * Named steps of one feature's work that others add to. `callbacks` runs its chain at once, `promises` waits for
 * each function: sending and receiving messages pass through the second, where encryption takes its time.
 *
 * A folder adds the hooks that it runs in its `names.ts`, each as a function of the value and the constant. It returns
 * `void` if the hook only announces, the value if it may be replaced, and a promise if the hook belongs to `promises`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: other folders extend it
export interface Hooks {}

type Result<Name extends keyof Hooks> = ReturnType<Hooks[Name]>
type CallbackName = keyof { [Name in keyof Hooks as Result<Name> extends Promise<unknown> ? never : Name]: true }
type PromiseName = keyof { [Name in keyof Hooks as Result<Name> extends Promise<unknown> ? Name : never]: true }

/** What may be added to a hook. */
type Step<Name extends keyof Hooks> = (
  ...args: Parameters<Hooks[Name]>
) => Result<Name> extends Promise<infer Next>
  ? Next | Promise<Next>
  : undefined extends Result<Name>
    ? unknown
    : Result<Name> | undefined

// biome-ignore lint/suspicious/noExplicitAny: the lists hold the functions of all hooks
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

class HookLists<Known extends keyof Hooks> {
  readonly priority = priority
  protected readonly lists = new Map<string, Entry[]>()

  /** If the hook already has this id, the earlier function stays. */
  add<Name extends Known>(hook: Name, run: Step<Name>, order?: number, id?: string) {
    const list = this.lists.get(hook) ?? []
    if (id && list.some((entry) => entry.id === id)) return
    const origin = timed ? (new Error().stack?.split('\n')[2]?.match(/\((.*)\)/)?.[1] ?? '') : ''
    const entry = { run: run as HookFunction, priority: Number(order) || priority.MEDIUM, id: id || randomId(), origin }
    this.lists.set(
      hook,
      [...list, entry].sort((a, b) => a.priority - b.priority),
    )
  }

  remove(hook: Known, id: string) {
    this.lists.set(
      hook,
      (this.lists.get(hook) ?? []).filter((entry) => entry.id !== id),
    )
  }
}

class Callbacks extends HookLists<CallbackName> {
  /** A function that returns nothing keeps the value. */
  run<Name extends CallbackName>(hook: Name, ...args: Parameters<Hooks[Name]>): Result<Name> {
    const [value, constant]: Value[] = args
    const list = this.lists.get(hook)
    if (!list) return value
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

  #timed(hook: string, { run, id, origin }: Entry): HookFunction {
    return (value, constant) => {
      const started = performance.now()
      const result = run(value, constant)
      console.log(String(performance.now() - started), hook, id, origin)
      return result
    }
  }
}

class Promises extends HookLists<PromiseName> {
  /** Each function's result, even undefined, is passed to the next. */
  async run<Name extends PromiseName>(hook: Name, ...args: Parameters<Hooks[Name]>): Promise<Awaited<Result<Name>>> {
    const [value, constant]: Value[] = args
    const list = this.lists.get(hook) ?? []
    let result: Value = await value
    for (const entry of list) result = await entry.run(result, constant)
    return result
  }
}

export const callbacks = new Callbacks()
export const promises = new Promises()

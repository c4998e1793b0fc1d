import {
  batch,
  catchError,
  createMemo,
  createRenderEffect,
  createRoot,
  createSignal,
  getListener,
  getOwner,
  onCleanup,
  runWithOwner,
  untrack,
} from 'solid-js'

/**
 * Writes are visible to reads at once. Dependent computations rerun once, after the current task, however many writes
 * there were. Every reactive source of the client is built on `Dependency`.
 */
const changed: (() => void)[] = []
const afterwards: (() => void)[] = []
let scheduled = false
let waitsForFrame = false

const schedule = () => {
  if (scheduled || waitsForFrame) return
  scheduled = true
  queueMicrotask(flush)
}

/**
 * Dependent computations rerun no sooner than a frame later: call it before a change from outside, as dozens may come
 * between two frames. What the user does meanwhile shows at once. In a hidden page, where timers may be minutes late,
 * nothing waits.
 */
export const wakeWithFrame = () => {
  if (waitsForFrame || document.hidden) return
  waitsForFrame = true
  const waiting = new AbortController()
  const wake = () => {
    clearTimeout(timer)
    waiting.abort()
    waitsForFrame = false
    if (changed.length > 0 || afterwards.length > 0) schedule()
  }
  // An animation frame would come before what has already arrived, and a slow page would fall behind.
  const timer = setTimeout(wake, 16)
  for (const type of ['pointerdown', 'click', 'keydown', 'input', 'visibilitychange'])
    addEventListener(type, wake, { capture: true, signal: waiting.signal })
}

/** Runs all pending reactive updates now. */
export const flush = () => {
  scheduled = false
  for (let round = 0; changed.length > 0; round++) {
    const wakeReaders = changed.splice(0)
    if (round === 100) throw new Error('Reactive computations keep changing what they depend on')
    batch(() => {
      for (const wake of wakeReaders) wake()
    })
  }
  for (const task of afterwards.splice(0)) {
    try {
      task()
    } catch (error) {
      // A failing task must not block the others.
      reportError(error)
    }
  }
}

/** Runs `task` once all pending updates have run and reached the DOM. */
export const afterFlush = (task: () => void) => {
  afterwards.push(task)
  schedule()
}

export class Dependency {
  #readers: ReturnType<typeof createSignal<void>> | undefined

  /** Makes the running computation depend on this. */
  depend() {
    if (!getListener()) return
    this.#readers ??= createSignal<void>(undefined, { equals: false })
    this.#readers[0]()
  }

  changed() {
    if (!this.#readers) return
    changed.push(this.#readers[1])
    // Later readers see the new value, and need not rerun for this change.
    this.#readers = undefined
    schedule()
  }
}

/** Equal primitives are no change. An object may have been mutated, so it always counts as one. */
const same = (a: unknown, b: unknown) => Object.is(a, b) && (typeof a !== 'object' || a === null)

export class ReactiveVar<T> {
  readonly #dependency = new Dependency()
  #value: T

  constructor(value: T) {
    this.#value = value
  }

  get(): T {
    this.#dependency.depend()
    return this.#value
  }

  set(value: T) {
    if (same(this.#value, value)) return
    this.#value = value
    this.#dependency.changed()
  }
}

export class ReactiveDict<Values = Record<string, unknown>> {
  readonly #values = new Map<string, unknown>()
  readonly #dependencies = new Map<string, Dependency>()

  get<Key extends keyof Values & string>(key: Key) {
    if (getListener()) {
      let dependency = this.#dependencies.get(key)
      if (!dependency) this.#dependencies.set(key, (dependency = new Dependency()))
      dependency.depend()
    }
    return this.#values.get(key) as Values[Key] | undefined
  }

  set<Key extends keyof Values & string>(key: Key, value: Values[Key] | undefined) {
    if (this.#values.has(key) && same(this.#values.get(key), value)) return
    this.#values.set(key, value)
    this.#dependencies.get(key)?.changed()
  }

  equals<Key extends keyof Values & string>(key: Key, value: Values[Key] | undefined) {
    return this.get(key) === value
  }

  delete(key: keyof Values & string) {
    if (this.#values.delete(key)) this.#dependencies.get(key)?.changed()
  }

  keys() {
    return [...this.#values.keys()]
  }
}

/** Page-wide state that several areas share. A folder adds its keys in its `names.ts`. */
// biome-ignore lint/suspicious/noEmptyInterface: other folders extend it
export interface Session {}

export const session = new ReactiveDict<Session>()

interface Computation {
  firstRun: boolean
  stop(): void
}

/**
 * Runs `work` now, and again whenever something that it read has changed. It ends with the screen that
 * started it, or by `stop`, also from inside.
 */
export const autorun = (work: (computation: Computation) => void): Computation => {
  const owner = getOwner()
  const computation: Computation = { firstRun: true, stop: () => {} }
  createRoot((dispose) => {
    let stopped = false
    computation.stop = () => {
      stopped = true
      dispose()
    }
    createRenderEffect(() => {
      // After stopping itself, it may have read more dependencies and so be triggered once more.
      if (stopped) return
      try {
        work(computation)
      } catch (error) {
        // One failing computation must not stop the others from updating.
        reportError(error)
      }
      computation.firstRun = false
    })
  }, owner)
  if (owner) runWithOwner(owner, () => onCleanup(computation.stop))
  return computation
}

/** Resolves once a condition holds. */
export const until = (condition: () => unknown) =>
  new Promise<void>((resolve) => {
    autorun((waiting) => {
      if (!condition()) return
      waiting.stop()
      resolve()
    })
  })

/**
 * Runs `work` inside an error boundary. Otherwise one failing screen would permanently stop the other computations that
 * depend on the same change.
 */
export const contained = <R>(work: () => R) => catchError(work, reportError) as R

/** A derived value, cached until one of its dependencies changes. */
export const computed = <T>(work: () => T): (() => T) => {
  const keep = () => createMemo(work, undefined, { equals: same })
  const kept = getOwner() ? keep() : createRoot(() => contained(keep))
  // Between a write and the next flush, the cached value may be stale.
  return () => {
    const value = kept()
    return changed.length > 0 ? untrack(work) : value
  }
}

export const nonreactive = untrack

/** Lets one area take part in what another does. The file that runs a hook adds it here with `declare module`. */
export interface ServerHooks {
  /** The time to clear timers. */
  stopping(): void
}

type Handler = (...args: never[]) => unknown

export class Hooks {
  readonly #handlers = new Map<string, Handler[]>()

  on<K extends keyof ServerHooks>(name: K, handler: ServerHooks[K]) {
    this.#handlers.set(name, [...(this.#handlers.get(name) ?? []), handler])
  }

  /** Returns the result of each handler. A handler that throws fails the request that ran the hook. */
  run<K extends keyof ServerHooks>(name: K, ...args: Parameters<ServerHooks[K]>) {
    const handlers = this.#handlers.get(name) ?? []
    return handlers.map((handler) => handler(...(args as never[])) as ReturnType<ServerHooks[K]>)
  }
}

import { decode, encode } from './ejson'
import type { MethodArgs, MethodName } from './methods'
import { Pauses } from './pauses'
import { nonreactive } from './reactivity'
import type { Message } from './socket'
import { Changes } from './store/changes'

/** An error returned by a server method or thrown by a client stub. */
export class RealtimeError extends Error {
  /** A code for callers to test. */
  readonly error: string | number
  /** In the server's own words. */
  readonly reason?: string
  // biome-ignore lint/suspicious/noExplicitAny: each error has details of its own
  readonly details?: any

  constructor(error: string | number, reason?: string, details?: unknown) {
    super(reason ? `${reason} [${error}]` : `[${error}]`)
    this.error = error
    this.reason = reason
    this.details = details
  }

  static from({ error, reason, details }: Message) {
    return new RealtimeError(error, reason, details)
  }
}

/** How a server refuses what it would do a little later. */
const limits: unknown[] = ['too-many-requests', 'error-too-many-requests', 429]
const passing = [...limits, 'connection-lost', 'internal-error']

/** Whether an error is temporary (server busy or unreachable), and so says nothing about what was asked. */
export const isPassing = (error: unknown) =>
  !(error instanceof RealtimeError) || passing.includes(error.error) || Number(error.error) >= 500

export interface StubContext {
  userId: string | null
  /** The stub's changes are rolled back if the server rejects the call. Asynchronous changes must go through `run`. */
  changes: Changes
}

export type Stubs = { [Name in MethodName]?: (this: StubContext, ...args: MethodArgs<Name>) => unknown }

type Stub = (this: StubContext, ...args: unknown[]) => unknown

/** What becomes of a call when the line or the server fails. */
export interface Handling {
  /** Whose call it is, if not the present user's: it ends with his login. */
  userId?: string | null
  /** Whether it does no harm twice. By default, whether the method's name says that it only reads. */
  repeatable?: boolean
  /** Whether it waits, rather than fails, while the server limits its clients. By default the same. */
  patient?: boolean
  /** Whether it may go out before the login is confirmed. */
  ahead?: boolean
  /**
   * Finds the result of a call that was refused, if it was carried out all the same, for example the first time. What
   * the stub has changed stays until then.
   */
  wasDone?(): Promise<unknown>
}

interface Call extends Handling {
  id: string
  method: string
  /** In the wire format. */
  params: unknown
  context: StubContext
  /** Settles once the stub has finished. */
  simulated: Promise<unknown>
  sent: boolean
  /** Whether a server that limits its clients has refused it before. */
  isLimited?: boolean
  /** Sends it again if no answer comes. */
  reminder?: ReturnType<typeof setTimeout>
  resolve(result: unknown): void
  reject(error: RealtimeError): void
}

interface CallOptions extends Handling {
  userId: string | null
  /** Whether the server is ready for it. */
  sendNow: boolean
}

/** A method with such a name only reads. */
const reads = /(^|[:./])(browse|check|fetch|find|get(?!NewToken)|is-|list|load|search|spotlight|suggest)|(Exists|Get)$/

/** How long a call waits for its answer before it is sent again, at first. */
const patience = 30_000

/** The pending method calls, and the client stubs that apply their effects optimistically. */
export class Calls {
  readonly #send: (text: string) => boolean
  readonly #resume: () => void
  readonly #stubs = new Map<string, Stub>()
  /** The context of the stub that is running now. */
  #simulation: StubContext | undefined
  readonly #open = new Map<string, Call>()
  /** For each method that the server has limited. */
  readonly #pauses = new Map<string, Pauses>()
  #idle: (() => void)[] = []
  #lastId = 0

  /** `resume` is asked to send what is waiting, once a limit may have passed. */
  constructor(send: (text: string) => boolean, resume: () => void) {
    this.#send = send
    this.#resume = resume
  }

  get size() {
    return this.#open.size
  }

  /** An answer that stays out is not waited for. */
  async whenNone() {
    if (this.size === 0) return
    await new Promise<void>((resolve) => {
      this.#idle.push(resolve)
      setTimeout(resolve, patience)
    })
  }

  stubs(methods: Stubs) {
    for (const [name, stub] of Object.entries(methods)) this.#stubs.set(name, stub as Stub)
  }

  make<T>(method: string, args: unknown[], options: CallOptions): Promise<T> {
    const { userId, sendNow, repeatable = reads.test(method), patient = repeatable, ...more } = options
    const outer = this.#simulation
    // A call from inside a stub runs only its stub: the server makes the nested call itself.
    if (outer) return new Promise((resolve) => resolve(this.#simulate(method, args, outer) as T))
    const id = String(++this.#lastId)
    // Encoded now, because the caller may change the arguments before they are sent.
    const params = encode(args)
    const context = { userId, changes: new Changes() }
    const simulated = new Promise((resolve) => resolve(this.#simulate(method, args, context))).catch((error) => {
      context.changes.undo()
      // Rejections are left for the server to report.
      if (!(error instanceof RealtimeError)) reportError(error)
    })
    return new Promise((resolve, reject) => {
      const handling = { repeatable, patient, ...more }
      const call: Call = { id, method, params, context, simulated, sent: false, ...handling, resolve, reject }
      this.#open.set(id, call)
      if (sendNow || call.ahead) this.#transmit(call)
    })
  }

  /** A call that went ahead may have run without the login. Unless it has plainly succeeded, it gets a second try. */
  answer({ id, error, result }: Message, introduced: boolean) {
    const call = this.#open.get(id)
    if (!call) return
    clearTimeout(call.reminder)
    if (call.patient && limits.includes(error?.error)) {
      Object.assign(call, { sent: false, isLimited: true })
      return this.#pausesOf(call).later(this.#resume)
    }
    this.#pauses.get(call.method)?.worksForSome()
    if (call.ahead && !(introduced && result)) {
      this.#requeue(call)
      if (introduced) this.#transmit(call)
      return
    }
    if (!error) return this.#succeed(call, result)
    const refuse = () => this.#refuse(call, RealtimeError.from(error))
    if (!call.wasDone) return refuse()
    call.wasDone().then((found) => (found ? this.#succeed(call, found) : refuse()), refuse)
  }

  sendWaiting({ onlyAhead = false } = {}) {
    for (const call of this.#open.values()) if (!call.sent && (call.ahead || !onlyAhead)) this.#transmit(call)
  }

  /** Makes the calls that may go ahead wait their turn. */
  holdBack() {
    for (const call of [...this.#open.values()]) if (call.ahead) this.#requeue(call)
  }

  /**
   * Handles calls left pending by a lost connection. The server may have run them, so only repeatable ones are resent.
   * Returns whether any other has failed.
   */
  lose() {
    const pending = [...this.#open.values()]
    for (const call of pending) {
      clearTimeout(call.reminder)
      if (call.repeatable) call.sent = false
    }
    const lost = pending.filter(({ sent }) => sent)
    for (const call of lost) this.#refuse(call, new RealtimeError('connection-lost'))
    return lost.length > 0
  }

  /** Cancels a user's pending calls, so that their results can't reach the next user. */
  endFor(userId: string) {
    for (const call of [...this.#open.values()]) {
      if (call.context.userId === userId) this.#refuse(call, new RealtimeError('login-ended'))
    }
  }

  /** The new id voids the answer to what is already sent. */
  #requeue(call: Call) {
    clearTimeout(call.reminder)
    this.#open.delete(call.id)
    Object.assign(call, { id: String(++this.#lastId), ahead: false, sent: false })
    this.#open.set(call.id, call)
  }

  #transmit(call: Call, wait = patience) {
    const { id, method, params } = call
    call.sent = !this.#mustWait(call) && this.#send(JSON.stringify({ msg: 'method', id, method, params }))
    // An answer can get lost while the line stays up. Most changes are not sent again then: that might undo a later one.
    if (call.sent && (reads.test(method) || call.wasDone)) {
      call.reminder = setTimeout(() => this.#transmit(call, wait * 2), wait)
    }
  }

  /** While a text waits for a limit to pass, so do all later changes: they may follow it, edit it or delete it. */
  #mustWait(call: Call) {
    const { method, patient, context } = call
    if (patient && this.#pauses.get(method)?.isResting) return true
    if (reads.test(method)) return false
    const open = [...this.#open.values()]
    const earlier = open.slice(0, open.indexOf(call))
    return earlier.some((one) => one.isLimited && one.wasDone && one.context.userId === context.userId)
  }

  #pausesOf({ method }: Call) {
    const pauses = this.#pauses.get(method) ?? new Pauses()
    this.#pauses.set(method, pauses)
    return pauses
  }

  #simulate(method: string, args: unknown[], context: StubContext) {
    const stub = this.#stubs.get(method)
    if (!stub) return
    const outer = this.#simulation
    this.#simulation = context
    try {
      // A calling computation must not depend on what the stub reads.
      return nonreactive(() => context.changes.run(() => stub.apply(context, decode(encode(args)) as unknown[])))
    } finally {
      this.#simulation = outer
    }
  }

  #succeed(call: Call, result: unknown) {
    this.#close(call)
    call.resolve(result)
  }

  #refuse(call: Call, error: RealtimeError) {
    this.#close(call)
    const { changes } = call.context
    changes.undo()
    // Also undo what an asynchronous stub changes later.
    call.simulated.then(() => changes.undo())
    call.reject(error)
  }

  #close(call: Call) {
    clearTimeout(call.reminder)
    this.#open.delete(call.id)
    if (call.isLimited) setTimeout(this.#resume)
    if (this.size === 0) for (const resolve of this.#idle.splice(0)) resolve()
  }
}

import { accounts } from '../../platform/accounts'
import { Emitter } from '../../platform/emitter'
import { type RealtimeError, realtime } from '../../platform/realtime'

// biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own
type Listener = (...args: any[]) => void

/** Dispatches the connection's events to their streams. */
export const StreamerCentral = {
  instances: new Map<string, Streamer>(),

  register(streamer: Streamer) {
    if (StreamerCentral.instances.size === 0) {
      realtime.onMessage(StreamerCentral.dispatch)
      // The next user must not inherit this user's listeners. Public events continue.
      accounts.onLogout(() => {
        for (const streamer of StreamerCentral.instances.values()) {
          if (streamer.name !== 'notify-all') streamer.stopAll()
        }
      })
    }
    StreamerCentral.instances.set(streamer.name, streamer)
  },

  dispatch(message: { msg?: string; collection?: string; fields?: { eventName?: string; args?: unknown[] } }) {
    const { eventName, args } = message.fields ?? {}
    if (message.msg !== 'changed' || !message.collection?.startsWith('stream-') || !eventName || !args) return
    StreamerCentral.instances.get(message.collection.slice('stream-'.length))?.receive(eventName, args)
  },
}

interface Listening {
  ready: Promise<void>
  subscription: { stop(): void }
}

/** A named channel of server events. The listeners of one event share a subscription, which ends with the last. */
export class Streamer {
  readonly name: string
  readonly #events = new Emitter()
  readonly #listening = new Map<string, Listening>()

  constructor(name: string) {
    this.name = name
    const existing = StreamerCentral.instances.get(name)
    if (existing) {
      console.warn('Streamer instance already exists:', name)
      // biome-ignore lint/correctness/noConstructorReturn: of two streams with one name, the first would fall silent
      return existing
    }
    StreamerCentral.register(this)
  }

  get subscriptionName(): `stream-${string}` {
    return `stream-${this.name}`
  }

  /** The last argument is the listener; the others are passed to the subscription. Resolves once that is ready. */
  on(event: string, ...rest: [...args: unknown[], listener: Listener]): Promise<void> {
    this.#events.on(event, rest.pop() as Listener)
    return this.subscribe(event, rest)
  }

  subscribe(event: string, args: unknown[] = []): Promise<void> {
    if (!event) throw new TypeError(`An event of the stream "${this.name}" needs a name`)
    const known = this.#listening.get(event)
    if (known) return known.ready
    const listening = {} as Listening
    listening.ready = new Promise((ready, refused) => {
      listening.subscription = realtime.subscribe(this.subscriptionName, [event, { useCollection: false, args }], {
        ready,
        stopped: (error?: RealtimeError) => {
          refused(error)
          if (this.#listening.get(event) === listening) this.unsubscribe(event)
        },
      })
    })
    // Most callers don't await the subscription, so avoid an unhandled rejection.
    listening.ready.catch(() => {})
    this.#listening.set(event, listening)
    return listening.ready
  }

  /** Sends an event to the server without waiting for a response. Local listeners are not called. */
  emit(event: string, ...args: unknown[]) {
    realtime.call(this.subscriptionName, event, ...args).catch(() => {})
  }

  receive(event: string, args: unknown[]) {
    this.#events.emit(event, ...args)
  }

  removeListener(event: string, listener: Listener) {
    this.#events.off(event, listener)
    if (this.#events.count(event) === 0) this.removeAllListeners(event)
  }

  removeAllListeners(event: string) {
    const listening = this.#listening.get(event)
    this.unsubscribe(event)
    listening?.subscription.stop()
  }

  stopAll() {
    for (const event of [...this.#listening.keys()]) this.removeAllListeners(event)
  }

  /** Removes the listeners of an event whose subscription has ended. */
  unsubscribe(event: string) {
    this.#listening.delete(event)
    this.#events.off(event)
  }
}

const streamAll = new Streamer('notify-all')
const streamLogged = new Streamer('notify-logged')
const streamRoom = new Streamer('notify-room')
const streamRoomUsers = new Streamer('notify-room-users')
const streamUser = new Streamer('notify-user')

/** The five streams that carry most events: to everyone, to logged-in users, to a room or to one user. */
export const Notifications = {
  onAll: (event: string, listener: Listener) => streamAll.on(event, listener),

  /** Listens during this login and every later one. */
  onLogged: (event: string, listener: Listener) => accounts.onLogin(() => streamLogged.on(event, listener)),

  onRoom: (room: string, event: string, listener: Listener) => streamRoom.on(`${room}/${event}`, listener),

  /** Listens until the login ends. */
  onUser: (event: string, listener: Listener) => streamUser.on(`${accounts.userId()}/${event}`, listener),

  unRoom: (room: string, event: string, listener: Listener) => streamRoom.removeListener(`${room}/${event}`, listener),

  unUser: (event: string, listener: Listener) => streamUser.removeListener(`${accounts.userId()}/${event}`, listener),

  notifyRoom: (room: string, event: string, ...args: unknown[]) => streamRoom.emit(`${room}/${event}`, ...args),

  notifyUser: (user: string, event: string, ...args: unknown[]) => streamUser.emit(`${user}/${event}`, ...args),

  /** Reaches each member as an event of their own stream. */
  notifyUsersOfRoom: (room: string, event: string, ...args: unknown[]) =>
    streamRoomUsers.emit(`${room}/${event}`, ...args),
}

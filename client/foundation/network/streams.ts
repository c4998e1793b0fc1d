import { accounts } from '../../platform/accounts'
import { Emitter } from '../../platform/emitter'
import { wakeWithFrame } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'

/**
 * The events that go to everyone, to logged-in users, to a room and to one user, each with its arguments. A folder adds
 * those that it hears or sends in its `names.ts`:
 *
 *     declare module '../foundation/network/streams' {
 *       interface RoomEvents {
 *         deleteMessage(message: { _id: string }): void
 *       }
 *     }
 */
// biome-ignore-start lint/suspicious/noEmptyInterface: other files extend them
export interface PublicEvents {}
export interface LoggedEvents {}
export interface RoomEvents {}
export interface UserEvents {}
// biome-ignore-end lint/suspicious/noEmptyInterface: end of the events

/** The streams that carry one feature's events, by name. They are added in the same way. */
export interface Streams {
  /** They carry the events above, which `Notifications` checks. */
  [shared: `notify-${string}`]: Record<string, AnyListener>
}

// biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own
type AnyListener = (...args: any[]) => void

export type EventArgs<Event> = Event extends (...args: infer Sent) => void ? Sent : never
export type EventName<Name extends keyof Streams> = keyof Streams[Name] & string
export type Listener<Event> = (...args: EventArgs<Event>) => void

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
    wakeWithFrame()
    StreamerCentral.instances.get(message.collection.slice('stream-'.length))?.receive(eventName, args)
  },
}

interface Listening {
  ready: Promise<void>
  subscription: { stop(): void }
}

/** A named channel of server events. The listeners of one event share a subscription, which ends with the last. */
export class Streamer<Name extends keyof Streams = keyof Streams> {
  readonly name: Name
  readonly #events = new Emitter()
  readonly #listening = new Map<string, Listening>()

  constructor(name: Name) {
    this.name = name
    const existing = StreamerCentral.instances.get(name) as Streamer<Name> | undefined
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
  on<Event extends EventName<Name>>(
    event: Event,
    ...rest: [...args: unknown[], listener: Listener<Streams[Name][Event]>]
  ): Promise<void> {
    this.#events.on(event, rest.pop() as AnyListener)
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

  /** Whether its subscription lasts: the server may refuse one, also when it is renewed after a cut. */
  hears(event: string) {
    return this.#listening.has(event)
  }

  /** Sends an event to the server without waiting for a response. Local listeners are not called. */
  emit<Event extends EventName<Name>>(event: Event, ...args: EventArgs<Streams[Name][Event]>) {
    realtime.call(this.subscriptionName, event, ...args).catch(() => {})
  }

  receive(event: string, args: unknown[]) {
    this.#events.emit(event, ...args)
  }

  removeListener<Event extends EventName<Name>>(event: Event, listener: Listener<Streams[Name][Event]>) {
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
  onAll: <Event extends keyof PublicEvents>(event: Event, listener: Listener<PublicEvents[Event]>) =>
    streamAll.on(event, listener),

  /** Listens during this login and every later one. */
  onLogged: <Event extends keyof LoggedEvents>(event: Event, listener: Listener<LoggedEvents[Event]>) =>
    accounts.onLogin(() => streamLogged.on(event, listener)),

  onRoom: <Event extends keyof RoomEvents>(room: string, event: Event, listener: Listener<RoomEvents[Event]>) =>
    streamRoom.on(`${room}/${event}`, listener),

  /** Listens until the login ends. */
  onUser: <Event extends keyof UserEvents>(event: Event, listener: Listener<UserEvents[Event]>) =>
    streamUser.on(`${accounts.userId()}/${event}`, listener),

  unRoom: <Event extends keyof RoomEvents>(room: string, event: Event, listener: Listener<RoomEvents[Event]>) =>
    streamRoom.removeListener(`${room}/${event}`, listener),

  unUser: <Event extends keyof UserEvents>(event: Event, listener: Listener<UserEvents[Event]>) =>
    streamUser.removeListener(`${accounts.userId()}/${event}`, listener),

  notifyRoom: <Event extends keyof RoomEvents>(room: string, event: Event, ...args: EventArgs<RoomEvents[Event]>) =>
    streamRoom.emit(`${room}/${event}`, ...args),

  notifyUser: <Event extends keyof UserEvents>(user: string, event: Event, ...args: EventArgs<UserEvents[Event]>) =>
    streamUser.emit(`${user}/${event}`, ...args),

  /** Reaches each member as an event of their own stream. */
  notifyUsersOfRoom: <Event extends keyof UserEvents>(
    room: string,
    event: Event,
    ...args: EventArgs<UserEvents[Event]>
  ) => streamRoomUsers.emit(`${room}/${event}`, ...args),
}

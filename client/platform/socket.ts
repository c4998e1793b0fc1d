import { decode, encode } from './ejson'
import { Pauses } from './pauses'
import { ReactiveVar } from './reactivity'

interface ConnectionStatus {
  status: 'connected' | 'connecting' | 'failed' | 'waiting' | 'offline'
  connected: boolean
  /** Attempts since the connection last held for a while; none while it is up. */
  retryCount: number
  /** When the next attempt comes, in ms. */
  retryTime?: number
  reason?: string
}

// biome-ignore lint/suspicious/noExplicitAny: each kind of message has fields of its own
export type Message = Record<string, any>

/** Serialises a message for sending. */
export const pack = (message: Message) => JSON.stringify(encode(message))

interface Listener {
  opened(): void
  received(message: Message): void
  lost(): void
}

declare global {
  interface Window {
    /** Opened by `index.html` while the scripts were loading. */
    earlySocket?: WebSocket
  }
}

const openSocket = (address: string) => {
  const early = window.earlySocket
  window.earlySocket = undefined
  if (early?.url === address && early.readyState <= WebSocket.OPEN) return early
  early?.close()
  return new WebSocket(address)
}

/** How long the server may take until the connection is `established`. */
const patience = 60_000
/** After this many ms of silence the server is pinged, and has `responseTimeout` to reply. */
const silence = 20_000
const responseTimeout = 15_000

/** A WebSocket that detects a dead connection and reconnects. */
export class SteadySocket {
  readonly #address: () => string
  readonly #listener: Listener
  readonly #status = new ReactiveVar<ConnectionStatus>({ status: 'offline', connected: false, retryCount: 0 })
  readonly #pauses = new Pauses()
  #socket: WebSocket | undefined
  /** The reconnect timer while there is no socket, otherwise the silence timeout. */
  #timer: ReturnType<typeof setTimeout> | undefined
  /** Runs while the connection is being made: a server may answer pings, but not the login. */
  #deadline: ReturnType<typeof setTimeout> | undefined

  constructor(address: () => string, listener: Listener) {
    this.#address = address
    this.#listener = listener
  }

  status() {
    return this.#status.get()
  }

  /** Opens the socket now, unless it is open. */
  connect() {
    if (this.#socket) return
    addEventListener('online', this.#check)
    addEventListener('offline', this.#check)
    document.addEventListener('visibilitychange', this.#check)
    const socket = openSocket(this.#address().replace(/^http/, 'ws'))
    socket.onopen = () => this.#listener.opened()
    socket.onmessage = ({ data }) => this.#receive(data)
    socket.onclose = () => this.drop()
    this.#socket = socket
    this.#expect(() => this.drop(), responseTimeout)
    this.#deadline = setTimeout(() => this.drop(), patience)
    this.#setStatus('connecting')
    if (socket.readyState === WebSocket.OPEN) this.#listener.opened()
  }

  /** Stays offline until `connect` is called. */
  disconnect() {
    this.#end('offline')
  }

  /** Gives up without retrying, after an error that a retry can't fix. */
  fail(reason: string) {
    this.#end('failed', { reason })
  }

  /** Drops this socket and retries after a delay, which grows until an `established` connection has held for a while. */
  drop() {
    const pause = this.#pauses.next()
    this.#end('waiting', { retryTime: Date.now() + pause })
    this.#expect(() => this.connect(), pause)
  }

  established() {
    clearTimeout(this.#deadline)
    this.#pauses.works()
    this.#setStatus('connected')
  }

  /** Returns whether the text was sent. */
  send(text: string) {
    if (this.#socket?.readyState !== WebSocket.OPEN) return false
    this.#socket.send(text)
    return true
  }

  #receive(text: string) {
    this.#expect(this.#ask, silence)
    let message: Message
    try {
      message = decode(JSON.parse(text)) as Message
    } catch {
      return console.warn('The server sent something unreadable')
    }
    if (message?.msg === 'ping') this.send(pack({ msg: 'pong', id: message.id }))
    if (message?.msg) this.#listener.received(message)
  }

  #ask = () => {
    if (this.send(pack({ msg: 'ping' }))) this.#expect(() => this.drop(), responseTimeout)
  }

  /** Checks the connection at once after a network change, or when the page wakes up. */
  #check = () => {
    if (this.#socket) this.#ask()
    else if (this.#status.get().status === 'waiting' && navigator.onLine) this.connect()
  }

  #expect(then: () => void, delay: number) {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(then, delay)
  }

  #end(status: ConnectionStatus['status'], more?: Partial<ConnectionStatus>) {
    clearTimeout(this.#timer)
    clearTimeout(this.#deadline)
    const socket = this.#socket
    this.#socket = undefined
    if (socket) {
      socket.onopen = socket.onmessage = socket.onclose = null
      socket.close()
      this.#listener.lost()
    }
    this.#setStatus(status, more)
  }

  #setStatus(status: ConnectionStatus['status'], more?: Partial<ConnectionStatus>) {
    const connected = status === 'connected'
    this.#status.set({ status, connected, retryCount: connected ? 0 : this.#pauses.failures, ...more })
  }
}

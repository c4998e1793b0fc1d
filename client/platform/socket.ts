import { decode, encode } from './ejson'
import { ReactiveVar } from './reactivity'

export interface ConnectionStatus {
  status: 'connected' | 'connecting' | 'failed' | 'waiting' | 'offline'
  connected: boolean
  /** Attempts since the connection was last up. */
  retryCount: number
  /** When the next attempt comes, in ms. */
  retryTime?: number
  reason?: string
}

// biome-ignore lint/suspicious/noExplicitAny: each kind of message has fields of its own
export type Message = Record<string, any>

/** The form in which a message leaves. */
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

const longestPause = 30_000
/** After this much silence the server is asked for a sign of life, and then has `patience` to give one. */
const silence = 20_000
const patience = 15_000

/** A WebSocket that notices when the other side has gone, and comes back. */
export class SteadySocket {
  readonly #address: () => string
  readonly #listener: Listener
  readonly #status = new ReactiveVar<ConnectionStatus>({ status: 'offline', connected: false, retryCount: 0 })
  #attempts = 0
  #socket: WebSocket | undefined
  /** Without a socket it brings the next attempt; with one it runs out when nothing has come for too long. */
  #timer: ReturnType<typeof setTimeout> | undefined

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
    this.#expect(() => this.drop(), patience)
    this.#tell('connecting')
    if (socket.readyState === WebSocket.OPEN) this.#listener.opened()
  }

  /** Stays offline until somebody connects again. */
  disconnect() {
    this.#end('offline')
  }

  /** The other side is of no use to us, and will be of none later. */
  fail(reason: string) {
    this.#end('failed', { reason })
  }

  /** Gives this socket up and tries again after a pause, which grows until a connection is `established`. */
  drop() {
    // Jitter, or after a restart of the server all its clients would come at once.
    const pause = Math.min(500 * 2 ** this.#attempts++, longestPause) * (0.5 + Math.random() / 2)
    this.#end('waiting', { retryTime: Date.now() + pause })
    this.#expect(() => this.connect(), pause)
  }

  established() {
    this.#attempts = 0
    this.#tell('connected')
  }

  /** Answers whether the text is on its way. */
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
    else if (message?.msg) this.#listener.received(message)
  }

  #ask = () => {
    if (this.send(pack({ msg: 'ping' }))) this.#expect(() => this.drop(), patience)
  }

  /** The browser has lost or found a network, or the page was asleep: find out now what has become of us. */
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
    const socket = this.#socket
    this.#socket = undefined
    if (socket) {
      socket.onopen = socket.onmessage = socket.onclose = null
      socket.close()
      this.#listener.lost()
    }
    this.#tell(status, more)
  }

  #tell(status: ConnectionStatus['status'], more?: Partial<ConnectionStatus>) {
    this.#status.set({ status, connected: status === 'connected', retryCount: this.#attempts, ...more })
  }
}

/*
 * Speaks a message protocol over one WebSocket and matches answers to requests by id. A request is
 * sent first and then waits in a map until a frame with its id settles it; events go to the
 * listeners of matching subscriptions instead. A single timer watches the connection: it first
 * limits the handshake, then starts again with each readable frame. Whatever ends the connection
 * goes through `close`, which fails all that still waits and tells the owner once.
 */
import { decode } from '../../client/platform/ejson'

interface Frame {
  msg?: string
  id?: string
  subs?: string[]
  error?: unknown
  result?: unknown
  collection?: string
  fields?: { eventName?: string; args?: unknown[] }
}

type StreamListener = (...args: never[]) => void

const connectLimit = 20_000
/** After this much silence the server is pinged; after as much again the connection counts as dead. */
const silence = 20_000

/**
 * One realtime connection, from its handshake to its end. It never reopens: its owner makes a new one.
 * Calls and subscriptions that are under way when it ends fail.
 */
export class Socket {
  /** Resolves once the server has accepted the connection. */
  readonly opened: Promise<unknown>
  readonly #transport: WebSocket
  readonly #onClose: () => void
  /**
   * Holds one entry for each unanswered request, by its id, and one under "connected" for the
   * handshake. An entry removes itself when it is settled.
   */
  readonly #waiting = new Map<string, (answer: Frame) => void>()
  readonly #subscriptions = new Map<string, { stream: string; eventName: string; listener?: StreamListener }>()
  /**
   * Counts the frames sent and numbers the requests. The handshake takes 0, so the first request
   * is "ddp-1"; pings and pongs leave gaps, which do no harm as the ids need only differ.
   */
  #sent = 0
  #timer: ReturnType<typeof setTimeout> | undefined
  #closed = false

  constructor(serverUrl: string, onClose: () => void) {
    this.#onClose = onClose
    // Replaces only the leading "http", so "https" becomes "wss" and an encrypted page address
    // keeps an encrypted connection.
    this.#transport = new WebSocket(`${serverUrl.replace(/^http/, 'ws')}/websocket`)
    this.#transport.onopen = () => this.#send({ msg: 'connect', version: '1', support: ['1', 'pre2', 'pre1'] })
    this.#transport.onmessage = ({ data }) => this.#receive(data)
    this.#transport.onclose = () => this.close()
    this.#unlessHeard(connectLimit, () => this.close())
    this.opened = this.#answerTo('connected')
  }

  call(method: string, ...params: unknown[]) {
    return this.#request(`ddp-${this.#sent}`, { msg: 'method', method, params })
  }

  /** Resolves once the server has confirmed the subscription. */
  subscribe(stream: string, eventName: string, token: string, listener?: StreamListener) {
    // Has to be read before sending, which raises the counter. The listener is entered first, so
    // that no event can come too early for it.
    const id = `ddp-${this.#sent}`
    this.#subscriptions.set(id, { stream, eventName, listener })
    const options = { useCollection: false, args: [{ token, visitorToken: token }] }
    return this.#request(id, { msg: 'sub', name: stream, params: [eventName, options] })
  }

  unsubscribeAll() {
    // Goes by the ids known now, so a subscription made right afterwards is not touched.
    for (const id of this.#subscriptions.keys()) this.#send({ msg: 'unsub', id })
    this.#subscriptions.clear()
  }

  close() {
    if (this.#closed) return
    this.#closed = true
    clearTimeout(this.#timer)
    // Without its handlers the transport can deliver nothing more once the connection counts as
    // ended.
    this.#transport.onopen = this.#transport.onmessage = this.#transport.onclose = null
    this.#transport.close(1000, 'disconnect')
    for (const settle of this.#waiting.values()) settle({ error: new Error('The connection has ended') })
    this.#onClose()
  }

  #send(frame: object) {
    if (this.#transport.readyState !== WebSocket.OPEN) return false
    this.#sent++
    this.#transport.send(JSON.stringify(frame))
    return true
  }

  /**
   * Runs up to the sending without a pause, so the next request already finds a higher counter. If
   * the transport is not open, the promise is rejected and nothing is left waiting.
   */
  async #request(id: string, frame: object) {
    if (!this.#send({ ...frame, id })) throw new Error('[ddp] sending without open connection')
    return this.#answerTo(id)
  }

  #answerTo(key: string) {
    return new Promise((resolve, reject) => {
      this.#waiting.set(key, ({ error, result }) => {
        this.#waiting.delete(key)
        if (error) reject(error)
        else resolve(result)
      })
    })
  }

  #receive(text: string) {
    let frame: Frame
    try {
      frame = decode(JSON.parse(text)) as Frame
      // Settled before the test below, so that the accepting frame itself ends the connect limit
      // and starts the watch for silence. The text "null" is valid JSON, but reading `msg` from it
      // throws, so it is skipped like unreadable text.
      if (frame.msg === 'connected') this.#waiting.get('connected')?.(frame)
    } catch {
      return
    }
    // Until the handshake is done, the connect limit keeps running.
    if (this.#waiting.has('connected')) return
    // Only received frames start the count again; the ping does not, so without any answer the end
    // comes 40 seconds after the last frame.
    this.#unlessHeard(silence, () => {
      this.#send({ msg: 'ping' })
      this.#unlessHeard(silence, () => this.close())
    })

    if (frame.msg === 'ping') this.#send({ msg: 'pong', id: frame.id })
    else if (frame.msg === 'result' || frame.msg === 'nosub') this.#waiting.get(frame.id!)?.(frame)
    else if (frame.msg === 'ready') for (const id of frame.subs ?? []) this.#waiting.get(id)?.(frame)
    else if (frame.fields) this.#dispatch(frame.collection, frame.fields)
  }

  #dispatch(collection: string | undefined, fields: NonNullable<Frame['fields']>) {
    for (const { stream, eventName, listener } of this.#subscriptions.values()) {
      // An event without a name counts as meant for each subscription to its stream.
      const isMeant = stream === collection && (fields.eventName ?? eventName) === eventName
      if (isMeant) listener?.(...((fields.args ?? []) as never[]))
    }
  }

  /**
   * Replaces the running timer, so at most one limit is pending at a time.
   */
  #unlessHeard(delay: number, then: () => void) {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(then, delay)
  }
}

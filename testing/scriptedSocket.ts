/*
 * Takes the place of the browser's WebSocket, so that a test can play the server. After install,
 * each socket that the client opens is kept in order, and the test speaks through the latest one,
 * while the client's own messages are collected as parsed objects. Fake timers must be on, since
 * saying something and breaking the line advance them.
 */
import { vi } from 'vitest'
import type { Message } from '../client/platform/socket'

/** The server's end of a WebSocket, controlled by a test. */
export class ScriptedSocket {
  static readonly OPEN = 1
  static all: ScriptedSocket[] = []

  readonly address: string
  readonly sent: Message[] = []
  readyState = 0
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void

  constructor(address: string) {
    this.address = address
    ScriptedSocket.all.push(this)
  }

  static install() {
    ScriptedSocket.all = []
    vi.stubGlobal('WebSocket', ScriptedSocket)
  }

  static get latest() {
    return ScriptedSocket.all.at(-1)!
  }

  send(text: string) {
    this.sent.push(JSON.parse(text))
  }

  /**
   * Calls no onclose, unlike break, which plays a lost connection.
   */
  close() {
    this.readyState = 3
  }

  open() {
    this.readyState = 1
    this.onopen?.()
  }

  async accept() {
    this.open()
    await this.say({ msg: 'connected', session: 's' })
  }

  async say(message: Message | string) {
    this.onmessage?.({ data: typeof message === 'string' ? message : JSON.stringify(message) })
    // Advancing by nothing still runs the timers that are due and the promises that wait, so the
    // client has reacted when this resolves.
    await vi.advanceTimersByTimeAsync(0)
  }

  /** The newest call of a method that has reached the server. */
  called(method: string) {
    return this.sent.findLast((message) => message.method === method)
  }

  /**
   * The id comes from the newest call of the method, so the client must have made that call
   * before.
   */
  answer(method: string, answer: { result?: unknown; error?: unknown }) {
    return this.say({ msg: 'result', id: this.called(method)?.id, ...answer })
  }

  async break() {
    this.readyState = 3
    this.onclose?.()
    await vi.advanceTimersByTimeAsync(0)
  }
}

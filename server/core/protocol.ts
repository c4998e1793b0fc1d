/*
 * Ties one WebSocket to the server: text frames come in, are decoded and dispatched on `msg`, and
 * answers leave through the socket's `Connection`. Method calls and subscriptions share one
 * request budget per client, while other frames are free. The connection stays in
 * `server.connections` from acceptance until the socket closes.
 */
import type { WebSocket } from 'ws'
import { decode } from '../../client/platform/ejson'
import { randomId } from '../../client/platform/random'
import { Connection, errorFields, type Frame } from './connection'
import { ServerError } from './errors'
import type { Server } from './server'

declare module './hooks' {
  interface ServerHooks {
    methodAnswered(caller: Connection, name: string, error?: string | number): void
  }
}

/** Speaks the realtime protocol with one client. */
export const acceptClient = (server: Server, socket: WebSocket) => {
  const connection = new Connection(server, socket)
  const second = { end: 0, requests: 0 }

  // Counts in fixed windows that open with the first request after the last one ended. With a
  // limit of 5 and a window ending at 2000, a sixth request at 1300 throws with `timeToReset` 700.
  const countRequest = () => {
    const now = Date.now()
    if (now >= second.end) Object.assign(second, { end: now + 1000, requests: 0 })
    if (++second.requests <= server.faults.limit) return
    throw new ServerError('too-many-requests', 'Too many requests', { timeToReset: second.end - now })
  }

  const call = async ({ id, method, params = [] }: Frame) => {
    const name = String(method)
    // A rejection becomes an `error` field, so the client still gets a `result` frame for its id.
    const outcome = await server.faults
      .apply('method', name, () => {
        countRequest()
        return server.call(connection, name, params)
      })
      .then(
        (result) => ({ result }),
        (error) => ({ error: errorFields(error) }),
      )
    connection.send({ msg: 'result', id, ...outcome })
    connection.send({ msg: 'updated', methods: [id] })
    server.hooks.run('methodAnswered', connection, name, 'error' in outcome ? outcome.error.error : undefined)
  }

  const subscribe = ({ id, name, params }: Frame) => {
    try {
      countRequest()
      const subscription = server.subscription(connection, String(name), Array.isArray(params) ? params : [])
      connection.subscribe(String(id), subscription)
    } catch (error) {
      connection.unsubscribe(String(id), error)
    }
  }

  const receive = (text: string) => {
    connection.alive = true
    let frame: Frame
    try {
      frame = decode(JSON.parse(text)) as Frame
    } catch {
      return connection.send({ msg: 'error', reason: 'Parse error' })
    }
    switch (frame?.msg) {
      case 'connect':
        if (frame.version === '1') return connection.send({ msg: 'connected', session: randomId() })
        connection.send({ msg: 'failed', version: '1' })
        return connection.close()
      case 'ping':
        return connection.send({ msg: 'pong', id: frame.id })
      case 'pong':
        return
      case 'method':
        // Not awaited, so later frames are handled meanwhile and results may arrive out of order;
        // the id pairs them.
        return void call(frame)
      case 'sub':
        return subscribe(frame)
      case 'unsub':
        return connection.unsubscribe(String(frame.id))
      default:
        connection.send({ msg: 'error', reason: 'Bad request', offendingMessage: frame })
    }
  }

  server.connections.add(connection)
  socket.on('message', (data) => receive(String(data)))
  // Without a listener, Node would throw the socket's `error` event. Terminating leads to `close`,
  // which does the cleanup.
  socket.on('error', () => socket.terminate())
  socket.on('close', () => {
    server.connections.delete(connection)
    connection.dispose()
  })
}

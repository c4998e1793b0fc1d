/*
 * Opens a websocket to the server and returns a small client for tests. Every frame that arrives
 * is decoded and kept in received, and waitFor searches that list, now and again after each
 * arrival; call, listen and event are built on it. Frames pass through the same ejson functions as
 * the client's.
 */
import { WebSocket } from 'ws'
import { decode, encode } from '../client/platform/ejson'
import { digest } from './core/credentials'
import { samplePassword } from './sample/users'

// biome-ignore lint/suspicious/noExplicitAny: tests read any field of a frame
type Message = any

export const password = { digest: digest(samplePassword), algorithm: 'sha-256' }

/** A plain client of the protocol, for tests: it shares no code with ours. */
export const connect = async (url: string) => {
  // Only "http" is replaced, so "https" turns into "wss". The numeric address avoids a localhost
  // that resolves to IPv6.
  const socket = new WebSocket(`${url.replace('http', 'ws').replace('localhost', '127.0.0.1')}/websocket`)
  const received: Message[] = []
  const waiting = new Set<() => void>()
  let calls = 0
  const wake = () => {
    // Goes through a copy, since a check that succeeds takes itself out of the set.
    for (const checkReceived of [...waiting]) checkReceived()
  }
  socket.on('message', (text) => {
    received.push(decode(JSON.parse(String(text))))
    wake()
  })
  // The end of the connection is recorded like a frame, so a test can wait for it with waitFor.
  socket.on('close', () => {
    received.push({ msg: 'closed' })
    wake()
  })
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject))

  const client = {
    received,
    // A string goes out as it is, which lets a test send a frame that is not valid.
    send: (message: Message) => socket.send(typeof message === 'string' ? message : JSON.stringify(encode(message))),

    /** The first message that matches, whether it has already arrived or not. */
    waitFor: (matches: (message: Message) => unknown) =>
      new Promise<Message>((resolve) => {
        const checkReceived = () => {
          // Searches from the very beginning, so an old match is returned at once, and the same
          // question twice gives the same message. There is no time limit here.
          const message = received.find(matches)
          if (!message) return
          waiting.delete(checkReceived)
          resolve(message)
        }
        waiting.add(checkReceived)
        checkReceived()
      }),

    async call(method: string, ...params: unknown[]) {
      const id = String(++calls)
      client.send({ msg: 'method', id, method, params })
      const { error, result } = await client.waitFor((message) => message.msg === 'result' && message.id === id)
      // Throws the server's error object itself, so tests compare its fields.
      if (error) throw error
      return result
    },

    async listen(stream: string, eventName: string) {
      const id = `${stream} ${eventName}`
      client.send({ msg: 'sub', id, name: `stream-${stream}`, params: [eventName, { useCollection: false, args: [] }] })
      // The server answers with nosub for a refusal, or with a ready frame that lists the id in
      // subs.
      const { error } = await client.waitFor(
        ({ msg, id: about, subs }) => (msg === 'nosub' && about === id) || subs?.includes(id),
      )
      if (error) throw error
    },

    /** The arguments of the first event of that name. */
    event: async (eventName: string) =>
      (await client.waitFor(({ fields }) => fields?.eventName === eventName)).fields.args,

    signIn: (username: string) => client.call('login', { user: { username }, password }),
    close: () => socket.close(),
  }
  client.send({ msg: 'connect', version: '1', support: ['1'] })
  await client.waitFor(({ msg }) => msg === 'connected')
  return client
}

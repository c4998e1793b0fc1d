import { WebSocket } from 'ws'
import { decode, encode } from '../client/platform/ejson'
import { digest } from './credentials'
import { samplePassword } from './fill'

// biome-ignore lint/suspicious/noExplicitAny: whatever the server says
type Message = any

export const password = { digest: digest(samplePassword), algorithm: 'sha-256' }

/** A plain client of the protocol, for tests: it knows nothing of how ours is built. */
export const connect = async (url: string) => {
  const socket = new WebSocket(`${url.replace('http', 'ws').replace('localhost', '127.0.0.1')}/websocket`)
  const heard: Message[] = []
  const waiting = new Set<() => void>()
  let calls = 0
  const wake = () => {
    for (const look of [...waiting]) look()
  }
  socket.on('message', (text) => {
    heard.push(decode(JSON.parse(String(text))))
    wake()
  })
  socket.on('close', () => {
    heard.push({ msg: 'closed' })
    wake()
  })
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject))

  const client = {
    heard,
    send: (message: Message) => socket.send(typeof message === 'string' ? message : JSON.stringify(encode(message))),

    /** The first message that fits, whether it has come already or not. */
    hear: (fits: (message: Message) => unknown) =>
      new Promise<Message>((resolve) => {
        const look = () => {
          const message = heard.find(fits)
          if (!message) return
          waiting.delete(look)
          resolve(message)
        }
        waiting.add(look)
        look()
      }),

    async call(method: string, ...params: unknown[]) {
      const id = String(++calls)
      client.send({ msg: 'method', id, method, params })
      const { error, result } = await client.hear((message) => message.msg === 'result' && message.id === id)
      if (error) throw error
      return result
    },

    async listen(stream: string, eventName: string) {
      const id = `${stream} ${eventName}`
      client.send({ msg: 'sub', id, name: `stream-${stream}`, params: [eventName, { useCollection: false, args: [] }] })
      const { error } = await client.hear(
        ({ msg, id: about, subs }) => (msg === 'nosub' && about === id) || subs?.includes(id),
      )
      if (error) throw error
    },

    /** The arguments of the first event of that name. */
    event: async (eventName: string) =>
      (await client.hear(({ fields }) => fields?.eventName === eventName)).fields.args,

    signIn: (username: string) => client.call('login', { user: { username }, password }),
    close: () => socket.close(),
  }
  client.send({ msg: 'connect', version: '1', support: ['1'] })
  await client.hear(({ msg }) => msg === 'connected')
  return client
}

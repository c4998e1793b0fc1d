import { once } from 'node:events'
import { createServer, type IncomingMessage, request } from 'node:http'
import { type AddressInfo, connect, type Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'

/** In ms. */
export const roundTrip = 150
const bytesPerMs = 1_600_000 / 8 / 1000
const packetSize = 1400

/** One direction of the line. Transfers under way at the same time share it, packet by packet. */
const direction = () => {
  let freeAt = 0
  return async (bytes: number) => {
    for (let left = bytes; left > 0; left -= packetSize) {
      // Timers fire late, and that must not cost bandwidth.
      freeAt = Math.max(freeAt, performance.now() - 5) + Math.min(left, packetSize) / bytesPerMs
      const wait = freeAt - performance.now()
      if (wait > 0) await sleep(wait)
    }
  }
}

const relay = (from: Duplex, to: Duplex, transmit: (bytes: number) => Promise<void>) => {
  let sent = Promise.resolve()
  from.on('data', (data: Buffer) => {
    // Split into packets, so that a short message doesn't wait for the end of a long one behind it.
    for (let start = 0; start < data.length; start += packetSize) {
      const packet = data.subarray(start, start + packetSize)
      sent = sent.then(() => transmit(packet.length))
      sent.then(() => sleep(roundTrip / 2)).then(() => to.write(packet))
    }
  })
  from.on('error', () => to.destroy()).on('close', () => to.destroy())
}

/**
 * A proxy in front of a server that behaves like a phone's line: 150 ms a round trip and 1.6 Mbit/s, for the socket too,
 * which a browser's own throttling leaves out. It compresses files as a production server would. Opening a TCP connection
 * costs nothing here.
 */
export const startPhoneLine = async (serverUrl: string) => {
  const { hostname: host, port } = new URL(serverUrl)
  const [up, down] = [direction(), direction()]
  const sockets: Duplex[] = []

  const proxy = createServer(async (incoming, outgoing) => {
    const { method, url: path, headers } = incoming
    const sent = await buffer(incoming)
    await sleep(roundTrip)
    const [answer] = (await once(request({ host, port, method, path, headers }).end(sent), 'response')) as [
      IncomingMessage,
    ]
    const body = gzipSync(await buffer(answer))
    await down(body.length)
    const { 'transfer-encoding': _, ...kept } = answer.headers
    outgoing.writeHead(answer.statusCode!, { ...kept, 'content-encoding': 'gzip', 'content-length': body.length })
    outgoing.end(body)
  })

  proxy.on('upgrade', ({ url, headers }, browser: Socket) => {
    const server = connect({ host, port: Number(port), noDelay: true })
    sockets.push(browser, server)
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`)
    setTimeout(() => server.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`), roundTrip / 2)
    relay(browser, server, up)
    relay(server, browser, down)
  })

  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  return {
    url: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    stop() {
      for (const socket of sockets) socket.destroy()
      proxy.close().closeAllConnections()
    },
  }
}

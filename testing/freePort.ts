import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'

/** For programs that can't choose a port themselves. */
export const freePort = async () => {
  const server = createServer().listen(0)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  await once(server, 'close')
  return port
}

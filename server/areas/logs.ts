import { perServer } from '../core/area'
import type { Server } from '../core/server'

export const permissions = {
  'view-logs': ['admin'],
}

const queue = perServer((): { string: string; ts: Date }[] => [])

const queueLength = 1000

/** Writes a line to the log that administrators see. It may hold a terminal's colour codes. */
export const log = (server: Server, text: string) => {
  const ts = new Date()
  const stamp = ts.toISOString().replaceAll('-', '').replace('T', '-').replace('Z', '(0)')
  const record = { string: `I${stamp} ${text}`, ts }
  if (queue(server).push(record) > queueLength) queue(server).shift()
  server.emit('stdout', 'stdout', record)
}

export const register = (server: Server) => {
  server.stream('stdout', { listen: (caller) => caller.requirePermission('view-logs') })

  server.rest('GET', 'stdout.queue', (request) => {
    request.requirePermission('view-logs')
    return { queue: [...queue(server)] }
  })

  // No arguments are logged: they hold passwords and messages.
  server.hooks.on('methodAnswered', (caller, name, error) => {
    const outcome = error ? `\x1b[31m${error}\x1b[39m` : '\x1b[32mok\x1b[39m'
    log(server, `\x1b[34m${caller.user?.username ?? '-'}\x1b[39m ${name} ${outcome}`)
  })

  log(server, '\x1b[1mThe stand-in server has started\x1b[22m')
}

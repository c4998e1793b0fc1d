import type { Server } from '../core/server'

export const permissions = {
  'run-import': ['admin'],
}

export const register = (server: Server) => {
  server.stream('importers', { listen: (caller) => caller.requirePermission('run-import') })
}

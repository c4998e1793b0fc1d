import type { Server } from '../core/server'

export const permissions = {
  'view-logs': ['admin'],
}

export const register = (server: Server) => {
  server.stream('stdout', { listen: (caller) => caller.requirePermission('view-logs') })
}

import type { Server } from '../core/server'

export const permissions = {
  'manage-incoming-integrations': ['admin'],
  'manage-outgoing-integrations': ['admin'],
}

export const register = (server: Server) => {
  server.stream('integrationHistory', { listen: (caller) => caller.requirePermission('manage-outgoing-integrations') })
}

/*
 * Opens the `apps` stream to signed-in callers and grants `manage-apps` to admins.
 */
import type { Server } from '../core/server'

export const permissions = {
  'manage-apps': ['admin'],
}

export const register = (server: Server) => {
  server.stream('apps', { listen: (caller) => caller.requireUser() })
}

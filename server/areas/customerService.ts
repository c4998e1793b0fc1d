/*
 * Declares the livechat switch and the manager's permission, and opens two streams that only
 * holders of view-l-room may listen to.
 */
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Livechat', {
    Livechat_enabled: false,
  }),
]

export const permissions = {
  'view-livechat-manager': ['admin'],
}

export const register = (server: Server) => {
  server.stream('livechat-queue-stream', { listen: (caller) => caller.requirePermission('view-l-room') })
  server.stream('livechat-inquiry-data-observer', { listen: (caller) => caller.requirePermission('view-l-room') })
}

/*
 * Answers the admin's federation pages from a fixed list of peers: one method returns totals, the
 * other the domains. Both require an admin, and neither changes anything.
 */
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Federation', {
    FEDERATION_Enabled: false,
  }),
]

/** Made up: the stand-in talks to no other server. */
const peers = [
  { domain: 'chat.harbour.example', users: 14, events: 1208 },
  { domain: 'talk.northwind.example', users: 6, events: 342 },
  { domain: 'team.orchard.example', users: 3, events: 57 },
]

export const register = (server: Server) => {
  server.method('federation:getOverviewData', function () {
    this.requireAdmin()
    // Adds up one field over the peers: 1208 + 342 + 57 gives 1607 events, and 14 + 6 + 3 gives 23
    // users.
    const sum = (field: 'users' | 'events') => peers.reduce((total, peer) => total + peer[field], 0)
    return {
      data: [
        { title: 'Number_of_events', value: sum('events') },
        { title: 'Number_of_federated_users', value: sum('users') },
        { title: 'Number_of_federated_servers', value: peers.length },
      ],
    }
  })

  server.method('federation:getServers', function () {
    this.requireAdmin()
    // Copies the domain alone, so the counts stay out of this answer.
    return { data: peers.map(({ domain }) => ({ domain })) }
  })
}

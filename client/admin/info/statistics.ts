/**
 * Describes the figures that the server reports and the instances behind it, as types with no
 * running code. Counter names are put together from template literals, where an empty choice gives
 * the plain name: totalMessages beside totalChannelMessages. Statistics makes each of them an
 * optional number, so a reader has to expect gaps. The declaration at the end ties the method's
 * name to its result.
 */
type Counter =
  | `${'total' | 'active' | 'app' | 'nonActive' | 'totalConnected' | 'online' | 'away' | 'offline'}Users`
  | `total${'Rooms' | 'Channels' | 'PrivateGroups' | 'Direct' | 'Livechat' | 'Discussions' | 'Threads'}`
  | `total${'' | 'Channel' | 'PrivateGroup' | 'Direct' | 'Livechat'}Messages`
  | `uploadsTotal${'' | 'Size'}`

/**
 * Six names in all, among them totalIncoming and totalIncomingActive.
 */
type IntegrationCounter = `total${'Integrations' | 'WithScriptEnabled' | `${'Incoming' | 'Outgoing'}${'' | 'Active'}`}`

/** What the server reports about itself. Times are in seconds, sizes in bytes. */
export interface Statistics extends Partial<Record<Counter, number>> {
  version?: string
  uniqueId?: string
  installedAt?: string
  instanceCount?: number
  oplogEnabled?: boolean
  migration?: { version: number; lockedAt?: string }
  process?: { uptime: number; pid: number; nodeVersion: string }
  os?: {
    type: string
    platform: string
    arch: string
    release: string
    uptime: number
    loadavg: number[]
    totalmem: number
    freemem: number
    cpus?: unknown[]
  }
  mongoVersion?: string
  mongoStorageEngine?: string
  apps?: { totalInstalled: number; totalActive: number }
  /**
   * Unlike the optional counters, these come together: once the object is there, its type demands
   * all six.
   */
  integrations?: Record<IntegrationCounter, number>
}

/** One of the processes that serve the workspace. */
export interface ServerInstance {
  address: string
  broadcastAuth?: boolean
  currentStatus?: { connected: boolean; retryCount: number; status: string }
  instanceRecord?: { _id: string; pid: number; _createdAt: Date; _updatedAt: Date }
}

declare module '../../platform/methods' {
  // Merges into the shared interface. The undefined in the result makes callers cover the case
  // without a list.
  interface Methods {
    'instances/get'(): ServerInstance[] | undefined
  }
}

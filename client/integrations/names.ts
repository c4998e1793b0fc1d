/*
 * Adds the names used by the integration screens to the shared tables of methods, routes, streams
 * and REST endpoints. It consists of types alone and works by declaration merging, so nothing of
 * it runs.
 */
import type {} from '../platform/methods'
import type { HistoryEntry, HistoryEvent, IncomingFields, Integration, OutgoingFields } from './records'

/**
 * The path must lead to the module that declares the interface; if that module moves, the path has
 * to follow.
 */
declare module '../platform/methods' {
  interface Methods {
    addIncomingIntegration(fields: IncomingFields): Integration
    updateIncomingIntegration(id: string, fields: IncomingFields): void
    deleteIncomingIntegration(id: string): void
    addOutgoingIntegration(fields: OutgoingFields): Integration
    updateOutgoingIntegration(id: string, fields: OutgoingFields): void
    deleteOutgoingIntegration(id: string): void
    /**
     * Takes both ids in one object, unlike the update methods above, whose arguments stand apart.
     */
    replayOutgoingIntegration(call: { integrationId: string; historyId: string }): void
    clearIntegrationHistory(id: string): void
  }
}

declare module '../platform/router' {
  interface Routes {
    'admin-integrations': true
    'admin-integrations-additional-zapier': true
    'admin-integrations-incoming': true
    'admin-integrations-new': true
    'admin-integrations-outgoing': true
    'admin-integrations-outgoing-history': true
  }
}

declare module '../foundation/network/streams' {
  interface Streams {
    /**
     * The key is a webhook's id, so a listener hears of one webhook only.
     */
    integrationHistory: { [integrationId: string]: (event: HistoryEvent) => void }
  }
}

declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/integrations.get': { integration?: Integration }
    'GET v1/integrations.history': { history: HistoryEntry[]; total: number }
    'GET v1/integrations.list': { integrations: Integration[]; total: number }
  }
}

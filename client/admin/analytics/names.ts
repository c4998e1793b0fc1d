/*
 * Adds the globals of the analytics services, their settings and one hook to types declared
 * elsewhere, and has no effect at run time. The globals are optional because they are missing
 * until a service is loaded.
 */
import type { RoomRecord, UserRef } from '../../foundation/data/records'

declare global {
  interface Window {
    /** Piwik's queue of commands. */
    _paq?: unknown[][]
    /**
     * `q` and `l` belong to the function that stands in for the library, hence optional.
     */
    ga?: ((...command: unknown[]) => void) & { q?: unknown[]; l?: number }
    GoogleAnalyticsObject?: string
    /** The tag manager's queue of events. */
    dataLayer?: object[]
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    Analytics_features_messages: boolean
    Analytics_features_rooms: boolean
    Analytics_features_users: boolean
    GoogleAnalytics_enabled: boolean
    GoogleAnalytics_ID: string
    GoogleTagManager_id: string
    PiwikAdditionalTrackers: string
    PiwikAnalytics_cookieDomain: boolean
    PiwikAnalytics_domains: string
    PiwikAnalytics_enabled: boolean
    PiwikAnalytics_prependDomain: boolean
    PiwikAnalytics_siteId: string
    PiwikAnalytics_url: string
  }
}

declare module '../../foundation/hooks' {
  interface Hooks {
    afterCreateChannel(owner: UserRef, room: RoomRecord): void
  }
}

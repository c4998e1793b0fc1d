/*
 * Declares the analytics settings, in three public groups, with their default values.
 */
import { publicSettings } from '../core/settings'

/**
 * Spread into each Piwik setting except the switch itself, so that they name it as their
 * `enabledBy`; `as const` keeps that name a literal type instead of widening it to string.
 */
const piwik = { enabledBy: 'PiwikAnalytics_enabled' } as const

export const settings = [
  publicSettings('Analytics > Piwik', {
    PiwikAnalytics_enabled: false,
    PiwikAnalytics_url: { value: '', ...piwik },
    PiwikAnalytics_siteId: { value: '', ...piwik },
    PiwikAdditionalTrackers: { value: '', multiline: true, ...piwik },
    PiwikAnalytics_prependDomain: { value: false, ...piwik },
    PiwikAnalytics_cookieDomain: { value: false, ...piwik },
    PiwikAnalytics_domains: { value: '', multiline: true, ...piwik },
  }),
  publicSettings('Analytics > Google Analytics', {
    GoogleAnalytics_enabled: false,
    GoogleAnalytics_ID: { value: '', enabledBy: 'GoogleAnalytics_enabled' },
  }),
  publicSettings('Analytics > Reported events', {
    Analytics_features_messages: true,
    Analytics_features_rooms: true,
    Analytics_features_users: true,
  }),
]

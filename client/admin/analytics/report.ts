import { settings } from '../../foundation/settings'
import { router } from '../../platform/router'

export const usesPiwik = () =>
  settings.get('PiwikAnalytics_enabled') && settings.get('PiwikAnalytics_url') && settings.get('PiwikAnalytics_siteId')

export const usesGoogle = () => settings.get('GoogleAnalytics_enabled') && settings.get('GoogleAnalytics_ID')

/** Links that reset a password, invite or let somebody register end in a secret. Their routes may not be registered yet. */
export const withoutToken = (path: string) => path.replace(/(\/(?:reset-password|invite|register))\/.*/, '$1')

/**
 * Left to themselves, the services report the address as it stands. A Blockstack login returns its token in the query.
 * Reactive.
 */
export const addressHoldsToken = () => {
  router.params()
  return withoutToken(location.pathname) !== location.pathname || location.search.includes('authResponse=')
}

export const pageURL = (path: string) => `${location.protocol}//${location.hostname}${withoutToken(path)}`

/** An element is a global by its id, and the sender of a message chooses that of its row. */
export const piwik = () => (typeof window._paq?.push === 'function' ? window._paq : undefined)

export const google = () => (typeof window.ga === 'function' ? window.ga : undefined)

export const trackEvent = (category: string, action: string, label?: unknown) => {
  piwik()?.push(['trackEvent', category, action, label])
  google()?.('send', 'event', category, action, label)
}

export const trackPageView = (path: string) => {
  piwik()?.push(['setCustomUrl', pageURL(path)], ['trackPageView'])
  google()?.('send', 'pageview', withoutToken(path))
}

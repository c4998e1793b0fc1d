import { settings } from '../../foundation/settings'

export const usesPiwik = () =>
  settings.get('PiwikAnalytics_enabled') && settings.get('PiwikAnalytics_url') && settings.get('PiwikAnalytics_siteId')

export const usesGoogle = () => settings.get('GoogleAnalytics_enabled') && settings.get('GoogleAnalytics_ID')

/** Links that sign in, reset a password or invite end in a secret. Their routes may not be registered yet. */
export const withoutToken = (path: string) =>
  path.replace(/(\/(?:login-token|reset-password|invite|register))\/.*/, '$1')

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

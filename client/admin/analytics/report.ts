import { settings } from '../../foundation/settings'

export const usesPiwik = () =>
  settings.get('PiwikAnalytics_enabled') && settings.get('PiwikAnalytics_url') && settings.get('PiwikAnalytics_siteId')

export const usesGoogle = () => settings.get('GoogleAnalytics_enabled') && settings.get('GoogleAnalytics_ID')

/** Links that sign in, reset a password or invite end in a secret. Their routes may not be registered yet. */
export const withoutToken = (path: string) =>
  path.replace(/(\/(?:login-token|reset-password|invite|register))\/.*/, '$1')

export const pageURL = (path: string) => `${location.protocol}//${location.hostname}${withoutToken(path)}`

export const trackEvent = (category: string, action: string, label?: unknown) => {
  window._paq?.push(['trackEvent', category, action, label])
  window.ga?.('send', 'event', category, action, label)
}

export const trackPageView = (path: string) => {
  window._paq?.push(['setCustomUrl', pageURL(path)], ['trackPageView'])
  window.ga?.('send', 'pageview', withoutToken(path))
}

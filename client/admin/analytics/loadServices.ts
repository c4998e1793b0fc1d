/*
 * Puts the scripts of Piwik, Google Analytics and the tag manager into the page and gives each a
 * global queue to find when it runs. What is queued comes from the settings as they are at that
 * moment. While the address holds a token, a shortened one is queued ahead of the first page view,
 * because commands are carried out in order.
 */
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { phoneShell } from '../../platform/host'
import { addressHoldsToken, google, pageURL, piwik, usesGoogle, usesPiwik } from './report'

const googleLibrary = 'https://www.google-analytics.com/analytics.js'

/**
 * Needs a script element to be in the document already, and goes in ahead of the first one.
 */
const insertScript = (src: string, defer = false) =>
  document.querySelector('script')!.before(Object.assign(document.createElement('script'), { src, async: true, defer }))

/**
 * The `try` covers more than broken JSON: a value that is no list fails at `map` and gives no
 * trackers either. An entry with the address `/b/` and the site 2 becomes `['addTracker',
 * '/b/js/', 2]`.
 */
const additionalTrackers = () => {
  const text = settings.get('PiwikAdditionalTrackers')?.trim()
  try {
    const trackers: { trackerURL: string; siteId: unknown }[] = text ? JSON.parse(text) : []
    return trackers.map(({ trackerURL, siteId }) => ['addTracker', `${trackerURL}js/`, siteId])
  } catch (error) {
    console.log(`Error while parsing JSON value of "piwikAdditionalTracker": ${error}`)
    return []
  }
}

const loadPiwik = () => {
  const { hostname } = location
  const userId = accounts.userId()
  const domains = settings.get('PiwikAnalytics_domains')
  const address = `${settings.get('PiwikAnalytics_url')}js/`
  // A queue that is already there is kept with its commands, while an element that has taken the
  // name is replaced.
  const queue = piwik() ?? []
  window._paq = queue
  if (userId) queue.push(['setUserId', userId])
  if (addressHoldsToken()) queue.push(['setCustomUrl', pageURL(location.pathname)])
  queue.push(['trackPageView'])
  // In the phone app a file's address holds the login.
  if (!phoneShell) queue.push(['enableLinkTracking'])
  if (settings.get('PiwikAnalytics_prependDomain')) queue.push(['setDocumentTitle', `${hostname}/${document.title}`])
  // Drops the first part of the host name, so `chat.a.example` gives `*.a.example`.
  if (settings.get('PiwikAnalytics_cookieDomain'))
    queue.push(['setCookieDomain', `*.${hostname.split('.').slice(1).join('.')}`])
  if (domains) {
    const lines = domains.split('\n').filter((line) => line.trim())
    queue.push(['setDomains', lines.map((line) => `*.${line.trim()}`)])
  }
  queue.push(...additionalTrackers())
  queue.push(['setTrackerUrl', address], ['setSiteId', Number.parseInt(settings.get('PiwikAnalytics_siteId')!, 10)])
  insertScript(address, true)
}

const loadGoogle = () => {
  const q: unknown[] = []
  window.GoogleAnalyticsObject = 'ga'
  // Until the library runs, this function only collects each command as an array in `q`.
  window.ga = google() ?? Object.assign((...command: unknown[]) => void q.push(command), { q })
  window.ga.l = Date.now()
  // The script cannot run before this function returns, so the commands below are still queued in
  // time.
  insertScript(googleLibrary)
  window.ga('create', settings.get('GoogleAnalytics_ID'), 'auto')
  if (addressHoldsToken()) window.ga('set', 'location', pageURL(location.pathname))
  window.ga('send', 'pageview')
}

/**
 * The caller must have waited for an id that is not blank, since it is trimmed here without a
 * check.
 */
export const loadTagManager = () => {
  // A message's row may be the global of this name.
  if (!Array.isArray(window.dataLayer)) window.dataLayer = []
  window.dataLayer.push({ 'gtm.start': Date.now(), event: 'gtm.js' })
  const id = encodeURIComponent(settings.get('GoogleTagManager_id')!.trim())
  insertScript(`https://www.googletagmanager.com/gtm.js?id=${id}`)
}

export const loadServices = () => {
  if (usesPiwik()) loadPiwik()
  if (usesGoogle()) loadGoogle()
}

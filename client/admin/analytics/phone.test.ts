/*
 * Checks that link tracking is left out of Piwik's queue when the app runs in the phone shell.
 * `loadServices` is called directly, without the waiting that normally precedes it.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { loadServices } from './loadServices'

// Hoisted above the imports, so that the shell is there before the imported modules are evaluated.
vi.hoisted(() => {
  window.parlonetShell = { server: 'https://x.example/' }
})

test('in the phone app the analytics hear of no links, whose addresses hold the login', () => {
  setSettings({ PiwikAnalytics_enabled: true, PiwikAnalytics_url: '/nowhere/', PiwikAnalytics_siteId: '1' })
  loadServices()
  const commands = (window._paq as unknown[][]).map(([name]) => name)
  expect(commands).toContain('trackPageView')
  expect(commands).not.toContain('enableLinkTracking')
})

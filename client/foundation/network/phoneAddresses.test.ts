/*
 * Checks that addresses in the phone app carry the server's prefix once, and the login only below
 * the server's folder.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { getURL } from './addresses'

// Must run before the imports: `addresses.ts` computes `rootPath` while it loads.
vi.hoisted(() => {
  window.parlonetShell = { server: 'https://x.example/chat/' }
})

test.each(['https://x.example', 'https://x.example/chat/', ''])(
  'in the phone app an address has the prefix of the server, once (%s)',
  (Site_Url) => {
    setSettings({ Site_Url })
    expect(getURL('/avatar/ann')).toBe('https://x.example/chat/avatar/ann?pn_uid=null&pn_token=null')
  },
)

// "/../other" resolves to a path outside "/chat/", so `withLogin` adds nothing.
test.each([
  ['/redirect?to=a#', 'https://x.example/chat/redirect?to=a&pn_uid=null&pn_token=null#'],
  [String.raw`\other.example/a`, 'https://x.example/chat//other.example/a?pn_uid=null&pn_token=null'],
  ['/../other', 'https://x.example/other'],
])('the login goes to the server alone (%s)', (path, address) => {
  for (const Site_Url of ['https://x.example/chat', '']) {
    setSettings({ Site_Url })
    expect(getURL(path)).toBe(address)
  }
})

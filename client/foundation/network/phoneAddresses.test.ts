import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { getURL } from './addresses'

vi.hoisted(() => {
  window.parlonetShell = { server: 'https://x.example/chat/' }
})

test.each(['https://x.example', 'https://x.example/chat/'])(
  'in the phone app an address has the prefix of the server, once (%s)',
  (Site_Url) => {
    setSettings({ Site_Url })
    expect(getURL('/avatar/ann')).toBe('https://x.example/chat/avatar/ann?pn_uid=null&pn_token=null')
  },
)

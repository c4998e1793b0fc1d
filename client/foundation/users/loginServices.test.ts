/*
 * Compares a login URL before and after the proxy is switched on for its service.
 */
import { afterEach, expect, test } from 'vitest'
import { setSettings } from '../../../testing/given'
import { throughProxy } from './loginServices'

const loginUrl =
  'https://id.example/auth?client_id=1&redirect_uri=https%3A%2F%2Fchat.example%2F_oauth&state=a$&b&scope=me'

afterEach(() => setSettings({ Accounts_OAuth_Proxy_services: undefined }))

test('services that need it log in through the proxy, which gets the return URL', () => {
  setSettings({ Accounts_OAuth_Proxy_host: 'https://proxy.example' })
  // No service is listed yet, so the launch comes back unchanged although a host is set.
  expect(throughProxy({ loginService: 'gitlab', loginUrl })).toEqual({ loginService: 'gitlab', loginUrl })
  setSettings({ Accounts_OAuth_Proxy_services: 'github, gitlab ' })
  const launch = throughProxy({ loginService: 'gitlab', loginUrl, popup: true })
  // The target is encoded as a whole, so its own slashes can't add a piece to the split.
  const [place, address] = launch.loginUrl.split('/redirect/')
  expect([place, launch.popup]).toEqual(['https://proxy.example', true])
  // One decoding leaves the inner encoding of `redirect_uri` in place. The site's own return URL
  // now stands at the front of `state`, before the '!'.
  expect(decodeURIComponent(address)).toBe(
    'https://id.example/auth?client_id=1&redirect_uri=https%3A%2F%2Fproxy.example/oauth_redirect' +
      '&state=https%3A%2F%2Fchat.example%2F_oauth!a$&b&scope=me',
  )
})

/*
 * Checks the addresses that the OAuth presets build from the settings, and what becomes of an
 * answer that arrives late. No provider is contacted: `window.open` is mocked, and its last call
 * reveals the address and the `state` of an attempt.
 */
import { expect, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { capitalised } from '../../platform/capitalised'
import { flush } from '../../platform/reactivity'
import { registerOAuthServices } from './oauthServices'

const offer = (service: string) => {
  LoginServices.upsert(service, { _id: service, service, clientId: 'c' })
  flush()
}

/**
 * Lets the popup be blocked, so the attempt ends at once. The client id, redirect address and
 * state are cut out, which leaves the path and the scope to compare.
 */
const addressOf = async (service: string) => {
  offer(service)
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await expect(accounts.loginFunctions[`loginWith${capitalised(service)}`]()).rejects.toThrow('blocked')
  return String(open.mock.lastCall![0]).replace(/client_id.*&scope/, 'scope')
}

test('presets take their addresses from the settings, some of them only once', async () => {
  setSettings({
    API_Gitlab_URL: ' https://git.example// ',
    Accounts_OAuth_Nextcloud_URL: 'https://cloud.example/',
    API_Wordpress_URL: 'https://blog.example',
    Accounts_OAuth_Wordpress_server_type: 'custom',
    Accounts_OAuth_Wordpress_authorize_path: '',
    Accounts_OAuth_Wordpress_scope: 'me',
  })
  registerOAuthServices()
  // The settings already name a server, but no login service record has been offered yet.
  await expect(accounts.loginFunctions.loginWithGitlab()).rejects.toThrow('not set up')
  expect(await addressOf('gitlab')).toBe('https://git.example/oauth/authorize?scope=read_user')
  expect(await addressOf('wordpress')).toBe('https://blog.example/oauth/authorize?scope=me')

  setSettings({
    API_Gitlab_URL: '',
    API_GitHub_Enterprise_URL: 'https://hub.example',
    Accounts_OAuth_Nextcloud_URL: 'https://other.example',
  })
  // An emptied setting does not configure the provider again, so the former server stays.
  expect(await addressOf('gitlab')).toContain('git.example')
  expect(await addressOf('github_enterprise')).toBe('https://hub.example/login/oauth/authorize?scope=openid')
  // This preset stopped following its setting after the first value.
  expect(await addressOf('nextcloud')).toBe('https://cloud.example/index.php/apps/oauth2/authorize?scope=openid')
})

test('a provider whose address is a script is not opened', async () => {
  // The path is appended behind the two slashes, so the whole would still be a valid script.
  setSettings({ API_Drupal_URL: 'javascript:alert(1)//' })
  registerOAuthServices()
  offer('drupal')
  const open = vi.spyOn(window, 'open').mockReset()
  await expect(accounts.loginFunctions.loginWithDrupal()).rejects.toThrow()
  expect(open).not.toHaveBeenCalled()
})

test.each([
  ['logs in the visitor who has waited for it', null, 1],
  ['never replaces the login of somebody else', 'ann', 0],
])('an answer that comes after the popup seemed to be closed %s', async (_, userId, logins) => {
  // Only the intervals are faked. Promises, the broadcast channel and `setTimeout` must go on
  // working.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  signInAs(null)
  registerOAuthServices()
  offer('github')
  const login = vi.spyOn(accounts, 'login').mockReset().mockResolvedValue()
  const popup = { closed: true, focus() {} } as Window
  const open = vi.spyOn(window, 'open').mockReturnValue(popup)
  const attempt = expect(accounts.loginFunctions.loginWithGithub()).rejects.toThrow('not completed')
  vi.advanceTimersByTime(100)
  vi.useRealTimers()
  await attempt

  signInAs(userId)
  const { credentialToken } = JSON.parse(atob(new URL(String(open.mock.lastCall![0])).searchParams.get('state')!))
  // A channel does not hear its own messages, so a second one tells when the answer has been
  // delivered. It was created after the page's channel and therefore hears the message later.
  const [provider, other] = ['', ''].map(() => new BroadcastChannel('pn-oauth-answer'))
  const received = new Promise((resolve) => other.addEventListener('message', resolve))
  provider.postMessage({ credentialToken, credentialSecret: 's' })
  await received
  // Gives the promises behind the late answer time to reach `accounts.login`.
  await new Promise((resolve) => setTimeout(resolve))
  expect(login).toHaveBeenCalledTimes(logins)
})

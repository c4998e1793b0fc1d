import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSettings, setSettings, signInAs } from '../../testing/given'
import { CachedChatSubscription, Roles, Users } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { isSyncReady } from '../foundation/users/ownUser'
import { session } from '../platform/reactivity'
import { template } from '../platform/templates'
import { gate } from './gate'
import { isLanguageReady } from './page/language'

const everything = [isLanguageReady, settings.cachedCollection.ready, isSyncReady, CachedChatSubscription.ready]
const mandatory = [{ _id: 'user', name: 'user', scope: 'Users' as const, mandatory2fa: true }]

beforeEach(() => {
  for (const part of everything) part.set(true)
  setSettings({ Accounts_TwoFactorAuthentication_Enabled: true })
  Roles.replaceAll(mandatory)
})

afterEach(() => {
  vi.restoreAllMocks()
  clearSettings()
  session.delete('forceLogin')
})

const logIn = (record: object = {}) => {
  Users.replaceAll([{ _id: 'ann', username: 'ann', roles: ['user'], ...record }])
  signInAs('ann')
}

test('a person passes one screen after the other', () => {
  const secured = { services: { totp: { enabled: true } } }
  const screens = [{ username: undefined, requirePasswordChange: true }, { requirePasswordChange: true }, {}, secured]
  expect(
    screens.map((record) => {
      logIn(record)
      return gate()
    }),
  ).toEqual(['username', 'password', 'twoFactor', 'open'])
})

test('nobody slips in before the roles tell who needs a second factor', () => {
  logIn()
  Roles.replaceAll([])
  expect(gate()).toBe('loading')
  Roles.replaceAll([{ ...mandatory[0], mandatory2fa: false }])
  expect(gate()).toBe('open')
})

test('where second factors are switched off, nobody is asked for one', () => {
  logIn()
  setSettings({ Accounts_TwoFactorAuthentication_Enabled: false })
  expect(gate()).toBe('open')
})

test('the client waits until everything about the person is here', () => {
  logIn({ services: { totp: { enabled: true } } })
  for (const part of everything) {
    part.set(false)
    expect(gate()).toBe('loading')
    part.set(true)
  }
  expect(gate()).toBe('open')
})

test('the set-up is due to whoever may do it, as soon as there is a wizard for it', () => {
  setSettings({ Show_Setup_Wizard: 'pending' })
  expect(gate()).toBe('login')
  template('SetupWizardRoute', { view: () => null })
  expect(gate()).toBe('setup')
  setSettings({ Show_Setup_Wizard: 'in_progress' })
  expect(gate()).toBe('login')
  logIn({ roles: ['admin'] })
  expect(gate()).toBe('setup')
})

test('without a login one may read where the server allows it, until one wants to log in', () => {
  expect(gate()).toBe('login')
  setSettings({ Accounts_AllowAnonymousRead: true })
  expect(gate()).toBe('open')
  session.set('forceLogin', true)
  expect(gate()).toBe('login')
})

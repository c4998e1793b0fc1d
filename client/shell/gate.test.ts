/*
 * Checks which screen `gate` names as settings, roles and the user's record vary. Before each test
 * the loading flags are set and the role "user" demands a second factor, so a test starts from a
 * loaded client and changes what it is about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSettings, setSettings, signInAs } from '../../testing/given'
import { CachedChatSubscription, Roles, Users } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { isSyncReady } from '../foundation/users/ownUser'
import { session } from '../platform/reactivity'
import { template } from '../platform/templates'
import { isLanguageReady } from './document/language'
import { gate } from './gate'

/**
 * The flags that `gate` reads before it lets a logged-in user through. One that is false is enough
 * for "loading".
 */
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

test('a user passes one screen after the other', () => {
  const secured = { services: { totp: { enabled: true } } }
  // Each record lacks one obstacle of the one before it. The explicit `undefined` matters: spread
  // last in `logIn`, it overwrites the default username.
  const screens = [{ username: undefined, requirePasswordChange: true }, { requirePasswordChange: true }, {}, secured]
  expect(
    screens.map((record) => {
      logIn(record)
      return gate()
    }),
  ).toEqual(['username', 'password', 'twoFactor', 'open'])
})

test('the client stays closed until the roles show whether a second factor is needed', () => {
  logIn()
  // No roles at all means that they haven't loaded, not that none is mandatory.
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

test('the client waits until all of the user’s data has loaded', () => {
  logIn({ services: { totp: { enabled: true } } })
  for (const part of everything) {
    part.set(false)
    expect(gate()).toBe('loading')
    part.set(true)
  }
  expect(gate()).toBe('open')
})

// The first "login" holds only while no template is registered. A visitor gets the wizard when it
// is "pending"; once "in_progress", it takes a logged-in admin.
test('the set-up wizard is shown to users who may run it, once it is registered and known to be due', () => {
  setSettings({ Show_Setup_Wizard: 'pending' })
  expect(gate()).toBe('login')
  template('SetupWizardRoute', { view: () => null })
  expect(gate()).toBe('loading')
  settings.cachedCollection.synced.set(true)
  expect(gate()).toBe('setup')
  setSettings({ Show_Setup_Wizard: 'in_progress' })
  expect(gate()).toBe('login')
  logIn({ roles: ['admin'] })
  expect(gate()).toBe('setup')
})

test('a visitor may read where the server allows it, until they ask to log in', () => {
  expect(gate()).toBe('login')
  setSettings({ Accounts_AllowAnonymousRead: true })
  expect(gate()).toBe('open')
  session.set('forceLogin', true)
  expect(gate()).toBe('login')
})

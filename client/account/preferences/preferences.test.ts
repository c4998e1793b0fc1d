/*
 * Checks how stored preferences become form values and how those become the record that is sent,
 * and then how the state of a data download is put into words. Each case on preferences starts
 * from a signed-in user with given preferences on top of the server's defaults.
 */
import { afterEach, expect, test } from 'vitest'
import { clearSettings, setSettings, signInAs } from '../../../testing/given'
import { Users } from '../../foundation/data/collections'
import type { DataDownload } from '../names'
import { describeDownload } from './DataSection'
import { loadValues, recordOf, type Values } from './values'

// Settings are shared between tests, so they are emptied after each one.
afterEach(clearSettings)

/**
 * The idle time and the email mode get server defaults, and turning off UI_DisplayRoles keeps
 * hideRoles out of the record.
 */
const givenUser = (preferences: object, language?: string) => {
  signInAs('ann')
  Users.upsert('ann', { $set: { language, settings: { preferences } } })
  setSettings({
    Accounts_Default_User_Preferences_idleTimeLimit: 300,
    Accounts_Default_User_Preferences_emailNotificationMode: 'mentions',
    UI_DisplayRoles: false,
  })
}

test('what the form cannot show is left out of a save while it is untouched', () => {
  givenUser({ idleTimeLimit: 0, desktopNotificationDuration: 0, hideRoles: true }, 'tlh')
  // The strict comparison also fails on keys that are present but undefined, so it proves that
  // they were removed. The email mode is 'mentions' although the user stored none, because the
  // form shows the server's default and sends what it shows.
  expect(recordOf(loadValues(), {})).toStrictEqual({
    desktopNotifications: 'default',
    mobileNotifications: 'default',
    emailNotificationMode: 'mentions',
    dontAskAgainList: [],
    highlights: [],
  })
})

// An emptied field sends the default of 300, while a typed 0 stays 0. A fraction such as 7.9 is
// cut to 7, and an empty language is still sent, since it is a change.
test.each<[Partial<Values>, object]>([
  [{ idleTimeLimit: undefined }, { idleTimeLimit: 300 }],
  [{ idleTimeLimit: 0 }, { idleTimeLimit: 0 }],
  [{ desktopNotificationDuration: 7.9 }, { desktopNotificationDuration: 7 }],
  [{ language: '' }, { language: '' }],
])('the change %j is sent as %j', (changes, sent) => {
  givenUser({ idleTimeLimit: 60 }, 'pt-BR')
  // The stored code is lowered to match the values of the language list.
  expect(loadValues().language).toBe('pt-br')
  expect(recordOf({ ...loadValues(), ...changes }, changes)).toMatchObject(sent)
})

// The last case has a quotation mark in the address, which must be escaped to stay inside the
// attribute.
test.each<[Partial<DataDownload>, RegExp]>([
  [{ requested: true, pendingOperationsBeforeMyRequest: 2 }, /will be made.*<strong>2</],
  [{ exportOperation: { status: 'pending' }, pendingOperationsBeforeMyRequest: 1 }, /is being made.*<strong>1</],
  [{ exportOperation: { status: 'completed' } }, /in your email/],
  [{ exportOperation: { status: 'completed' }, url: '/a"b' }, /href="\/a&quot;b"/],
])('the answer %j to a request for data is explained', (answer, text) => {
  expect(describeDownload({ requested: false, ...answer })).toMatch(text)
})

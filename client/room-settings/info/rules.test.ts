/*
 * Checks rules on which the room panels rely: when a pruning warning appears and how it is worded,
 * which names are valid, and which options are offered in which order. The tests put server
 * settings in place first and then call the functions directly, without rendering.
 */
import { afterEach, expect, test } from 'vitest'
import { clearSettings, setSettings } from '../../../testing/given'
import { isValidName, toName } from '../../foundation/chat/namePattern'
import { ChannelSettings } from '../../rooms/ChannelSettings'
import { retentionWarning } from '../../rooms/retention'

// Settings are shared between tests, so what one has set must not reach the next.
afterEach(clearSettings)

// An age without overrideGlobal is ignored, so 1 still reads as 30 days. With it, 31 counts
// although the global age is 30, and 31 / 365.25 * 12 is about 1.02, hence 1 month.
test.each([
  ['c', undefined, /^Messages older than 30 days/],
  ['c', { enabled: false }, /^none/],
  ['c', { maxAge: 1, filesOnly: true }, /^Messages older than 30 days/],
  [
    'c',
    { overrideGlobal: true, maxAge: 31, filesOnly: true, excludePinned: true },
    /^Unpinned files older than 1 month /,
  ],
  ['p', undefined, /^none/],
  ['p', { enabled: true, overrideGlobal: true }, /^Messages older than 1 day /],
  ['l', { enabled: true }, /^Messages older than 30 days/],
])('the warning in a room of type %s with the policy %j', (t, retention, warning) => {
  setSettings({
    RetentionPolicy_Enabled: true,
    RetentionPolicy_AppliesToChannels: true,
    RetentionPolicy_MaxAge_Channels: 30,
    RetentionPolicy_MaxAge_Groups: 1,
  })
  expect(retentionWarning({ t, retention }) ?? 'none').toMatch(warning)
})

test('names follow the pattern of the server, or the usual one if that is broken', () => {
  setSettings({ UTF8_Names_Validation: '[a-z ]+' })
  expect(toName('One Two 3 Four')).toBe('onetwo  four')
  // The alternatives have to be anchored as a whole. With anchors at the outer ends alone, 'ab!'
  // would pass by the first alternative and '!12' by the second.
  setSettings({ UTF8_Names_Validation: '[a-z]+|[0-9]+' })
  expect(['ab', '12', 'ab!', '!12'].map(isValidName)).toEqual([true, true, false, false])
  // A lone bracket is no valid regular expression, so the usual pattern takes over.
  setSettings({ UTF8_Names_Validation: '[' })
  expect(['a-1.b', 'a b', ''].map(isValidName)).toEqual([true, false, false])
})

test('options are offered by place, validation and order, with the data of the place on top', () => {
  const template = 'loading'
  ChannelSettings.addOption({ id: 'anywhere', template, data: () => ({ rid: 'own', more: 1 }) })
  ChannelSettings.addOption({ id: 'admin', template, group: ['admin-room'] })
  // Its order of 1 puts it before 'anywhere', which was added earlier without an order.
  ChannelSettings.addOption({ id: 'gated', template, order: 1, validation: ({ rid }) => rid === 'a' })
  expect(ChannelSettings.getOptions({ rid: 'a' }, 'room')).toMatchObject([
    { id: 'gated' },
    { id: 'anywhere', data: { rid: 'a', more: 1 } },
  ])
  // Without a place the group no longer excludes 'admin', while 'gated' drops out because there is
  // no rid to match.
  expect(ChannelSettings.getOptions().map(({ id }) => id)).toEqual(['anywhere', 'admin'])
})

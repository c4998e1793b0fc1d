/*
 * Checks how form values become what the server is sent, and which single error holds back a save.
 * The outgoing cases start from one valid webhook and change only what they are about.
 */
import { expect, test } from 'vitest'
import {
  incomingFields,
  incomingValues,
  type OutgoingValues,
  outgoingErrors,
  outgoingFields,
  outgoingValues,
} from './values'

/**
 * Valid as it stands, so an error in a case comes from its own changes.
 */
const typed = (changes: Partial<OutgoingValues>) => ({
  ...outgoingValues(),
  event: 'sendMessage',
  channel: '#general',
  urls: 'http://a',
  ...changes,
})

// Comparing the JSON text also proves that the blank alias and the token leave no key behind.
test('an incoming webhook is sent trimmed, without its token and its blank texts', () => {
  const values = { ...incomingValues(), channel: ' #general ', alias: ' ', token: 'secret' }
  expect(JSON.stringify(incomingFields(values))).toBe(
    '{"enabled":false,"channel":"#general","username":"vylo.bot","scriptEnabled":false}',
  )
})

// The first case breaks two rules and expects one error, which fixes their order.
test.each<[Partial<OutgoingValues>, object]>([
  [{ username: ' ', urls: '' }, { username: 'The username is required' }],
  [{ username: '', impersonateUser: true }, {}],
  [{ urls: ' \n\n' }, { urls: 'You should define at least one URL.' }],
  [{ channel: ' ' }, { channel: 'The field Channel is required.' }],
  [{ event: 'roomCreated', channel: '' }, {}],
  [{ event: 'userCreated' }, { targetRoom: 'The field Target Room is required.' }],
])('%j is refused with %j', (changes, errors) => {
  expect(outgoingErrors(typed(changes))).toEqual(errors)
})

// Only the outer ends of a list are trimmed, so " b" keeps its space. A count of 2.9 is cut to 2,
// and 0 or none becomes 6, while -1 stays.
test.each<[Partial<OutgoingValues>, object]>([
  [{ urls: ' http://a\n\n http://b\n' }, { urls: ['http://a', ' http://b'] }],
  [{ triggerWords: ' a, ,, b' }, { triggerWords: ['a', ' b'], runOnEdits: true }],
  [{ triggerWords: '' }, { triggerWords: [] }],
  [
    { retryCount: 2.9, retryDelay: 'powers-of-two' },
    { retryCount: 2, retryDelay: 'powers-of-two' },
  ],
  [{ retryCount: -1 }, { retryCount: -1 }],
  [{ retryCount: 0 }, { retryCount: 6 }],
  [{ retryCount: undefined }, { retryCount: 6 }],
  [
    { retryFailedCalls: false, retryCount: 2, retryDelay: 'powers-of-two' },
    { retryCount: 6, retryDelay: 'powers-of-ten' },
  ],
])('%j is sent as %j', (changes, sent) => {
  // Only the named fields are compared.
  expect(outgoingFields(typed(changes))).toMatchObject(sent)
})

test.each([
  ['sendMessage', ['channel', 'triggerWords'], true],
  ['fileUploaded', ['channel'], false],
  ['roomArchived', [], false],
  ['userCreated', ['targetRoom'], false],
])('%s sends only the fields that it uses', (event, used, wordOptions) => {
  // All three texts are filled in, so a missing one was dropped because of the event.
  const sent = outgoingFields(typed({ event, targetRoom: '#help', triggerWords: 'a', triggerWordAnywhere: true }))
  // Looks for the key, since a blank value would still count as sent.
  expect(['channel', 'triggerWords', 'targetRoom'].filter((name) => name in sent)).toEqual(used)
  expect([sent.triggerWordAnywhere, sent.runOnEdits]).toEqual([wordOptions, wordOptions])
})

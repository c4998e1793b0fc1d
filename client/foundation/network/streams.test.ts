/*
 * Runs the streams against a fake `realtime.subscribe` that only records each subscription in
 * `open`, under the names of its stream and event. `say` plays the server by handing a message
 * straight to the dispatcher, so that what listeners heard and what is still open can be compared
 * after each step. The map outlives a single test, so one that needs it empty has to clear it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { RealtimeError, realtime } from '../../platform/realtime'
import { Notifications, Streamer, StreamerCentral } from './streams'

/** The open subscriptions and their callbacks. */
const open = new Map<string, NonNullable<Parameters<typeof realtime.subscribe>[2]>>()

beforeEach(() => {
  vi.spyOn(realtime, 'subscribe').mockImplementation((name, [event], events = {}) => {
    const key = `${name} ${event}`
    // A second subscription to an event that is still open fails here, which is how sharing is
    // checked.
    expect(open.has(key)).toBe(false)
    open.set(key, events)
    return { ready: () => true, stop: () => void open.delete(key) }
  })
})

const say = (stream: string, eventName: string, ...args: unknown[]) =>
  StreamerCentral.dispatch({ msg: 'changed', collection: `stream-${stream}`, fields: { eventName, args } })

test('the listeners of an event share a subscription, which ends with the last of them', () => {
  const [first, second] = [vi.fn(), vi.fn()]
  for (const listener of [first, second]) Notifications.onRoom('general', 'typing', listener)
  Notifications.unRoom('general', 'typing', first)
  say('notify-room', 'general/typing', 'Ben', true)
  expect([first.mock.calls, second.mock.calls]).toEqual([[], [['Ben', true]]])
  Notifications.unRoom('general', 'typing', second)
  expect([...open.keys()]).toEqual([])
})

test('a refused subscription is reported to the caller, who may subscribe again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const stream = new Streamer('roles')
  const refused = expect(stream.on('roles', () => {})).rejects.toMatchObject({ reason: 'Not for you' })
  // The refusal rejects the promise and drops the event's listener, but doesn't call `stop`, so
  // the entry stays in the fake until it is cleared.
  open.get('stream-roles roles')!.stopped!(new RealtimeError(403, 'Not for you'))
  open.clear()
  await refused
  const heard = vi.fn()
  stream.on('roles', heard)
  say('roles', 'roles', 1)
  expect(heard).toHaveBeenCalledExactlyOnceWith(1)
})

test('events for a user end with the login, and come once after each new one', () => {
  // The roles test ends with its subscription open, which would show up in the keys compared
  // below.
  open.clear()
  const heard = vi.fn()
  Notifications.onAll('public-settings-changed', () => {})
  Notifications.onLogged('user-status', heard)
  for (const userId of ['ann', 'ben']) {
    localStorage.setItem('pn-login', JSON.stringify({ userId, token: userId }))
    accounts.start()
    say('notify-logged', 'user-status', userId)
    // Logout stops the streams other than `notify-all`, and the next login subscribes anew, so
    // 'nobody' goes unheard.
    accounts.logout()
    say('notify-logged', 'user-status', 'nobody')
    expect([...open.keys()]).toEqual(['stream-notify-all public-settings-changed'])
  }
  expect(heard.mock.calls).toEqual([['ann'], ['ben']])
})

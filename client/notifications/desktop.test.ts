/*
 * Runs the real notification code against a fake `Notification` class and looks at what it was
 * given. Each test sends an event through `notify` or `showDesktop` and then acts on the latest
 * instance, `shown`, by dispatching the events that a browser would. Hooks, session keys and the
 * socket's `apply` stand for encryption and the server. Hooks are registered under the name
 * 'test', by which the cleanup finds them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { promises } from '../foundation/hooks'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { RealtimeError, realtime } from '../platform/realtime'
import { composerFor } from '../rooms/composer/composers'
import { toast } from '../shell/overlays/toasts'
import { notify, showDesktop } from './desktop'

let shown: FakeNotification

/**
 * A real `EventTarget`, so listeners added by the code under test do run. The constructor
 * publishes the instance, because `notify` doesn't return it.
 */
class FakeNotification extends EventTarget {
  readonly body?: string
  readonly close = vi.fn()
  constructor(_title: string, { body }: NotificationOptions) {
    super()
    this.body = body
    shown = this
  }
}

beforeEach(() => void vi.stubGlobal('Notification', FakeNotification))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
  promises.remove('onClientBeforeSendMessage', 'test')
  promises.remove('onClientMessageReceived', 'test')
})

const event = { title: 'ben', text: 'cipher', payload: { rid: 'room', message: { t: 'e2e', msg: 'cipher' } } }

test('an encrypted text is shown decrypted, or not at all', async () => {
  await showDesktop(event)
  // No hook has decrypted the message yet, so the fallback text appears in place of 'cipher'.
  expect(shown.body).toBe('Encrypted message')
  promises.add(
    'onClientMessageReceived',
    (one) => (one.t === 'e2e' ? { ...one, msg: 'plain', e2e: 'done' as const } : one),
    0,
    'test',
  )
  // The text passes the hook twice: first as the encrypted message, then as plain notification
  // text without `t`, which the hook leaves alone.
  await showDesktop(event)
  expect(shown.body).toBe('plain')
})

test('the link to a quoted message is left out', async () => {
  await notify({ ...event, text: 'ben: [ ](https://chat.example/group/vault?msg=a1) Agreed' })
  expect(shown.body).toBe('ben: Agreed')
})

test('a reply passes the hooks that encrypt it, and off the record it is never stored', async () => {
  const sent = vi.spyOn(realtime, 'apply').mockResolvedValue(undefined)
  const store = vi.spyOn(Storage.prototype, 'setItem')
  // Must be set before `notify`, which notes whether the room is confidential when the
  // notification appears.
  session.set('offTheRecord_room', 'established')
  promises.add('onClientBeforeSendMessage', (one) => ({ ...one, msg: btoa(one.msg) }), 0, 'test')
  await notify(event)
  // The reply's text is attached by hand, as a plain `Event` has no `response`.
  shown.dispatchEvent(Object.assign(new Event('reply'), { response: 'whisper' }))
  await expect.poll(() => sent.mock.calls[0]?.[1]).toMatchObject([{ rid: 'room', msg: btoa('whisper') }])
  // The spy sits on the prototype, so it covers both local and session storage.
  expect(JSON.stringify(store.mock.calls)).not.toContain('whisper')
})

test('a reply is not sent in clear once the conversation is no longer encrypted', async () => {
  const sent = vi.spyOn(realtime, 'apply').mockResolvedValue(undefined)
  const refuse = vi.spyOn(toast, 'error').mockReturnValue(undefined)
  session.set('offTheRecord_room', 'established')
  await notify(event)
  // The state changes between showing and replying. The reply was typed for an encrypted
  // conversation, so it must be refused.
  session.delete('offTheRecord_room')
  shown.dispatchEvent(Object.assign(new Event('reply'), { response: 'secret' }))
  await expect.poll(() => refuse.mock.calls.length).toBe(1)
  expect(sent).not.toHaveBeenCalled()
})

test('a refused reply is in the room’s box, before its draft', async () => {
  vi.spyOn(realtime, 'apply').mockRejectedValue(new RealtimeError('error-not-allowed'))
  const composer = composerFor('draft')
  composer.set('half a thought')
  await notify({ ...event, payload: { ...event.payload, rid: 'draft' } })
  shown.dispatchEvent(Object.assign(new Event('reply'), { response: 'on my way' }))
  // The returned reply goes on a line of its own above what was already typed.
  await expect.poll(() => composer.text.get()).toBe('on my way\nhalf a thought')
})

test('what a user was sent leaves the screen with the login, and none of it comes later', async () => {
  const login = new AbortController()
  // Hands the work a signal that the test controls, in place of that of a real login.
  vi.spyOn(accounts, 'duringLogin').mockImplementation((work) => work(login.signal))
  await notify(event)
  const last = shown
  login.abort()
  expect(last.close).toHaveBeenCalledOnce()
  await notify(event)
  // The signal is already aborted here, so no second instance may be constructed.
  expect(shown).toBe(last)
})

test.each([
  [5, 1],
  [0, 0],
])('with a duration of %i seconds it is closed %i times', async (duration, times) => {
  vi.useFakeTimers()
  await notify({ ...event, duration })
  // One millisecond short of the 5 seconds. With 0 and no preference set, the notification stays
  // open even after another minute.
  vi.advanceTimersByTime(4999)
  expect(shown.close).not.toHaveBeenCalled()
  vi.advanceTimersByTime(60_000)
  expect(shown.close).toHaveBeenCalledTimes(times)
})

/*
 * Draws the buttons for an opened room and follows them through three states: no call, a call
 * heard from somebody else, and the user's own part in it. The engine's two entry methods are
 * spied on, so clicks only record the media they ask for.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { signInAs } from '../../../testing/given'
import { ChatSubscription } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { Notifications } from '../../foundation/network/streams'
import { flush, session } from '../../platform/reactivity'
import { VideoButtons } from './VideoButtons'
import { WebRTC } from './WebRTC'

test('the buttons start a call, join it once somebody is heard, and go when the user is in it', () => {
  vi.spyOn(Notifications, 'onRoom').mockResolvedValue()
  onTestFinished(WebRTC.dropAll)
  signInAs('ann')
  ChatSubscription.replaceAll([{ _id: 's', rid: 'room', t: 'c' } as SubscriptionRecord])
  session.set('openedRoom', 'room')
  const engine = WebRTC.getInstanceByRoomId('room')!
  const start = vi.spyOn(engine, 'startCall').mockResolvedValue()
  const join = vi.spyOn(engine, 'joinCall').mockResolvedValue()
  draw(() => <VideoButtons />)
  const buttons = () => {
    // Pending updates are drawn first, and the buttons are looked up anew because the set changes
    // between steps.
    flush()
    return document.querySelectorAll<HTMLElement>('.pn-button-group button')
  }

  buttons()[0].click()
  engine.transport.dispatch('status', { from: 'ben', media: {}, remoteConnections: [] })
  // The status has changed what is offered: this button joins, with sound only.
  buttons()[1].click()
  expect(start.mock.calls).toEqual([[{ audio: true, video: true }]])
  expect(join.mock.calls).toEqual([[{ media: { audio: true, video: false } }]])
  // The mocked methods never make the engine active, so the test does.
  engine.active.set(true)
  expect(buttons()).toHaveLength(0)
})

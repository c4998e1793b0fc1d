/*
 * Leads one engine through its life and asks at each stage whether the lookup still returns the
 * same object. The opened room is played by a `ReactiveVar`, and the room's stream is stubbed, so
 * only the watcher inside `WebRTC` is at work.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { ChatSubscription } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { Notifications } from '../../foundation/network/streams'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { type OpenedRoom, RoomManager } from '../../rooms/RoomManager'
import { WebRTC } from './WebRTC'

test('an engine waits for its room, and is dropped once the room is closed and the call over', () => {
  const opened = new ReactiveVar<OpenedRoom | undefined>(undefined)
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockImplementation(() => opened.get())
  vi.spyOn(Notifications, 'onRoom').mockResolvedValue()
  onTestFinished(WebRTC.dropAll)
  signInAs('ann')
  ChatSubscription.replaceAll([{ _id: 's', rid: 'room', t: 'c' } as SubscriptionRecord])
  const engine = WebRTC.getInstanceByRoomId('room')!
  // The flush lets that watcher run first. A dropped engine is replaced by the next lookup, so
  // only its identity tells that it was dropped.
  const isKept = () => {
    flush()
    return WebRTC.getInstanceByRoomId('room') === engine
  }

  expect(isKept()).toBe(true)
  opened.set({ rid: 'room' } as OpenedRoom)
  engine.active.set(true)
  expect(isKept()).toBe(true)
  opened.set(undefined)
  expect(isKept()).toBe(true)
  engine.active.set(false)
  expect(isKept()).toBe(false)
})

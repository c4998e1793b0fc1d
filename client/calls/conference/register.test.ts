/*
 * Tests that the conference button loses its mark through the passing of time alone, with no
 * change to the room's record.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { ChatRoom } from '../../foundation/data/collections'
import type { RoomRecord } from '../../foundation/data/records'
import { autorun, flush, session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { TabBar } from '../../shell/TabBar'
import { registerConference } from './register'

test('the button marks a conference until its time has passed on the server’s clock', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The server is an hour behind the browser. Measured by the browser's clock, the timeout would
  // have passed already and the first mark would be empty.
  vi.spyOn(realtime, 'serverTime').mockImplementation(() => Date.now() - 3_600_000)
  setSettings({ Jitsi_Enabled: true })
  ChatRoom.insert({ _id: 'r', t: 'p', jitsiTimeout: new Date(realtime.serverTime() + 20_000) } as RoomRecord)
  session.set('openedRoom', 'r')
  registerConference()

  const marks: unknown[] = []
  const mark = TabBar.getButton('video')!.class as () => string
  autorun(() => marks.push(mark()))
  // Exactly the time that was left: at 0 ms the conference no longer counts as running.
  vi.advanceTimersByTime(20_000)
  flush()
  expect(marks).toEqual(['attention', ''])
})

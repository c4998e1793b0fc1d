/*
 * Exercises `Mesh`, and the joining and stopping of its engine, with real peer connections but
 * without a server. `room` catches the signals sent to single users and queues them, so a test
 * decides when they arrive and can let them cross. Other tests use one engine and feed it signals
 * by hand through `hears`. Time limits are checked with a frozen clock, at the last millisecond
 * within the limit and the first one beyond it.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { Notifications } from '../../foundation/network/streams'
import { realtime } from '../../platform/realtime'
import { Mesh } from './Mesh'
import type { Description, Received, Status } from './signals'
import { WebRTCClass } from './WebRTCClass'

/** Engines whose signals to each other wait until they are delivered. */
const room = () => {
  const engines = new Map<string, WebRTCClass>()
  const sent: [to: string, type: string, signal: object][] = []
  vi.spyOn(Notifications, 'onRoom').mockResolvedValue()
  vi.spyOn(Notifications, 'notifyUser').mockImplementation((to, _, ...[type, signal]: unknown[]) => {
    sent.push([to, type as string, signal as object])
  })
  // Statuses are held back while the connection is away, so the default here is a connected one.
  vi.spyOn(realtime, 'status').mockReturnValue({ status: 'connected', connected: true, retryCount: 0 })
  const enter = (id: string) => {
    const engine = new WebRTCClass(id, 'room')
    // A canvas gives a real video track without a camera or a question to the user. It matches the
    // `video: true` that the mesh reports.
    engine.localUrl.set(document.createElement('canvas').captureStream())
    const mesh = new Mesh(engine, () => ({ video: true }))
    engines.set(id, engine)
    onTestFinished(() => {
      mesh.close()
      engine.close()
      vi.restoreAllMocks()
    })
    return { engine, mesh, hears: engine.transport.dispatch }
  }
  // Sees only what still waits in the queue, since `deliver` empties it.
  const descriptions = () =>
    sent.filter(([, type]) => type === 'description').map(([, , signal]) => signal as Description & { from: string })
  const deliver = () => {
    // `splice(0)` empties the queue first, so replies sent during the delivery wait for the next
    // one. Signals to an id that never entered are dropped.
    for (const [to, type, signal] of sent.splice(0)) engines.get(to)?.transport.dispatch(type, signal)
  }
  return { enter, descriptions, deliver }
}

/**
 * Freezes only `Date.now`. Timers and promises run on, so polling still works.
 */
const setClock = (now: number) => vi.spyOn(Date, 'now').mockReturnValue(now)

test('of two offers that cross, only the newer one is answered', async () => {
  const { enter, descriptions, deliver } = room()
  const [ann, ben] = [enter('ann'), enter('ben')]
  setClock(1000)
  ann.hears('join', { from: 'ben' })
  setClock(1001)
  ben.hears('join', { from: 'ann' })
  await expect.poll(() => descriptions().length).toBe(2)
  deliver()
  // Ben's own offer (1001) is newer than Ann's (1000), so he keeps it and ignores hers. Ann holds
  // the older one, replaces her peer and answers.
  await expect.poll(() => descriptions().map(({ from, type }) => [from, type])).toEqual([['ann', 'answer']])
  // The answer is still queued, so no track of Ann's has reached Ben.
  expect(ben.engine.remoteItems.get()).toEqual([])
  deliver()
  await expect.poll(() => ben.engine.remoteItems.get().map(({ id }) => id)).toEqual(['ann'])
})

test('a participant who sends nothing shows too, once connected', async () => {
  const { enter, deliver } = room()
  const [ann, ben] = [enter('ann'), enter('ben')]
  ben.engine.localUrl.set(undefined)
  ann.hears('join', { from: 'ben' })
  const shown = () => {
    // Candidates keep coming after the descriptions, so every poll has to deliver again.
    deliver()
    return ann.engine.remoteItems.get()
  }
  await expect.poll(shown).toMatchObject([{ id: 'ben', url: undefined, connected: true }])
})

test.each([
  [true, 'left', 3000],
  [false, 'cut', 30_000],
])('if the other has said goodbye: %s, the call counts as %s after %i ms', async (hasLeft, reason, patience) => {
  const { enter, deliver } = room()
  const [ann, ben] = [enter('ann'), enter('ben')]
  ann.hears('join', { from: 'ben' })
  const isConnected = () => {
    deliver()
    return ann.engine.remoteItems.get()[0]?.connected
  }
  await expect.poll(isConnected).toBe(true)
  // Both cases count from 100 000: a cut from the check below, which still finds Ben connected, a
  // goodbye from the moment it is heard.
  setClock(100_000)
  // Who hangs up may do so at once.
  if (!hasLeft) ann.mesh.checkPeerConnections()
  // He may still name somebody who has hung up just before him.
  ann.hears('status', { from: 'ben', media: {}, remoteConnections: [{ id: 'cy' }] })
  ben.mesh.close()
  if (hasLeft) ann.hears('status', { from: 'ben', media: {}, hasLeft })
  else ann.mesh.stopAllPeerConnections()
  // Exactly at the limit, 103 000 or 130 000, the call isn't over yet, because the comparison is
  // strict.
  setClock(100_000 + patience)
  ann.mesh.checkPeerConnections()
  expect(ann.mesh.ending()).toBeUndefined()
  setClock(100_001 + patience)
  expect(ann.mesh.ending()).toBe(reason)
  // Who has hung up by mistake joins again at once, and may take some seconds to connect.
  ann.hears('join', { from: 'ben' })
  // Joining doesn't move the starting time. After a goodbye it brings back the longer patience, so
  // 3001 ms are no longer enough; after a cut 30 001 ms are still too many.
  expect(ann.mesh.ending()).toBe(hasLeft ? undefined : reason)
})

test('no status piles up while the server is away', () => {
  const { mesh } = room().enter('ann')
  const statuses = vi.spyOn(Notifications, 'notifyRoom').mockReturnValue()
  vi.mocked(realtime.status).mockReturnValue({ status: 'waiting', connected: false, retryCount: 1 })
  mesh.broadcastStatus()
  expect(statuses).not.toHaveBeenCalled()
})

test('a monitor is answered privately, gets the sound it asks for, and the room hears of nothing', async () => {
  const { enter, descriptions } = room()
  const { engine, mesh, hears } = enter('ann')
  // The engine makes its own when it joins.
  mesh.close()
  // The call starts out with sound and no video, which is just what is wanted here. With a stream
  // present it would skip the capture and have no sound to send.
  engine.localUrl.set(undefined)
  // Only intervals are faked, for the call's regular status. The connection and the polling need
  // the other timers.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const toRoom = [vi.spyOn(Notifications, 'notifyRoom'), vi.spyOn(Notifications, 'notifyUsersOfRoom')]
  await engine.joinCall({ to: 'boss', monitor: true, media: { audio: true } })
  const join = { from: 'ann', room: 'room', media: { audio: true, video: false }, monitor: true }
  expect(Notifications.notifyUser).toHaveBeenCalledWith('boss', 'webrtc', 'join', join)

  const monitor = new RTCPeerConnection()
  onTestFinished(() => monitor.close())
  monitor.addTransceiver('audio', { direction: 'recvonly' })
  const description = await monitor.createOffer()
  hears('description', { from: 'boss', to: 'ann', type: 'offer', ts: Date.now(), description })
  // The monitor only receives, so `sendonly` in the answer shows that a sound track was added to
  // it.
  await expect.poll(() => descriptions()[0]?.description.sdp).toContain('a=sendonly')
  // Covers three beats of 1000 ms, each of which would send a status in an ordinary call.
  vi.advanceTimersByTime(3000)
  for (const send of toRoom) expect(send).not.toHaveBeenCalled()
})

test('even the shortest call is announced to the room, where a question about it ends with it', async () => {
  const { engine, mesh } = room().enter('ann')
  mesh.close()
  engine.localUrl.set(undefined)
  const toRoom = vi.spyOn(Notifications, 'notifyRoom').mockReturnValue()
  await engine.joinCall({ media: { audio: true } })
  // Stops before the first beat at 1000 ms, so the status has to come from joining or hanging up
  // itself.
  engine.stop()
  expect(toRoom.mock.calls.map(([, , type]) => type)).toContain('status')
})

test('of two pages of a user only the newer one stays in a call, and the older one sends no goodbye', async () => {
  const { engine, mesh, hears } = room().enter('ann')
  mesh.close()
  engine.localUrl.set(undefined)
  const toRoom = vi.spyOn(Notifications, 'notifyRoom').mockReturnValue()
  // The clock of the older page may be fast.
  const older = realtime.serverTime() + 3_600_000
  hears('status', { from: 'ann', media: {}, since: older })
  await engine.joinCall({ media: { audio: true } })
  const own = toRoom.mock.lastCall![3] as Received<Status>
  // The server's time is an hour behind `older`. The mesh gets ahead of it by taking at least
  // `enteredAt + 1`.
  expect(own.since).toBeGreaterThan(older)
  // The server sends it back, and an older client names no time.
  for (const since of [own.since, own.since! - 1, undefined]) hears('status', { ...own, since })
  expect(engine.active.get()).toBe(true)
  toRoom.mockClear()
  hears('status', { ...own, since: own.since! + 1 })
  expect(engine.active.get()).toBe(false)
  expect(toRoom).not.toHaveBeenCalled()
})

test('who joins a call that was over by then waits for a short while, who starts one for as long as he likes', () => {
  const { mesh, hears } = room().enter('ann')
  // There is no connection to Ben, so his goodbye starts no waiting time, though it selects the
  // short patience of 3000 ms used below.
  hears('status', { from: 'ben', media: {}, hasLeft: true })
  setClock(1_000_000)
  expect(mesh.ending()).toBeUndefined()
  mesh.expectOthers()
  setClock(1_003_000)
  expect(mesh.ending()).toBeUndefined()
  setClock(1_003_001)
  expect(mesh.ending()).toBe('left')
})

test('a status connects to all it names; who never answers is not passed on, and is given up in time', async () => {
  const { enter, descriptions } = room()
  const { hears, mesh } = enter('ann')
  const statuses = vi.spyOn(Notifications, 'notifyRoom').mockReturnValue()
  const status = { from: 'ben', media: {}, remoteConnections: [{ id: 'ann' }, { id: 'cy' }] }
  const offered = () => descriptions().map(({ to }) => to)
  setClock(1000)
  // The server returns one's own status, by when somebody it names may have left.
  hears('status', { from: 'ann', media: {}, remoteConnections: [{ id: 'dee' }] })
  hears('status', status)
  hears('call', { from: 'boss', monitor: true })
  // An offer made at 1000 has until 6000 inclusive. Both are kept, so the repeated status starts
  // no new ones.
  setClock(6000)
  mesh.checkPeerConnections()
  hears('status', status)
  await expect.poll(() => offered().sort()).toEqual(['ben', 'cy'])
  mesh.broadcastStatus()
  // Neither Ben nor Cy has sent a description, so the list is empty.
  expect(statuses.mock.lastCall?.[3]).toMatchObject({ media: { video: true }, remoteConnections: [], from: 'ann' })

  setClock(6001)
  mesh.checkPeerConnections()
  hears('status', status)
  // One check gives up one overdue connection, here Ben's, which was made first. The status then
  // renews his, while Cy's is still held.
  await expect.poll(() => offered().sort()).toEqual(['ben', 'ben', 'cy'])
})

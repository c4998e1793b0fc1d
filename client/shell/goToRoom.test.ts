/*
 * Checks that `goToRoomById` opens a room found by the server only if the user is still on the
 * page where they asked. The spy on `openRouteLink` counts openings, and the menu must close only
 * along with one.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { roomTypes } from '../foundation/chat/roomTypes'
import { realtime } from '../platform/realtime'
import { menu } from './drawer/menu'
import { goToRoomById } from './goToRoom'

test.each([
  ['opens in sight if the user is still waiting', () => {}, 1],
  ['leads nobody away from another page', () => history.replaceState(null, '', '/elsewhere'), 0],
])('a room that the server finds late %s', async (_, goOn, times) => {
  const { href } = location
  const open = vi.spyOn(roomTypes, 'openRouteLink').mockReturnValue()
  // Replaced by the promise's `resolve` when the call is mocked, so the test decides when the
  // server answers.
  let answer = (_room: object) => {}
  vi.spyOn(realtime, 'call').mockReturnValue(new Promise((resolve) => (answer = resolve)) as never)
  onTestFinished(() => {
    vi.restoreAllMocks()
    history.replaceState(null, '', href)
  })
  menu.open()
  const going = goToRoomById('far')
  goOn()
  answer({ _id: 'far', t: 'c', name: 'far' })
  await going
  expect(open).toHaveBeenCalledTimes(times)
  expect(menu.isOpen()).toBe(times === 0)
})

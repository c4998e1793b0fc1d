/*
 * Checks which server call each choice in a room's menu makes, by opening a popover with a single
 * item and clicking it. The realtime call and the router are mocked, so only the arguments they
 * receive are compared.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'
import '../shell/overlays/PopoverMenu'
import { popover } from '../shell/overlays/popover'
import { RoomManager } from './RoomManager'
import { registerRoomMenu } from './roomMenu'

test("a room's menu reads, favours and unreads it, and leaves its page only if that is shown", async () => {
  registerRoomMenu()
  const call = vi.spyOn(realtime, 'call').mockResolvedValue({})
  const go = vi.spyOn(router, 'go').mockImplementation(() => {})
  const choose = async (id: string, modifier?: string) => {
    const items = [{ type: 'sidebar-item', id, name: id, modifier }]
    popover.open({ columns: [{ groups: [{ items }] }], data: { rid: 'r1', name: 'general', template: 'c' } })
    await page.getByRole('menuitem').click()
  }
  await choose('read')
  await choose('favorite', 'star')
  await choose('favorite', 'star-filled')
  await choose('unread')
  // The modifier tells the present state: 'star' asks for true, 'star-filled' for false.
  expect(call.mock.calls).toEqual([
    ['readMessages', 'r1'],
    ['toggleFavorite', 'r1', true],
    ['toggleFavorite', 'r1', false],
    ['unreadMessages', null, 'r1'],
  ])
  // Unread has been chosen once by now, while r1 was not the room shown.
  expect(go).not.toHaveBeenCalled()
  vi.spyOn(RoomManager, 'shownRoom').mockReturnValue('r1')
  vi.spyOn(router, 'query').mockReturnValue('embedded')
  await choose('unread')
  // Leaving follows the awaited server call, so the check polls; the layout from the query must
  // survive.
  await expect.poll(() => go.mock.lastCall?.slice(0, 3)).toEqual(['home', {}, { layout: 'embedded' }])
})

/*
 * Checks the two bars for unread rooms, with `roomList` replaced by a plain tall block that
 * reports unread rooms from 500 to 2500 pixels.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { extend, Include } from '../platform/templates'
import { reportUnread } from './roomsInView'
import './Sidebar'

test('bars indicate unread rooms above and below the viewport, rendered or not', async () => {
  await page.viewport(1000, 600)
  extend('roomList', {
    created: () => reportUnread(() => ({ from: 500, to: 2500 })),
    view: () => <div style={{ height: '3000px' }} />,
  })
  draw(() => (
    <div style={{ display: 'flex', height: '600px' }}>
      <Include name="sideNav" />
    </div>
  ))
  const bars = () => ['top', 'bottom'].filter((end) => !document.querySelector(`.${end}-unread-rooms.hidden`))
  // At 1000 both ends of the range are out of view. At 2400 the end at 2500 is visible, and at 400
  // the start at 500.
  for (const [place, shown] of [
    [0, ['bottom']],
    [1000, ['top', 'bottom']],
    [2400, ['top']],
    [400, ['bottom']],
  ] as const) {
    document.querySelector('.rooms-list')!.scrollTop = place
    await vi.waitFor(() => expect(bars()).toEqual(shown))
  }
})

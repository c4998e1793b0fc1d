/*
 * Drives the one shared `popout` and checks what it leaves in the document: a single window at a
 * time, the controls that its data asks for, and the automatic close after a broadcast.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { callbacks } from '../../foundation/hooks'
import { flush } from '../../platform/reactivity'
import { popout } from './popout'

const all = (selector: string) => document.querySelectorAll<HTMLElement>(selector)

// The window outlives a test unless it is closed here.
afterEach(() => {
  popout.close()
  vi.useRealTimers()
})

test('a window replaces the one before, and goes at logout', () => {
  const [first, second] = [vi.fn(), vi.fn()]
  popout.open({ type: 'first', onCloseCallback: first })
  popout.open({ type: 'second', onCloseCallback: second })
  expect([all('.pn-popout--first').length, all('.pn-popout--second').length]).toEqual([0, 1])
  callbacks.run('afterLogoutCleanUp')
  expect(all('.pn-popout')).toHaveLength(0)
  // The first callback ran when the second window opened, the second at logout.
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 1])
})

test('sound alone stays minimised', () => {
  popout.open({ data: { isAudioOnly: true } })
  expect(all('.pn-popout.pn-popout--closed')).toHaveLength(1)
  expect(all('.js-minimize')).toHaveLength(0)
})

test('the record button waits for the broadcast, and a finished one closes only its own window', () => {
  vi.useFakeTimers()
  popout.open({ data: { showStreamControls: true } })
  const { streamStatus } = popout.context!
  // Only "ready" and "broadcasting" react to the press; the other two come back unchanged.
  const afterPress = (['preparing', 'ready', 'starting', 'broadcasting'] as const).map((status) => {
    streamStatus.set(status)
    all('.pn-popout__controls--record')[0].click()
    return streamStatus.get()
  })
  expect(afterPress).toEqual(['preparing', 'starting', 'starting', 'finished'])
  // Lets the window see "finished" and start its timer before the next one replaces it.
  flush()
  popout.open()
  vi.advanceTimersByTime(5000)
  expect(all('.pn-popout')).toHaveLength(1)
})

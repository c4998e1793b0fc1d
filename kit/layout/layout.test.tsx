/*
 * Checks the fades, the arithmetic of placing and the following of an anchor. The tests that
 * depend on time stop the clock and move it by exact steps, so they can look just before and just
 * after a change.
 */
import { AnimatedVisibility, Box, Position } from '@parlonet/quenra'
import { createSignal, Show } from 'solid-js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../testing/draw'
import { one } from '../testing/find'
import type { Visibility } from './AnimatedVisibility'
import { place } from './placement'

/**
 * Call it before drawing, so that the timers the components start are fake ones. The real clock
 * comes back even when the test fails.
 */
const stopClock = () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
}

test('a transition runs to its end before the next begins, on one and the same element', () => {
  stopClock()
  const [visibility, setVisibility] = createSignal<Visibility>('hidden')
  const onVisible = vi.fn()
  draw(() => (
    <AnimatedVisibility visibility={visibility()} onVisible={onVisible}>
      <Box />
    </AnimatedVisibility>
  ))
  // The state is the last class, so the text after the last `--` names it: `pnx-box--animated
  // pnx-box--hiding` gives `hiding`. Hidden content has no element, which gives undefined.
  const stateAfter = (time: number) => {
    vi.advanceTimersByTime(time)
    return one('.pnx-box--animated')?.className.split('--').at(-1)
  }
  expect(stateAfter(0)).toBeUndefined()
  setVisibility('visible')
  const box = one('.pnx-box')
  // The array is evaluated from left to right, so the two looks are at 99 and 100 ms.
  expect([stateAfter(99), stateAfter(1)]).toEqual(['unhiding', 'visible'])
  expect(one('.pnx-box')).toBe(box)
  expect(onVisible).toHaveBeenCalledExactlyOnceWith(box)

  setVisibility('hidden')
  expect(stateAfter(50)).toBe('hiding')
  // Turning back at 50 ms restarts the fade, so 'hiding' takes 100 ms more before 'unhiding'
  // begins.
  setVisibility('visible')
  expect([stateAfter(99), stateAfter(1), stateAfter(100)]).toEqual(['hiding', 'unhiding', 'visible'])
  setVisibility('hidden')
  expect(stateAfter(100)).toBeUndefined()
})

// The anchor is 40 by 20, the element 100 by 50 and the view 500 by 500. In the first row the left
// is 100 + 20 - 50 = 70; in the second the top would be 500 and is held at 500 - 50 = 450.
test.each([
  ['bottom center', [100, 100], { top: 120, left: 70 }],
  ['bottom center', [0, 480], { top: 450, left: 0 }],
  ['top left', [300, 100], { top: 50, left: 200 }],
  ['top left', [50, 10], { top: 0, left: 0 }],
  ['center', [100, 100], { top: 85, left: 140 }],
  ['bottom right', [400, 100], { top: 120, right: 0 }],
  ['bottom start', [100, 100], { top: 120, left: 100 }],
] as const)('%s of an anchor at %j', (placement, [x, y], expected) => {
  const anchor = new DOMRect(x, y, 40, 20)
  expect(place(placement, anchor, { width: 100, height: 50 }, { width: 500, height: 500 })).toEqual(expected)
})

test('a positioned box follows an element that scrolls, throttled, and ends where the scrolling ends', () => {
  stopClock()
  let anchor!: HTMLDivElement
  const [isShown, setShown] = createSignal(true)
  draw(() => (
    <div id="page" style={{ height: '200px', overflow: 'auto' }}>
      <div ref={anchor} style={{ width: '120px', height: '20px', 'margin-block': '100px 500px' }} />
      <Show when={isShown()}>
        <Position anchor={anchor}>
          <Box>List</Box>
        </Position>
      </Show>
    </div>
  ))
  const gap = () => one('.pnx-position').getBoundingClientRect().top - anchor.getBoundingClientRect().bottom
  // The browser sends its own scroll event later, so one is dispatched by hand to be handled
  // before the next line.
  const scroll = (top: number) => {
    one('#page').scrollTop = top
    one('#page').dispatchEvent(new Event('scroll'))
  }
  expect([gap(), one('.pnx-position').offsetWidth]).toEqual([0, 120])
  // Lets the pause after the first placing run out; otherwise the scroll to 10 would have to wait.
  vi.advanceTimersByTime(30)
  scroll(10)
  expect(gap()).toBe(0)
  // This falls into the pause begun by the scroll to 10, so the box stays while the anchor moves
  // up by 40.
  scroll(50)
  expect(gap()).toBe(40)
  vi.advanceTimersByTime(30)
  expect(gap()).toBe(0)
  setShown(false)
  expect(one('.pnx-position')).toBeUndefined()
})

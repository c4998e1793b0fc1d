/*
 * Draws the bar once and drives it through the shared `alerts` object, with a flush after each
 * change because the DOM is read right away.
 */
import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { flush } from '../../platform/reactivity'
import { Include } from '../../platform/templates'
import { alerts } from './alerts'

test('one alert shows at a time, and reports its closing once, unless another replaces it', () => {
  draw(() => <Include name="alerts" />)
  const bar = () => document.querySelector('.pn-alerts')
  const [first, second, action] = [vi.fn(), vi.fn(), vi.fn()]

  alerts.open({ title: 'One', onClose: first })
  flush()
  expect(bar()!.textContent).toBe('One')
  alerts.open({ text: 'Two', onClose: second, closable: false, action })
  flush()
  expect(bar()!.textContent).toBe('Two')
  expect(bar()!.querySelector('.js-close')).toBeNull()
  bar()!.querySelector<HTMLElement>('.pn-alerts__line')!.click()
  expect(action).toHaveBeenCalledOnce()
  alerts.close()
  alerts.close()
  flush()
  expect(bar()).toBeNull()
  // The replaced alert reports 0 times. The second `close` finds nothing shown, so the other
  // reports once, not twice.
  expect([first, second].map(({ mock }) => mock.calls.length)).toEqual([0, 1])
})

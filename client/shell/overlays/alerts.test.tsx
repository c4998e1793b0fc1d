import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { flush } from '../../platform/reactivity'
import { AlertBar, alerts } from './alerts'

test('one alert shows at a time, and reports its closing once, unless another replaces it', async () => {
  vi.useFakeTimers()
  draw(AlertBar)
  const bar = () => document.querySelector('.pn-alerts')
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()]

  alerts.open({ title: 'One', timer: 1000, onClose: first })
  flush()
  expect(bar()!.textContent).toBe('One')
  alerts.open({
    text: 'Two',
    onClose: second,
    closable: false,
    onDestroyed: () => expect(second).not.toHaveBeenCalled(),
  })
  flush()
  expect(bar()!.querySelector('.js-close')).toBeNull()
  vi.advanceTimersByTime(2000)
  expect(bar()!.textContent).toBe('Two')
  alerts.close()
  alerts.close()
  flush()
  expect(bar()).toBeNull()

  const action = vi.fn()
  alerts.open({ text: 'Three', timer: 1000, onClose: third, action, data: { link: '/' } })
  flush()
  bar()!.querySelector<HTMLElement>('.pn-alerts__line')!.click()
  expect(action).toHaveBeenCalledWith(expect.any(MouseEvent), { link: '/' })
  expect(third).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  flush()
  expect([first, second, third].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1])

  vi.useRealTimers()
})

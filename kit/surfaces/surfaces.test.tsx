/*
 * Draws components into a browser page and checks their classes, attributes and open state, partly
 * after simulated clicks and key presses.
 */
import { Accordion, Button } from '@parlonet/quenra'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { all, one } from '../testing/find'

const isOpen = () => !!one('.pnx-accordion-item__panel--expanded')

test.each([
  [{ primary: true, danger: true }, ['primary-danger']],
  [{ ghost: true, danger: true }, ['ghost-danger']],
  [{ primary: true, ghost: true }, []],
  [{ small: true, square: true }, ['small', 'square', 'small-square']],
])('a button with %j', (flags, modifiers) => {
  draw(() => <Button {...flags} />)
  // The first two classes are skipped and the others must match in order, so a surplus modifier
  // fails the test too.
  expect([...one('button').classList].slice(2)).toEqual(modifiers.map((name) => `pnx-button--${name}`))
})

test('a button submits only when told to, and an external link gives its page no way back', () => {
  draw(() => (
    <>
      <Button />
      <Button type="submit" />
      <Button is="a" external rel="opener" />
    </>
  ))
  expect(all<HTMLButtonElement>('button').map(({ type }) => type)).toEqual(['button', 'submit'])
  // The type property of an anchor reads as an empty string when the attribute is absent.
  expect(one('a')).toMatchObject({ rel: 'noopener noreferrer', target: '_blank', type: '' })
})

test('an accordion item opens by click and key, once for a held key, and never by its switch', async () => {
  const onToggleEnabled = vi.fn()
  draw(() => <Accordion.Item title="Mail" onToggleEnabled={onToggleEnabled} />)
  await userEvent.click(one('.pnx-toggle-switch'))
  // The switch still has the focus from the click, so Space changes it a second time. That makes
  // two calls while the panel stays closed.
  await userEvent.keyboard(' ')
  expect([isOpen(), onToggleEnabled.mock.calls.length]).toEqual([false, 2])
  await userEvent.click(one('h1'))
  expect(isOpen()).toBe(true)
  one('[aria-expanded="true"]').focus()
  // Holds Enter for two keydowns, the second being a repeat. Only the first one toggles; if both
  // did, the item would end up open again.
  await userEvent.keyboard('{Enter>2/}')
  expect(isOpen()).toBe(false)
})

test.each([
  [{ title: undefined }, true],
  [{ noncollapsible: true }, true],
  [{ expanded: true, defaultExpanded: true }, true],
  [{ disabled: true }, false],
  [{ onToggle: () => {} }, false],
])('a click leaves an accordion item with %o as it is', (props, open) => {
  const given = { title: 'Mail', ...props }
  draw(() => <Accordion.Item {...given} />)
  // An item without a title has no bar, and so no h1 to click.
  one('h1')?.click()
  expect(isOpen()).toBe(open)
})

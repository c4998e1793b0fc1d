import axe from 'axe-core'
import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import '../client/shell/look/look.css'
import { draw } from '../testing/draw'
import { one } from './testing/find'
import { Gallery } from './testing/Gallery'

/** What follows from the markup that callers rely on. */
const known = [
  // The bar of an accordion item has no role while it holds a switch.
  ['aria-allowed-attr', '.pnx-accordion-item__bar:has(.pnx-toggle-switch)'],
  // An empty list says so in a plain text.
  ['aria-required-children', 'ol:has(> span)'],
]

test.each(['ltr', 'rtl'])("in the client's look every component is accessible, %s", async (dir) => {
  document.dir = dir
  onTestFinished(() => void (document.dir = ''))
  draw(Gallery)
  await userEvent.click(one('.pnx-select'))
  await expect.poll(() => one('.pnx-options.pnx-box--visible')).toBeDefined()

  const { violations } = await axe.run(document.body, { elementRef: true, resultTypes: ['violations'] })
  const faults = violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map((node) => ({ id, ...node })))
    .filter(({ id, element }) => !known.some(([rule, selector]) => id === rule && element?.matches(selector)))
  expect(faults.map(({ id, html }) => `${id}: ${html}`)).toEqual([])
})

import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type Axe from 'axe-core'
import type { Frame, Page } from 'playwright'

declare const axe: typeof Axe

const script = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

/**
 * What axe-core finds against WCAG A and AA in the page, or in the part that `selector` names: one line a fault.
 *
 *     expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])
 */
export const accessibilityFaults = async (page: Page | Frame, selector = 'html') => {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(script)
  const violations = await page.evaluate(async (selector) => {
    // What is still fading in has too little contrast.
    const ending = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
    await Promise.allSettled(ending.map(({ finished }) => finished))
    const runOnly = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa']
    return (await axe.run(selector, { runOnly, resultTypes: ['violations'], iframes: false })).violations
  }, selector)
  return violations.flatMap(({ id, help, nodes }) =>
    nodes.map(({ target, any }) => `${id} at ${target.join(' ')}: ${any[0]?.message ?? help}`),
  )
}

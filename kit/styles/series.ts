/** The classes that come one for each value of a scale. */

import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { glyphs } from '../display/glyphs.ts'
import { marginFamilies, sizes, spaces, textColors, textStyles } from './scales.ts'
import { rem } from './tokens.ts'

const each = <Value>(values: readonly Value[], rule: (value: Value) => string) => values.map(rule).join('\n')

/**
 * `headline` becomes `.pnx-box--text-style-headline { --text-style: h1; }`. The plugin finds that
 * declaration by a pattern, so its spacing and semicolon must stay as they are.
 */
export const typography =
  each(Object.entries(textStyles), ([name, style]) => `.pnx-box--text-style-${name} { --text-style: ${style}; }`) +
  each(textColors, (color) => `.pnx-box--text-color-${color} { color: var(--pnx-text-colors-${color}); }`)

/**
 * Holds just the names that differ from the CSS keyword; others, such as `center`, pass through
 * unchanged.
 */
const flexValues: Record<string, string> = { start: 'flex-start', end: 'flex-end', 'no-wrap': 'nowrap' }
const distributions = ['start', 'center', 'end', 'space-between', 'space-around']
const flexRules = (prefix: string, property: string, values: string[]) =>
  each(values, (value) => `.pnx-box--${prefix}-${value} { ${property}: ${flexValues[value] ?? value} !important; }`)

export const flex = `
  .pnx-box--flex { display: flex !important; }
  .pnx-box--flex-inline { display: inline-flex !important; }
  ${flexRules('flex', 'flex-direction', ['row', 'row-reverse', 'column', 'column-reverse'])}
  ${flexRules('flex', 'flex-wrap', ['wrap', 'no-wrap', 'wrap-reverse'])}
  ${flexRules('flex-items', 'align-items', ['stretch', 'start', 'center', 'end', 'baseline'])}
  ${flexRules('flex-content', 'align-content', distributions)}
  ${flexRules('flex-justify', 'justify-content', distributions)}
  ${flexRules('flex-self', 'align-self', ['auto', 'start', 'center', 'end', 'stretch'])}`

/** Where two margin classes meet on an element, the later one here wins. */
const marginValues = [
  ...spaces.map((step) => [`x${step}`, `var(--pnx-spaces-x${step})`]),
  ['neg-none', '0'],
  ...spaces.map((step) => [`neg-x${step}`, `calc(-1 * var(--pnx-spaces-x${step}))`]),
  ['auto', 'auto'],
  ['none', '0'],
]

/**
 * The values form the outer loop, so they decide before the side does: `m-x8` is written after
 * `mi-x4` and wins over it on the same element.
 */
export const margins = each(marginValues, ([name, length]) =>
  each(Object.entries(marginFamilies), ([side, family]) => {
    // `blockStart` becomes `margin-block-start`. One replacement is enough, as no side has two
    // capitals.
    const property = side === 'all' ? 'margin' : `margin-${side.replace(/[A-Z]/, '-$&').toLowerCase()}`
    // The start or end of the line wins over both together, whatever the values.
    const weight = family === 'mis' || family === 'mie' ? '.pnx-box' : ''
    return `${weight}.pnx-box--${family}-${name} { ${property}: ${length} !important; }`
  }),
)

/**
 * Keep these in ascending order: on a wide screen several of the media rules match with equal
 * weight, and the widest must come last to win.
 */
const breakpoints = [
  { name: 'xs', from: '0em', columns: 4, gutter: '0.5rem' },
  { name: 'sm', from: '37.5em', columns: 8, gutter: '0.5rem' },
  { name: 'md', from: '48em', columns: 8, gutter: '0.75rem' },
  { name: 'lg', from: '64em', columns: 12, gutter: '0.75rem' },
  { name: 'xl', from: '90em', columns: 12, gutter: '0.75rem' },
]

/**
 * The row's negative margin offsets the padding of its outer items. A span of 3 in 8 columns gives
 * a width of 37.5%.
 */
const columnRules = ({ name, columns, gutter }: (typeof breakpoints)[number], row: string, scope: string) => `
  ${row} { margin: -${gutter}; }
  ${scope} .pnx-grid__item { padding: ${gutter}; }
  ${each(
    Array.from({ length: columns }, (_, index) => index + 1),
    (span) => {
      const width = `${(100 * span) / columns}%`
      return `${scope} .pnx-grid__item--${name}-${span} { flex-grow: 0; flex-basis: ${width}; max-inline-size: ${width}; }`
    },
  )}`

export const grid =
  each(breakpoints, (point) => {
    const rules = columnRules(point, '.pnx-grid', '')
    // The `xs` range starts at zero, so its rules need no media query and are the base that the
    // wider ones override.
    return point.name === 'xs' ? rules : `@media screen and (min-width: ${point.from}) { ${rules} }`
  }) +
  each(breakpoints, (point) => {
    // Lets a class choose the columns whatever the screen: the parent in the selector makes these
    // item rules outweigh the media rules above, and `>` keeps them to direct children.
    const forced = `.pnx-grid--${point.name}`
    return columnRules(point, `${forced}, ${forced} > .pnx-grid`, `${forced} >`)
  })

export const sized = each(sizes, (size) => {
  // 44 is the one size that isn't among the spaces, so its padding is a literal length.
  const length = spaces.includes(size) ? `var(--pnx-spaces-x${size})` : rem(size)
  return `
    .pnx-icon--size-${size}, .pnx-icon--size-x${size}, .pnx-avatar--size-x${size}, .pnx-avatar__element--size-x${size} {
      inline-size: ${rem(size)};
      block-size: ${rem(size)};
    }
    .pnx-tile--padding-x${size} { padding: ${length}; }`
})

/**
 * ES modules have no `require` of their own; this one finds the drawings wherever the package is
 * installed.
 */
const { resolve } = createRequire(import.meta.url)

export const icons = each(Object.entries(glyphs), ([name, drawing]) => {
  // The drawing goes into a double-quoted CSS string, so its own quotes become single and its line
  // breaks become spaces. A glyph whose file is absent throws as soon as this module loads.
  const svg = readFileSync(resolve(`lucide-static/icons/${drawing}.svg`), 'utf8')
    .replace(/<!--.*?-->|class=".*?"/g, '')
    .replace('stroke-width="2"', 'stroke-width="1.75"')
    .replaceAll('"', "'")
    .replace(/\s+/g, ' ')
  // `:empty` keeps the drawing off an icon element that has content of its own.
  return `.pnx-icon--name-${name}:empty::before { content: ""; mask-image: url("data:image/svg+xml,${svg.trim()}"); }`
})

/*
 * Builds one flat map from CSS custom property names to their default values. Each family is a
 * record of member names and values, written out by hand or made by lengths and table from compact
 * lists. The closing expression flattens the families and joins prefix, family and member, so
 * h1-font-size in text-styles ends up as --pnx-text-styles-h1-font-size. The work runs once, when
 * the module loads.
 */
import { spaces, type TextColor } from './scales.ts'

type Defaults = Record<string, string>

/**
 * The argument counts sixteenths of a rem, so 20 gives 1.25rem and 2 gives 0.125rem.
 */
export const rem = (sixteenths: number) => `${sixteenths / 16}rem`
/**
 * The key keeps the step while the value is in rem: 4 becomes x4 with 0.25rem. A step listed twice
 * collapses into one key.
 */
const lengths = (steps: number[]): Defaults => Object.fromEntries(steps.map((step) => [`x${step}`, rem(step)]))

/** Turns a table into tokens named by row and column. */
const table = (columns: string[], rows: Record<string, string[]>, name: (row: string, column: string) => string) =>
  Object.fromEntries(
    Object.entries(rows).flatMap(([row, values]) => values.map((value, index) => [name(row, columns[index]), value])),
  )

const sans =
  'Inter, -apple-system, BlinkMacSystemFont, Segoe UI, Roboto, Oxygen, Ubuntu, Cantarell, Helvetica Neue, ' +
  'Apple Color Emoji, Segoe UI Emoji, Segoe UI Symbol, Meiryo UI, Arial, sans-serif'

/**
 * The order is a contract with the text-styles rows, whose values table pairs with these names by
 * index. The second value of h1, 2rem, becomes h1-line-height; moving a name here without moving
 * the values in each row would give properties the wrong values.
 */
export const typeProperties = ['font-size', 'line-height', 'font-weight', 'letter-spacing', 'font-family']

/**
 * The keys become the middle part of the token names, so renaming one renames its tokens. In
 * input-colors the column leads and may be empty: the border-color row yields border-color and
 * invalid-border-color. In button-colors the variant leads, as in primary-hover-border-color. The
 * satisfies clause on text-colors turns a missing or surplus colour name into a type error.
 */
const families: Record<string, Defaults> = {
  sizes: lengths([4, 8, 16, 20, 24, 32, 40]),
  spaces: lengths(spaces),
  'borders-width': lengths([1, 2]),
  'borders-radius': lengths([2]),
  transitions: { 'short-duration': '230ms' },
  'text-styles': table(
    typeProperties,
    {
      h1: ['1.375rem', '2rem', '400', '0', sans],
      s1: ['1rem', '1.375rem', '400', '0', sans],
      s2: ['1rem', '1.375rem', '500', '0', sans],
      p1: ['0.875rem', '1.25rem', '400', '0', sans],
      p2: ['0.875rem', '1.25rem', '500', '0', sans],
      c1: ['0.75rem', '1rem', '400', '0', sans],
      c2: ['0.75rem', '1rem', '600', '0', sans],
      micro: ['0.625rem', '0.75rem', '600', '0.0125rem', sans],
      mono: ['inherit', 'inherit', '400', '0', 'monospace'],
    },
    (style, property) => `${style}-${property}`,
  ),
  'text-colors': {
    default: '#2f343d',
    info: '#6c727a',
    hint: '#9ea2a8',
    'disabled-label': '#cbced1',
    disabled: '#e4e7ea',
    alternative: '#ffffff',
    primary: '#1d74f5',
    success: '#2de0a5',
    danger: '#f5455c',
    warning: '#dfac00',
  } satisfies Record<TextColor, string>,
  'input-colors': table(
    ['', 'invalid-'],
    {
      'border-color': ['#cbced1', '#f5455c'],
      'background-color': ['#ffffff', '#ffffff'],
      'hover-border-color': ['#9ea2a8', '#f5455c'],
      'focus-border-color': ['#1d74f5', '#f5455c'],
      'focus-shadow-color': ['#e8f2ff', '#fddade'],
      'active-border-color': ['#9ea2a8', '#9ea2a8'],
      'disabled-border-color': ['#cbced1', '#cbced1'],
      'disabled-background-color': ['#f2f3f5', '#f2f3f5'],
    },
    (part, validity) => validity + part,
  ),
  'button-colors': table(
    ['secondary', 'primary', 'danger', 'empty', 'off'],
    {
      color: ['#2f343d', '#ffffff', '#ffffff', '#ffffff', '#ffffff'],
      'border-color': ['#eeeff1', '#1d74f5', '#f5455c', '#e4e7ea', '#e4e7ea'],
      'background-color': ['#eeeff1', '#1d74f5', '#f5455c', '#ffffff', '#e4e7ea'],
      'focus-border-color': ['#cbced1', '#10529e', '#b30a20', '#1d74f5', '#1d74f5'],
      'focus-background-color': ['#eeeff1', '#1d74f5', '#f5455c', '#ffffff', '#cbced1'],
      'focus-shadow-color': ['#f7f8fa', '#e8f2ff', '#fddade', '#e8f2ff', '#e8f2ff'],
      'hover-border-color': ['#e4e7ea', '#095ad2', '#db0c27', '#cbced1', '#cbced1'],
      'hover-background-color': ['#e4e7ea', '#095ad2', '#db0c27', '#ffffff', '#cbced1'],
      'active-border-color': ['#cbced1', '#10529e', '#b30a20', '#9ea2a8', '#9ea2a8'],
      'active-background-color': ['#cbced1', '#10529e', '#b30a20', '#ffffff', '#9ea2a8'],
      'disabled-color': ['#e4e7ea', '#ffffff', '#ffffff', '#ffffff', '#f2f3f5'],
      'disabled-border-color': ['#f7f8fa', '#d1ebfe', '#fbb5be', '#f2f3f5', '#e4e7ea'],
      'disabled-background-color': ['#f7f8fa', '#d1ebfe', '#fbb5be', '#f2f3f5', '#e4e7ea'],
    },
    (part, variant) => `${variant}-${part}`,
  ),
}

/** Every design token with its default. The kit only reads them; a page assigns them for another look. */
export const tokens = new Map(
  Object.entries(families).flatMap(([family, members]) =>
    Object.entries(members).map(([member, value]): [string, string] => [`--pnx-${family}-${member}`, value]),
  ),
)

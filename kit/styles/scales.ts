/** The values that both the properties and the style sheet go by. */

const steps = [1, 2, 4, 8, 12, 16, 20, 24, 28, 32, 36, 40] as const

/** In sixteenths of a rem. */
export const spaces = [...steps, ...Array.from({ length: 39 }, (_, index) => 80 + 40 * index)]

/** Of icons, avatars and the padding of tiles. */
export const sizes = [...steps, 44] as const
export type Size = (typeof sizes)[number]

export const textColors = [
  'default',
  'info',
  'hint',
  'disabled-label',
  'disabled',
  'alternative',
  'primary',
  'success',
  'danger',
  'warning',
] as const
export type TextColor = (typeof textColors)[number]

/** Each text style, with the one whose tokens it reads. */
export const textStyles = {
  h1: 'h1',
  s1: 's1',
  s2: 's2',
  p1: 'p1',
  p2: 'p2',
  c1: 'c1',
  c2: 'c2',
  micro: 'micro',
  mono: 'mono',
  headline: 'h1',
  subtitle: 's1',
  paragraph: 'p1',
  caption: 'c1',
} as const
export type TextStyle = keyof typeof textStyles

/** The properties of `Margins`, with the family of classes that each writes. */
export const marginFamilies = {
  all: 'm',
  block: 'mb',
  blockStart: 'mbs',
  blockEnd: 'mbe',
  inline: 'mi',
  inlineStart: 'mis',
  inlineEnd: 'mie',
} as const

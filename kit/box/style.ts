import type { JSX } from 'solid-js'

/** Inline style. Keys may be camel case, and a number counts in pixels where the property is a length. */
export type Style = JSX.CSSProperties | Record<string, string | number | null | undefined>

const unitless = /^(--|flex(-grow|-shrink)?$|(order|opacity|z-index|font-weight|line-height|aspect-ratio|scale)$|grid-)/

/** Returns the style as Solid wants it, which silently drops camel-case keys and lengths without a unit. */
export const toCss = (style: Style) => {
  const css: Record<string, string> = {}
  for (const [key, value] of Object.entries(style)) {
    if (value == null) continue
    const name = key.startsWith('--') ? key : key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
    css[name] = typeof value === 'number' && !unitless.test(name) ? `${value}px` : String(value)
  }
  return css
}

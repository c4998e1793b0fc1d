import type { ParentProps } from 'solid-js'
import { handDown } from '../box/handDown'
import type { Style } from '../box/style'

/** Draws a wrapper's content with more classes handed down, each after a space, and with more style. */
export const addClasses = (props: ParentProps, classes: () => string, style?: () => Style) =>
  handDown(
    (above) => ({
      className: `${above.className ?? ''}${classes()}`.trimStart(),
      style: style ? { ...above.style, ...style() } : above.style,
      ref: above.ref,
    }),
    () => props.children,
  )

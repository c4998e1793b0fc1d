/*
 * Lays out the next `Box` as a flex container or a flex item without drawing an element of its
 * own. Both components turn their props into classes for `addClasses`, and an item also hands down
 * style for the values that are free numbers.
 */
import type { ParentProps } from 'solid-js'
import { modifier } from '../box/classes'
import { addClasses } from './addClasses'

type Distribution = 'start' | 'center' | 'end' | 'space-between' | 'space-around'

export interface FlexContainerProps extends ParentProps {
  inline?: boolean
  direction?: 'row' | 'row-reverse' | 'column' | 'column-reverse'
  wrap?: 'no-wrap' | 'wrap' | 'wrap-reverse'
  alignItems?: 'stretch' | 'start' | 'center' | 'end' | 'baseline'
  alignContent?: Distribution
  justifyContent?: Distribution
}

/**
 * `direction` and `wrap` share the `flex` modifier with the base class, which works because no
 * value occurs in both. The pieces are joined with a bare `+`, so each has to bring its own space.
 */
export const FlexContainer = (props: FlexContainerProps) =>
  addClasses(
    props,
    () =>
      modifier('pnx-box', 'flex', true) +
      modifier('pnx-box', 'flex-inline', props.inline) +
      modifier('pnx-box', 'flex', props.direction) +
      modifier('pnx-box', 'flex', props.wrap) +
      modifier('pnx-box', 'flex-items', props.alignItems) +
      modifier('pnx-box', 'flex-content', props.alignContent) +
      modifier('pnx-box', 'flex-justify', props.justifyContent),
  )

interface FlexItemProps extends ParentProps {
  align?: 'auto' | 'start' | 'end' | 'center' | 'stretch'
  order?: number
  grow?: number
  shrink?: number
  basis?: number | string
}

/**
 * Unlike the four style values, `align` isn't cleared by an inner item: classes only add up, so
 * the class of an enclosing item stays beside the inner one.
 */
export const FlexItem = (props: FlexItemProps) =>
  addClasses(
    props,
    () => modifier('pnx-box', 'flex-self', props.align),
    // Always all four: what is not given here clears what an enclosing item gave.
    () => ({ order: props.order, 'flex-grow': props.grow, 'flex-shrink': props.shrink, 'flex-basis': props.basis }),
  )

export const Flex = { Container: FlexContainer, Item: FlexItem }

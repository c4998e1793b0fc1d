/*
 * Renders a button, or another element through the is prop, with its flags turned into modifiers,
 * and a group that gives its children a shared item class. Both spread the remaining props last,
 * so a caller's value wins over a default: type="submit" replaces the plain button type.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import { handDown } from '../box/handDown'
import type { BoxPropsWith } from '../box/props'

export type ButtonProps = BoxPropsWith<
  {
    primary?: boolean
    danger?: boolean
    ghost?: boolean
    small?: boolean
    square?: boolean
    /** With `is="a"`: opens in a new tab. */
    external?: boolean
  },
  HTMLButtonElement
>

export const Button = (props: ButtonProps) => {
  // Splitting off rel keeps it out of the spread below, which would otherwise replace the value
  // computed for an external link.
  const [own, rest] = splitProps(props, ['primary', 'danger', 'ghost', 'small', 'square', 'external', 'rel'])
  // The joined name picks a single look: primary with danger gives primary-danger, and neither
  // plain modifier is set. Primary with ghost gives primary-ghost, which matches none of the
  // modifiers below.
  const variant = () =>
    [own.primary && 'primary', own.ghost && 'ghost', own.danger && 'danger'].filter(Boolean).join('-')
  const leaves = () => props.is === 'a' && own.external
  return (
    <Box
      is="button"
      componentClassName="pnx-button"
      mod-primary={variant() === 'primary'}
      mod-primary-danger={variant() === 'primary-danger'}
      mod-danger={variant() === 'danger'}
      mod-ghost={variant() === 'ghost'}
      mod-ghost-danger={variant() === 'ghost-danger'}
      mod-small={own.small}
      mod-square={own.square}
      mod-small-square={own.small && own.square}
      type={(props.is ?? 'button') === 'button' ? 'button' : undefined}
      rel={leaves() ? 'noopener noreferrer' : undefined}
      target={leaves() ? '_blank' : undefined}
      {...rest}
    />
  )
}

type ButtonGroupProps = BoxPropsWith<{
  align?: 'start' | 'center' | 'end'
  stretch?: boolean
  vertical?: boolean
  wrap?: boolean
}>

export const ButtonGroup = (props: ButtonGroupProps) => {
  const [own, rest] = splitProps(props, ['align', 'stretch', 'vertical', 'wrap', 'children'])
  return (
    <Box
      componentClassName="pnx-button-group"
      role="group"
      mod-align={own.align ?? 'start'}
      mod-stretch={own.stretch}
      mod-vertical={own.vertical}
      mod-wrap={own.wrap}
      {...rest}
    >
      {handDown(
        () => ({ className: 'pnx-button-group__item' }),
        () => own.children,
      )}
    </Box>
  )
}

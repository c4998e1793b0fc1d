/*
 * Lays out a form field from labelled boxes, and gathers fields in a `fieldset` that wraps each
 * one in an item of its own.
 */
import { children, For, type ParentProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps } from '../box/props'
import { Label } from './Label'

export const FieldLabel = Box.extend('pnx-field__label', Label)
export const FieldDescription = Box.extend('pnx-field__description', 'span')
export const FieldRow = Box.extend('pnx-field__row', 'span')
export const FieldHint = Box.extend('pnx-field__hint', 'span')
export const FieldError = Box.extend('pnx-field__error', 'span')

export const Field = Object.assign(Box.extend('pnx-field'), {
  Label: FieldLabel,
  Description: FieldDescription,
  Row: FieldRow,
  Hint: FieldHint,
  Error: FieldError,
})

const Items = (props: ParentProps) => {
  // Resolves the children once, so that reading the list does not create them again.
  const fields = children(() => props.children)
  // What a condition leaves out takes no room.
  const shown = () => fields.toArray().filter((field) => field || field === 0)
  // `For` goes by the element itself, so a field that appears gets a new item while the others
  // keep theirs, and with it the focus.
  return <For each={shown()}>{(field) => <Box componentClassName="pnx-field-group__item">{field}</Box>}</For>
}

export const FieldGroup = (props: BoxProps) => (
  <Box is="fieldset" componentClassName="pnx-field-group" role="group" {...props}>
    <Items>{props.children}</Items>
  </Box>
)

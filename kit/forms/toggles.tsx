/*
 * Builds check boxes, radio buttons and switches from one function that divides the props: those
 * for look and visibility go to the label, the rest to the input.
 */
import { createRenderEffect, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import { callHandler, giveRef } from '../box/props'
import { Control, type ControlProps } from './Control'
import { Label } from './Label'

/** A hidden native input in a label, and an element after it that draws its state. */
const toggle = (className: string, type: string, alsoOuter: 'onClick'[] = []) => {
  const [inputClass, fakeClass] = [`${className}__input`, `${className}__fake`]
  return (props: ControlProps) => {
    const [outer, rest] = splitProps(props, ['className', 'hidden', 'invisible', 'style', ...alsoOuter])
    return (
      <Box is={Label} componentClassName={className} {...outer}>
        <Control componentClassName={inputClass} type={type} {...rest} />
        <Box is="i" componentClassName={fakeClass} aria-hidden="true" />
      </Box>
    )
  }
}

export const RadioButton = toggle('pnx-radio-button', 'radio')
/**
 * Here `onClick` goes to the label instead of the input.
 */
export const ToggleSwitch = toggle('pnx-toggle-switch', 'checkbox', ['onClick'])

const PlainCheckBox = toggle('pnx-check-box', 'checkbox')

export const CheckBox = (props: ControlProps & { indeterminate?: boolean }) => {
  const [own, rest] = splitProps(props, ['indeterminate', 'ref'])
  // HTML has no attribute for this state, so it must be set on the element.
  const mark = (input: HTMLInputElement) => (input.indeterminate = !!own.indeterminate)
  return (
    <PlainCheckBox
      {...rest}
      ref={(input) => {
        // The effect follows the prop, since a ref runs only once; the caller's own ref is served
        // after it.
        createRenderEffect(() => mark(input))
        giveRef(own.ref, input)
      }}
      onChange={(event) => {
        // A click clears the mark, which is the caller's to decide.
        mark(event.currentTarget)
        // This handler replaces the caller's from `rest`, hence the call by hand.
        callHandler(props.onChange, event)
      }}
    />
  )
}

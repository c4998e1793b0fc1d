import { createEffect, createRenderEffect, splitProps, untrack } from 'solid-js'
import { Box } from '../box/Box'
import { useContent } from '../box/handDown'
import { type BoxPropsWith, callHandler, giveRef } from '../box/props'

export type ControlElement = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** A list is for a select that allows several choices. */
type Value = string | number | readonly string[] | null

export type ControlProps<E extends ControlElement = HTMLInputElement> = BoxPropsWith<
  {
    value?: Value
    defaultValue?: Value
    defaultChecked?: boolean
    /** The validity message. Anything truthy makes the control invalid. */
    error?: unknown
    /** Hears every keystroke of a text field. */
    onChange?: (event: Event & { currentTarget: E; target: E }) => void
  },
  E
>

const reportsOnChange = /^(checkbox|radio|file|select-)/

const show = (element: ControlElement, value: Value) => {
  if (element instanceof HTMLSelectElement && Array.isArray(value)) {
    for (const option of element.options) option.selected = value.includes(option.value)
    return
  }
  // Writing the same text again would move the caret.
  const text = Number.isNaN(value) ? '' : String(value ?? '')
  if (element.value !== text) element.value = text
}

const restorers = new WeakMap<Element, () => void>()

/** Choosing a radio button also changes the others of its name. */
const changedWith = (element: ControlElement) =>
  element.type === 'radio' && element.name ? document.getElementsByName(element.name) : [element]

/**
 * A native control that shows the `value` and `checked` it is given: what the user enters stays only if the caller
 * passes it back.
 */
export const Control = <E extends ControlElement = HTMLInputElement>(
  props: ControlProps<E> & { onValidity?: (valid: boolean) => void },
) => {
  const [own, rest] = splitProps(props, [
    'ref',
    'children',
    'value',
    'defaultValue',
    'checked',
    'error',
    'onChange',
    'onValidity',
  ])
  const options = 'children' in props ? useContent(() => own.children) : () => undefined

  const control = (element: E) => {
    let reporting = false
    let wasGiven = false

    const reportValidity = () => own.onValidity?.(!element.willValidate || element.validity.valid)
    const restore = () => {
      const { value, checked } = own
      // On the way to a number the text is often none, such as "-" or "1.".
      const typingNumber = reporting && element.type === 'number'
      if ((value !== undefined || wasGiven) && !typingNumber) show(element, value ?? null)
      wasGiven = value !== undefined
      if (checked !== undefined && element instanceof HTMLInputElement) element.checked = checked
      reportValidity()
    }
    restorers.set(element, restore)

    element.addEventListener(reportsOnChange.test(element.type) ? 'change' : 'input', (event) => {
      reporting = true
      reportValidity()
      callHandler(own.onChange, event)
      // After the caller's store has passed the change on, which it may do in a microtask of its own.
      queueMicrotask(() => {
        for (const changed of changedWith(element)) restorers.get(changed)?.()
        reporting = false
      })
    })
    element.addEventListener('blur', restore)

    createRenderEffect(() => element.setCustomValidity?.(own.error ? String(own.error) : ''))
    // Only now are the options of a select in place.
    createEffect((started) => {
      const initial = untrack(() => own.defaultValue)
      if (!started && initial !== undefined) show(element, initial)
      // New options can hold the value, and the other two change the validity.
      void [options(), own.error, rest.disabled]
      restore()
      return true
    }, false)
    giveRef(own.ref, element)
  }

  return (
    <Box<E> is="input" {...rest} ref={control}>
      {options()}
    </Box>
  )
}

import { type JSX, Show, splitProps } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { isComposing } from '../../platform/composing'
import { autorun } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { Icon } from '../look/Icon'
import { takeFocus } from '../overlays/keptKeys'
import { Field, type FieldProps, fieldProps } from './Field'

export type InputAttributes = Omit<JSX.InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'onInput' | 'ref'>

export interface TextFieldProps extends FieldProps<string>, InputAttributes {
  icon?: IconName
  /** Shown inside the field's frame, before and after the text. */
  before?: JSX.Element
  after?: JSX.Element
  /** For names, addresses and codes: turns off autocorrect and automatic capitals. */
  verbatim?: boolean
  /** Rewrites the text as it is typed. */
  filter?: (text: string) => string
}

const verbatim = { autocapitalize: 'none', autocorrect: 'off', spellcheck: false } as const

/** Replaces the text and keeps the caret where the user is typing. */
export const rewrite = (input: HTMLInputElement, text: string) => {
  if (text === input.value) return
  const { selectionEnd, value } = input
  input.value = text
  if (selectionEnd === null) return
  const caret = Math.max(0, selectionEnd + text.length - value.length)
  input.setSelectionRange(caret, caret)
}

/** The types of field in which somebody writes what he can read there. */
const written: TextFieldProps['type'][] = [undefined, 'email', 'tel', 'url']

/** One line of text. Other attributes go to the input: `type="date"`, `placeholder`, `maxlength`. */
export const TextField = (props: TextFieldProps) => {
  const [, own, attributes] = splitProps(props, fieldProps, [
    'icon',
    'before',
    'after',
    'verbatim',
    'filter',
    'autofocus',
    'class',
  ])
  const draw = (input: HTMLInputElement) => {
    if (own.autofocus) whenDrawn(() => takeFocus(input))
    // A half-typed date reads as none, and writing that back would wipe it.
    autorun(() => {
      const text = props.value ?? ''
      if (text !== input.value) input.value = text
    })
  }
  const write = (event: Event & { currentTarget: HTMLInputElement }) => {
    const input = event.currentTarget
    const text = own.filter?.(input.value) ?? input.value
    // Rewriting what an input method is composing would garble it. On a phone that is every word until its end.
    if (text !== input.value && isComposing(event)) return
    rewrite(input, text)
    props.onChange?.(text, written.includes(props.type))
  }
  return (
    <Field of={props}>
      {(control) => (
        <>
          <Show when={own.icon}>
            {(icon) => (
              <span class="pn-input__icon">
                <Icon name={icon()} />
              </span>
            )}
          </Show>
          {own.before}
          <input
            ref={draw}
            type="text"
            class={`pn-input__element ${own.class ?? ''}`}
            // Or a date's year takes six digits.
            max={props.type === 'date' ? '9999-12-31' : undefined}
            onInput={write}
            onCompositionEnd={own.filter && write}
            {...control}
            {...(own.verbatim && verbatim)}
            {...attributes}
          />
          {own.after}
        </>
      )}
    </Field>
  )
}

import type { Component, JSX } from 'solid-js'
import type { TextColor, TextStyle } from '../styles/scales'
import type { Style } from './style'

/** A tag name, or a component that takes `className`, `style` and `ref`. */
export type ElementType = keyof HTMLElementTagNameMap | Component<never>

type Ref<E> = E | ((element: E) => void)

/** What only some elements know. A `Box` can be any of them. */
interface SpecialAttributes {
  accept?: string
  action?: string
  alt?: string
  autoComplete?: string
  checked?: boolean
  cols?: number
  colSpan?: number
  dateTime?: string
  disabled?: boolean
  download?: string
  form?: string
  href?: string
  htmlFor?: string
  max?: number | string
  maxLength?: number
  method?: string
  min?: number | string
  minLength?: number
  multiple?: boolean
  name?: string
  noValidate?: boolean
  open?: boolean
  pattern?: string
  placeholder?: string
  readOnly?: boolean
  rel?: string
  required?: boolean
  rows?: number
  rowSpan?: number
  scope?: string
  size?: number
  src?: string
  step?: number | string
  target?: string
  type?: string
  value?: string | number
}

export interface BoxProps<E extends HTMLElement = HTMLElement>
  extends Omit<JSX.HTMLAttributes<E>, 'class' | 'classList' | 'innerHTML' | 'is' | 'ref' | 'style'>,
    SpecialAttributes {
  is?: ElementType
  /** The component's own class, and the prefix of the classes that `mod-…` properties make. */
  componentClassName?: string
  className?: string
  style?: Style
  ref?: Ref<E>
  invisible?: boolean
  richText?: 'inline' | 'block'
  textColor?: TextColor
  textStyle?: TextStyle
}

/** A component's own properties, and those of a `Box` for all other names. */
export type BoxPropsWith<Own, E extends HTMLElement = HTMLElement> = Own & Omit<BoxProps<E>, keyof Own>

/** The compiler has turned `ref={variable}` into a function by the time a component sees it. */
export const giveRef = <E>(ref: Ref<E> | undefined, element: E) => {
  if (typeof ref === 'function') (ref as (element: E) => void)(element)
}

/** Calls a handler in either of Solid's forms, a function or `[function, data]`, on the event's element. */
export const callHandler = (handler: unknown, event: Event) => {
  if (typeof handler === 'function') handler.call(event.currentTarget, event)
  else if (Array.isArray(handler)) handler[0].call(event.currentTarget, handler[1], event)
}

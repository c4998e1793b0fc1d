/*
 * Makes one component for each input type: an `InputBox` with the type fixed and a class named
 * after it.
 */
import { joinClasses } from '../box/classes'
import type { ControlElement } from './Control'
import { InputBox, type InputBoxProps } from './InputBox'

/**
 * The class and the type come after the spread, so that a caller's class is joined to this one,
 * not put in its place.
 */
const typed =
  <E extends ControlElement = HTMLInputElement>(type: InputBoxProps['type']) =>
  (props: Omit<InputBoxProps<E>, 'type'>) => (
    <InputBox<E> {...props} className={joinClasses(`pnx-${type}-input`, props.className)} type={type} />
  )

export const TextInput = typed('text')
export const EmailInput = typed('email')
export const PasswordInput = typed('password')
export const SearchInput = typed('search')
export const TelephoneInput = typed('tel')
export const UrlInput = typed('url')
export const TextAreaInput = typed<HTMLTextAreaElement>('textarea')

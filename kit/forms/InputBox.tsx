/*
 * Draws an `input`, `textarea` or `select` by its `type`, alone or, with an addon, inside a label
 * that serves as the frame. `Control` looks after the value and reports the validity back, which
 * the frame shows as a class. The props are divided so that the outermost element, whichever it
 * is, gets those that hide it.
 */
import { createMemo, createSignal, type JSX, Show, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import { joinClasses } from '../box/classes'
import { useContent } from '../box/handDown'
import type { BoxProps } from '../box/props'
import { Skeleton } from '../display/Skeleton'
import { Control, type ControlElement, type ControlProps } from './Control'
import { Label } from './Label'

type InputType =
  | ('text' | 'email' | 'password' | 'search' | 'tel' | 'url' | 'number' | 'textarea' | 'select')
  | ('date' | 'datetime' | 'datetime-local' | 'month' | 'time' | 'week')
  | ('button' | 'checkbox' | 'color' | 'file' | 'hidden' | 'image' | 'radio' | 'range' | 'reset' | 'submit')

export type InputBoxProps<E extends ControlElement = HTMLInputElement> = ControlProps<E> & {
  type?: InputType
  /** Shown inside the frame, after the control. */
  addon?: JSX.Element
  placeholderVisible?: boolean
}

const Wrapper = Box.extend('pnx-input-box__wrapper', Label)
const Addon = Box.extend('pnx-input-box__addon', 'span')

export const InputBoxSkeleton = (props: BoxProps) => (
  <Box componentClassName="pnx-skeleton__input" {...props}>
    <Skeleton width="100%" />
  </Box>
)

/** The base of every text-like field: an `input`, `textarea` or `select` in the kit's frame. */
export const InputBox = <E extends ControlElement = HTMLInputElement>(props: InputBoxProps<E>) => {
  const [own, outermost, rest] = splitProps(props, ['type', 'addon', 'placeholderVisible'], ['hidden', 'invisible'])
  const addon = useContent(() => own.addon)
  const [valid, setValid] = createSignal(true)
  const type = createMemo(() => own.type ?? 'text')
  // `textarea` and `select` are elements in HTML, not input types, so they choose the tag and are
  // not passed on as the `type` attribute.
  const tag = () => (type() === 'textarea' ? 'textarea' : type() === 'select' ? 'select' : 'input')

  // Used in both branches below. When an addon comes or goes, `Show` creates a new control, so
  // text that the caller does not keep is lost. The order of the spreads matters: `form` wins over
  // the caller's props, and `onValidity` wins over both.
  const Inner = (form: Pick<BoxProps, 'hidden' | 'invisible'>) => (
    <Control<E>
      is={tag()}
      componentClassName="pnx-input-box"
      type={tag() === 'input' ? type() : undefined}
      cols={tag() === 'textarea' ? 1 : undefined}
      size={1}
      mod-type={type()}
      mod-multiple={props.multiple}
      mod-placeholder-visible={own.placeholderVisible}
      {...rest}
      {...form}
      onValidity={setValid}
    />
  )

  // `hidden` and `invisible` go to the frame if there is one, since hiding only the control would
  // leave the addon in view.
  return (
    <Show when={addon()} fallback={<Inner {...outermost} />}>
      <Wrapper
        className={joinClasses(props.disabled && 'disabled', !valid() && 'invalid', props.className)}
        {...outermost}
      >
        <Inner mod-undecorated />
        <Addon>{addon()}</Addon>
      </Wrapper>
    </Show>
  )
}

/** The bare control. */
InputBox.Input = (props: ControlProps) => <Control componentClassName="pnx-input-box" {...props} />
InputBox.Wrapper = Wrapper
InputBox.Addon = Addon
InputBox.Option = Box.extend<HTMLOptionElement>('pnx-input-box__option', 'option')
InputBox.Placeholder = Box.extend<HTMLOptionElement>('pnx-input-box__placeholder', 'option')
InputBox.Skeleton = InputBoxSkeleton

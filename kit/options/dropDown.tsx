/*
 * Supplies the state of a drop-down and the components that draw it. `shown` holds the filtered
 * options with their chosen marks, and both the cursor and the list read it, so a cursor index
 * means a row as drawn. A click or Enter goes through `onSelect` to the caller's `choose`, which
 * decides whether the list closes. Focus stays on the anchor meanwhile: its keys move the cursor,
 * and its blur hides the list.
 */
import { type Component, createEffect, createMemo, createSignal, on, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { Box } from '../box/Box'
import { joinClasses } from '../box/classes'
import { type BoxProps, type BoxPropsWith, giveRef } from '../box/props'
import { Icon } from '../display/Icon'
import { useUniqueId } from '../hooks'
import { PositionAnimated } from '../layout/Position'
import { activeOptionId, Options, type OptionsProps } from './Options'
import { type OptionEntry, useCursor } from './useCursor'

export type AnchorProps = BoxPropsWith<{ filter?: string }>

/** The focusable element of a select, unless the caller gives another. */
export const Focus = (props: AnchorProps) => {
  // `filter` is meant for anchors with a text field; passed on, it would reach the button as a
  // stray property.
  const [, rest] = splitProps(props, ['filter'])
  return (
    <Box is="button" type="button" componentClassName="pnx-select__focus" textStyle="p2" textColor="hint" {...rest} />
  )
}

export const Addon = Box.extend('pnx-select__addon')

export interface DropDownProps<Value> {
  options?: readonly OptionEntry<Value>[]
  placeholder?: string
  error?: unknown
  disabled?: boolean
  /**
   * `undefined` means no filtering at all. An empty string shows every option but still counts as
   * a filter, so an open `Select` hides its label to make room for typing.
   */
  filter?: string
  getValue?: (entry: OptionEntry<Value>) => Value
  getLabel?: (entry: OptionEntry<Value>) => string
  anchor?: Component<AnchorProps>
  renderOptions?: Component<OptionsProps<Value>>
  /** A label element can't name a select: give it one of these two. */
  'aria-label'?: string
  'aria-labelledby'?: string
}

/** What `Select` and `MultiSelect` have in common: the filtered list with its cursor, and the parts that drive it. */
export const useDropDown = <Value,>(
  props: DropDownProps<Value>,
  isChosen: (value: Value) => boolean,
  choose: (value: Value) => void,
) => {
  const listId = useUniqueId()
  // A signal, as the list is positioned by this element, which exists only after rendering.
  // `anchor` is read just when an event or `focus` needs it, so a variable will do.
  const [root, setRoot] = createSignal<HTMLElement>()
  let anchor: HTMLElement | undefined

  const filter = createMemo(() => props.filter?.toLowerCase() ?? '')
  // A chosen mark in the caller's entries is dropped and set afresh from `isChosen`. Matching
  // ignores case: `an` lets `Banana` and `ANT` through, but not `Cherry`.
  const shown = createMemo(() =>
    (props.options ?? [])
      .filter(([, label]) => !filter() || label?.toLowerCase().includes(filter()))
      .map(([value, label]): OptionEntry<Value> => (isChosen(value) ? [value, label, true] : [value, label])),
  )
  const onSelect = ([value]: OptionEntry<Value>) => choose(value)
  const [cursor, onKeyDown, onKeyUp, reset, [visibility, hide, show]] = useCursor(0, shown, onSelect)
  // The old index could lie past the end of a shorter list. Typing that differs in case alone
  // leaves `filter` equal, so the cursor then stays.
  createEffect(on(filter, reset))
  // A disabled anchor reports no blur.
  createEffect(() => props.disabled && hide())

  const isOpen = () => visibility() === 'visible'
  const focus = () => anchor?.focus()

  const Root = (own: BoxProps) => (
    <Box
      componentClassName="pnx-select"
      className={joinClasses(!!props.error && 'invalid', props.disabled && 'disabled')}
      disabled={props.disabled}
      aria-disabled={props.disabled || undefined}
      // The anchor would lose the focus, and the list close, until the click.
      onMouseDown={(event) => event.target !== anchor && event.preventDefault()}
      onClick={() => {
        // Without this check a click on the label or the arrow would open a disabled list.
        if (props.disabled) return
        focus()
        show()
      }}
      {...own}
      ref={(element) => giveRef(own.ref, setRoot(element))}
    />
  )

  // `own` is spread last, so what a select passes here wins over these defaults, handlers
  // included.
  const Anchor = (own: AnchorProps) => (
    <Dynamic
      component={props.anchor ?? Focus}
      ref={(element: HTMLElement) => (anchor = element)}
      mod-undecorated
      disabled={props.disabled}
      role="combobox"
      aria-haspopup="listbox"
      aria-expanded={isOpen()}
      aria-controls={isOpen() ? listId : undefined}
      aria-activedescendant={isOpen() ? activeOptionId(listId, cursor(), shown()) : undefined}
      aria-label={props['aria-label'] ?? props.placeholder}
      aria-labelledby={props['aria-labelledby']}
      onClick={show}
      onBlur={hide}
      onKeyDown={onKeyDown}
      onKeyUp={onKeyUp}
      {...own}
    />
  )

  const Arrow = () => (
    <Addon>
      <Icon name={isOpen() ? 'cross' : 'arrow-down'} size="20" />
    </Addon>
  )

  const List = (own: Pick<OptionsProps<Value>, 'multiple' | 'renderItem'>) => (
    <PositionAnimated visible={visibility()} anchor={root()}>
      <Dynamic
        component={props.renderOptions ?? Options<Value>}
        id={listId}
        role="listbox"
        aria-label={props['aria-label'] ?? props.placeholder}
        aria-labelledby={props['aria-labelledby']}
        filter={props.filter}
        options={shown()}
        cursor={cursor()}
        onSelect={onSelect}
        onMouseDown={(event: MouseEvent) => event.preventDefault()}
        {...own}
      />
    </PositionAnimated>
  )

  // Gives `undefined` for a value that has no entry, and falls back to the entry's own label when
  // `getLabel` is absent or returns null.
  const labelOf = (entry: OptionEntry<Value> | undefined) => entry && (props.getLabel?.(entry) ?? entry[1])

  return { Root, Anchor, Arrow, List, isOpen, hide, focus, labelOf }
}

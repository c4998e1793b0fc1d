/*
 * Draws an app's controls with the widgets of the component library. They take their loading
 * state, and where needed their value and error, from `useBlockContext`, and hand what the user
 * chose or typed to its `report`. They store none of it themselves, so the surface around them
 * decides what becomes of it. An app's element may lack many of its fields, hence the fallbacks
 * for options, placeholders and values.
 */
import {
  Button,
  Icon,
  InputBox,
  MultiSelectFiltered,
  type OptionEntry,
  Options,
  PositionAnimated,
  SelectFiltered,
  useCursor,
} from '@parlonet/quenra'
import { createMemo, createSignal } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { type ElementProps, useBlockContext } from './kitContext'
import { type BlockElement, ButtonStyle, type Value } from './model'
import { labelText, plainText } from './texts'

/**
 * An unknown or missing style gives a plain button.
 */
const getStyle = (style?: string) => ({ primary: style === ButtonStyle.PRIMARY, danger: style === ButtonStyle.DANGER })

const optionsOf = ({ options = [] }: BlockElement) =>
  options.map(({ value, text }): OptionEntry<string> => [value, labelText(text)])

/**
 * A field for one value can't show a list, so a list counts as no value.
 */
const single = (value: Value | undefined) => (Array.isArray(value) ? undefined : value)

export const UIKitButton = (props: ElementProps) => {
  const { loading, report } = useBlockContext(props)
  return (
    <Button
      small
      {...getStyle(props.element.style)}
      data-group={props.element.groupId}
      value={props.element.value}
      aria-busy={loading()}
      onClick={() => report(props.element.value ?? '')}
    >
      {plainText(props.element.text)}
    </Button>
  )
}

export const Overflow = (props: ElementProps) => {
  const { loading, report } = useBlockContext(props)
  const [anchor, setAnchor] = createSignal<HTMLElement>()
  const options = createMemo(() => optionsOf(props.element))
  // `reset` and `hide` are declared below; that works because `choose` runs on a choice, after the
  // setup.
  const choose = ([value]: OptionEntry<string>) => {
    report(value)
    reset()
    hide()
  }
  const [cursor, onKeyDown, onKeyUp, reset, [visibility, hide, show]] = useCursor(-1, options, choose)
  return (
    <>
      <Button
        ref={setAnchor}
        small
        ghost
        square
        aria-label={t('Options')}
        aria-haspopup="listbox"
        aria-expanded={visibility() === 'visible'}
        aria-busy={loading()}
        onClick={() => {
          // Some browsers don't focus a button on a click. Without the focus the keys wouldn't
          // reach the list, and no blur would hide it.
          anchor()?.focus()
          show()
        }}
        onBlur={hide}
        onKeyUp={onKeyUp}
        // On the closed menu Enter is a click: it must not choose an entry that nobody sees.
        onKeyDown={(event) => (event.key !== 'Enter' || visibility() === 'visible') && onKeyDown(event)}
      >
        <Icon name="menu" size="20" />
      </Button>
      <PositionAnimated visible={visibility()} anchor={anchor()} width="auto" placement="bottom right">
        <Options aria-label={t('Options')} options={options()} cursor={cursor()} onSelect={choose} />
      </PositionAnimated>
    </>
  )
}

const selectPlaceholder = ({ placeholder }: BlockElement) => (placeholder ? labelText(placeholder) : 'select a option')

export const StaticSelect = (props: ElementProps) => {
  const { loading, value, error, report } = useBlockContext(props)
  return (
    <div class="app-blocks__select" aria-busy={loading()}>
      <SelectFiltered<string>
        aria-label={props.label || selectPlaceholder(props.element)}
        placeholder={selectPlaceholder(props.element)}
        options={optionsOf(props.element)}
        value={single(value()) ?? null}
        error={error()}
        onChange={report}
      />
    </div>
  )
}

export const MultiStaticSelect = (props: ElementProps) => {
  const { loading, value, error, report } = useBlockContext(props)
  // The value may be one text, a list or nothing: 'a' becomes ['a'], ['a', 'b'] stays, and '' or
  // undefined gives [].
  return (
    <div class="app-blocks__select" aria-busy={loading()}>
      <MultiSelectFiltered<string>
        aria-label={props.label || selectPlaceholder(props.element)}
        placeholder={selectPlaceholder(props.element)}
        options={optionsOf(props.element)}
        value={[value() || []].flat()}
        error={error()}
        onChange={report}
      />
    </div>
  )
}

/**
 * The placeholder serves as the name for screen readers only where there is no label. The error is
 * tied to the field by an id ending in `-error`, so without an `id` the field has no description.
 */
const TypedField = (props: ElementProps & { type: 'text' | 'textarea' | 'date' }) => {
  const { loading, value, error, report } = useBlockContext(props)
  return (
    <InputBox
      type={props.type}
      rows={props.type === 'textarea' ? 6 : undefined}
      id={props.id}
      name={props.element.actionId}
      placeholder={plainText(props.element.placeholder)}
      aria-label={props.label ? undefined : plainText(props.element.placeholder)}
      aria-describedby={error() && props.id && `${props.id}-error`}
      aria-busy={loading()}
      value={single(value()) ?? ''}
      error={error()}
      onChange={(event) => report(event.currentTarget.value)}
    />
  )
}

export const PlainInput = (props: ElementProps) => (
  <TypedField {...props} type={props.element.multiline ? 'textarea' : 'text'} />
)

/**
 * The browser gives a date as 2024-05-10, and an unfinished one as an empty text.
 */
export const DatePicker = (props: ElementProps) => <TypedField {...props} type="date" />

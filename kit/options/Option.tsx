/*
 * Draws the rows of an option list. `Option` is the plain list item and turns its state into
 * modifiers and ARIA attributes; the other two rows are built on it and differ in what they put
 * before the caption. `Empty` is the text for a list without rows.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps, BoxPropsWith } from '../box/props'
import { Avatar } from '../display/Avatar'
import { CheckBox } from '../forms/toggles'
import { Flex } from '../layout/Flex'
import { Margins } from '../layout/Margins'

export type OptionProps = BoxPropsWith<{
  value?: unknown
  children?: BoxProps['children']
  /** The cursor is on it. */
  focus?: boolean | null
  /**
   * False is written out as `aria-selected`, while null and undefined leave the attribute out.
   */
  selected?: boolean | null
}>

export const Empty = () => (
  <Box is="span" textStyle="p1" textColor="hint">
    Empty
  </Box>
)

/**
 * The rest comes last, so a caller can override a modifier set here. Only a null or undefined
 * value is left out: 0 becomes '0'.
 */
export const Option = (props: OptionProps) => {
  const [own, rest] = splitProps(props, ['focus', 'selected', 'value'])
  return (
    <Box
      is="li"
      componentClassName="pnx-option"
      mod-focus={own.focus}
      mod-selected={own.selected}
      aria-selected={own.selected ?? undefined}
      value={own.value == null ? undefined : String(own.value)}
      {...rest}
    />
  )
}

const Caption = (props: BoxProps) => <Box is="span" textStyle="p1" textColor="default" {...props} />

/**
 * The check box shows the choice, so the row's own selected look is turned off; `aria-selected`
 * still follows `selected`.
 */
export const CheckOption = (props: OptionProps) => (
  <Option {...props} mod-selected={false}>
    <Margins inline="x4">
      {/* Only a picture: the row is the control. */}
      <CheckBox checked={!!props.selected} inert />
      <Caption>{props.children}</Caption>
    </Margins>
  </Option>
)

/** Its value is the address of its picture. */
export const OptionAvatar = (props: OptionProps & { children?: string }) => {
  // The value is held back from the list item, since here it serves only the picture.
  const [own, rest] = splitProps(props, ['value', 'children'])
  return (
    <Flex.Container>
      <Option {...rest}>
        <Margins inline="x4">
          <Avatar size="x20" url={String(own.value)} title={own.children} />
          <Caption>{own.children}</Caption>
        </Margins>
      </Option>
    </Flex.Container>
  )
}

/*
 * Draws an icon as an `i` whose modifiers carry the name and the size, hidden from screen readers.
 * A chevron is a `span` around such an icon, with one modifier for each direction.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'
import type { Size } from '../styles/scales'
import type { IconName } from './glyphs'

type IconSize = Size | `${Size}` | `x${Size}`

/** Without a size it goes with the text around it. */
export const Icon = (props: BoxPropsWith<{ name: IconName; size?: IconSize }>) => {
  const [own, rest] = splitProps(props, ['name', 'size'])
  return (
    <Box is="i" componentClassName="pnx-icon" aria-hidden="true" mod-name={own.name} mod-size={own.size} {...rest} />
  )
}

type ChevronProps = BoxPropsWith<{ up?: boolean; right?: boolean; down?: boolean; left?: boolean; size?: IconSize }>

export const Chevron = (props: ChevronProps) => {
  // `size` reaches only the default arrow; children given by the caller replace that arrow and
  // must bring their own size.
  const [own, rest] = splitProps(props, ['up', 'right', 'down', 'left', 'size', 'children'])
  return (
    <Box
      is="span"
      componentClassName="pnx-chevron"
      mod-up={own.up}
      mod-right={own.right}
      mod-down={own.down}
      mod-left={own.left}
      {...rest}
    >
      {own.children ?? <Icon name="arrow-down" size={own.size} />}
    </Box>
  )
}

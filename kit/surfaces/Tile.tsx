/*
 * Draws a surface whose elevation and padding become modifiers, 1 and x16 when left out, and a
 * divider built on the hr element.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'
import type { Size } from '../styles/scales'

export const Tile = (props: BoxPropsWith<{ elevation?: '0' | '1' | '2'; padding?: 'none' | `x${Size}` }>) => {
  const [own, rest] = splitProps(props, ['elevation', 'padding'])
  return (
    <Box
      componentClassName="pnx-tile"
      mod-elevation={own.elevation ?? '1'}
      mod-padding={own.padding ?? 'x16'}
      {...rest}
    />
  )
}

export const Divider = Box.extend('pnx-divider', 'hr')

/*
 * Draws a row of tabs as a `tablist` inside a box that takes the caller's props, and a tab as a
 * button that tells its state by `aria-selected` and a modifier.
 */
import { splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps, BoxPropsWith } from '../box/props'

export const TabsItem = (props: BoxPropsWith<{ active?: boolean }, HTMLButtonElement>) => {
  const [own, rest] = splitProps(props, ['active'])
  // A missing `active` has to read as false here, not leave the attribute out.
  return (
    <Box
      is="button"
      componentClassName="pnx-tabs__item"
      role="tab"
      aria-selected={!!own.active}
      mod-active={own.active}
      {...rest}
    />
  )
}

/** Keeps no state: the caller says which item is active. */
export const Tabs = (props: BoxProps) => (
  <Box componentClassName="pnx-tabs" {...props}>
    <Box componentClassName="pnx-tabs__wrapper" role="tablist">
      {props.children}
    </Box>
  </Box>
)

Tabs.Item = TabsItem

/*
 * Draws a notice with an icon, an optional heading and its content; the type picks both the icon
 * and the modifier, and falls back to info.
 */
import { type JSX, Show, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import { useContent } from '../box/handDown'
import type { BoxPropsWith } from '../box/props'
import { Icon } from '../display/Icon'

/**
 * The keys double as the permitted values of the type prop, so adding an entry here also widens
 * what callers may pass.
 */
const icons = { info: 'info-circled', success: 'checkmark-circled', warning: 'warning', danger: 'ban' } as const

export const Callout = (props: BoxPropsWith<{ type?: keyof typeof icons; title?: JSX.Element }>) => {
  const [own, rest] = splitProps(props, ['type', 'title', 'children'])
  const title = useContent(() => own.title)
  const type = () => own.type ?? 'info'
  return (
    <Box is="section" componentClassName="pnx-callout" mod-type={type()} {...rest}>
      <Icon name={icons[type()]} size="20" />
      <Box componentClassName="pnx-callout__wrapper">
        <Show when={title()}>
          <Box is="h1" componentClassName="pnx-callout__title">
            {title()}
          </Box>
        </Show>
        <Box componentClassName="pnx-callout__children">{own.children}</Box>
      </Box>
    </Box>
  )
}

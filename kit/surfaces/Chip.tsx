/*
 * Draws a chip as one button around an optional picture, text and cross, and a wrapper for several
 * chips. The handler decides how the chip behaves: it is bound to the click, and without one the
 * button is disabled and the cross left out. The picture and the cross are components that a
 * caller can swap, drawn through Dynamic.
 */
import { type Component, mergeProps, Show, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { Box } from '../box/Box'
import { useContent } from '../box/handDown'
import type { BoxPropsWith } from '../box/props'
import { Avatar } from '../display/Avatar'
import { Icon } from '../display/Icon'
import { Flex, type FlexContainerProps } from '../layout/Flex'
import { Margins } from '../layout/Margins'

type ChipProps = BoxPropsWith<
  {
    thumbUrl?: string
    /**
     * Null leaves the picture out even when thumbUrl is set.
     */
    Thumb?: Component<{ url: string }> | null
    Remove?: Component | null
    onClick?: (event: MouseEvent) => void
    /** Stands in for a missing `onClick`, and runs on the click too. */
    onMouseDown?: (event: MouseEvent) => void
  },
  HTMLButtonElement
>

const defaults = {
  Thumb: (props: { url: string }) => <Avatar size="x20" url={props.url} />,
  Remove: () => <Icon name="cross" size="16" />,
}

/** One button as a whole. Without a handler it is disabled and shows no cross. */
export const Chip = (props: ChipProps) => {
  // The defaults come first so that the caller's props win. mergeProps passes over undefined, so
  // it takes null or another component to replace a default.
  const [own, rest] = splitProps(mergeProps(defaults, props), [
    'children',
    'thumbUrl',
    'Thumb',
    'Remove',
    'onClick',
    'onMouseDown',
  ])
  const text = useContent(() => own.children)
  // With both handlers given, onClick is the one that is bound.
  const handler = () => own.onClick ?? own.onMouseDown
  return (
    <Flex.Container>
      <Box is="button" componentClassName="pnx-chip" type="button" disabled={!handler()} onClick={handler()} {...rest}>
        <Margins all="x4">
          <Show when={own.Thumb && own.thumbUrl}>{(url) => <Dynamic component={own.Thumb!} url={url()} />}</Show>
          <Show when={text()}>
            <Flex.Item shrink={1}>
              <Box is="span" componentClassName="pnx-chip__text" textStyle="p1" textColor="default">
                {text()}
              </Box>
            </Flex.Item>
          </Show>
          <Show when={own.Remove && handler()}>
            <Box>
              <Dynamic component={own.Remove!} />
            </Box>
          </Show>
        </Margins>
      </Box>
    </Flex.Container>
  )
}

/** Lays chips out in a wrapping row. */
Chip.Wrapper = (props: BoxPropsWith<Pick<FlexContainerProps, 'alignItems' | 'wrap'>>) => {
  // The flex container takes alignItems and wrap, so they are split off before the remaining props
  // go to the inner Box.
  const [own, rest] = splitProps(props, ['alignItems', 'wrap', 'children'])
  return (
    <Margins all="neg-x4">
      <Flex.Container alignItems={own.alignItems ?? 'center'} wrap={own.wrap ?? 'wrap'}>
        <Box componentClassName="pnx-chip__wrapper" {...rest}>
          <Flex.Item shrink={1}>
            <Margins all="x4">{own.children}</Margins>
          </Flex.Item>
        </Box>
      </Flex.Container>
    </Margins>
  )
}

/*
 * Builds the frame of a dialog and the parts that go into it, and gathers them with the stack
 * under `Modal`. The parts are mostly layout wrappers around a `Box`: a wrapper adds its classes
 * to the next `Box` below it, so moving one in the nesting changes which element it acts on.
 */
import { type ParentProps, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps } from '../box/props'
import { Avatar, type AvatarProps } from '../display/Avatar'
import { Icon } from '../display/Icon'
import { Flex } from '../layout/Flex'
import { Margins } from '../layout/Margins'
import { Scrollable } from '../layout/Scrollable'
import { Button, type ButtonProps } from '../surfaces/Button'
import { Tile } from '../surfaces/Tile'
import { ModalBackdrop, ModalContainer, ModalPortal, ModalStack } from './Stack'

/**
 * The negative margin of the row takes back the margin around each child at the outer edges, so
 * the children line up with the header while a gap stays between them.
 */
export const ModalHeader = (props: BoxProps) => (
  <Margins all="x32">
    <Box is="header" {...props}>
      <Margins all="neg-x8">
        <Flex.Container alignItems="center" wrap="no-wrap">
          <Box>
            <Margins all="x8">{props.children}</Margins>
          </Box>
        </Flex.Container>
      </Margins>
    </Box>
  </Margins>
)

/**
 * The size comes before the spread, so a caller can give another.
 */
export const ModalThumb = (props: AvatarProps) => <Avatar size="x32" {...props} />

export const ModalTitle = (props: BoxProps) => (
  <Flex.Item grow={1} shrink={1}>
    <Box componentClassName="pnx-modal__title" textColor="default" textStyle="h1" {...props} />
  </Flex.Item>
)

/**
 * `shrink={0}` keeps the button whole beside a long title, which does shrink. A caller can replace
 * the label, for instance to translate it, but not the icon, as the children written here win over
 * those in the props.
 */
export const ModalClose = (props: ButtonProps) => (
  <Flex.Item shrink={0}>
    <Button small ghost aria-label="Close" {...props}>
      <Icon name="cross" size="x24" />
    </Button>
  </Flex.Item>
)

/**
 * The outer `Box` is the one that scrolls. The caller's props, `ref` included, go to the wrapper
 * inside it, so they can't be used to read or set the scroll position.
 */
export const ModalContent = (props: BoxProps) => (
  <Scrollable vertical>
    <Box componentClassName="pnx-modal__content">
      <Margins inline="x32">
        <Box componentClassName="pnx-modal__content-wrapper" {...props} />
      </Margins>
    </Box>
  </Scrollable>
)

/**
 * Passes on nothing but the children.
 */
export const ModalFooter = (props: ParentProps) => (
  <Margins all="x32">
    <Box componentClassName="pnx-modal__footer">{props.children}</Box>
  </Margins>
)

/** Only the frame, shown by `open`: whoever shows it sees to the focus and the keys. Its `ref` gets the inner tile. */
export const Modal = (props: BoxProps) => {
  // What isn't split off goes to the `dialog` element, `open` among it, without which the browser
  // doesn't show it.
  const [inner, rest] = splitProps(props, ['children', 'ref'])
  return (
    <Flex.Container>
      <Box is="dialog" componentClassName="pnx-modal" {...rest}>
        <Flex.Item grow={1}>
          <Flex.Container direction="column">
            <Tile elevation="2" padding="none" className="pnx-modal__inner" {...inner} />
          </Flex.Container>
        </Flex.Item>
      </Box>
    </Flex.Container>
  )
}

Modal.Header = ModalHeader
Modal.Thumb = ModalThumb
Modal.Title = ModalTitle
Modal.Close = ModalClose
Modal.Content = ModalContent
Modal.Footer = ModalFooter
Modal.Backdrop = ModalBackdrop
Modal.Container = ModalContainer
Modal.Portal = ModalPortal
Modal.Stack = ModalStack

/*
 * Draws the same 400 rows through `Box` with its wrappers and as plain JSX, and returns what
 * `sideBySide` makes of the two. Both go through `drawn` into one host, and their markup has to
 * match before they are compared.
 */
import { Box, Flex, Margins } from '@parlonet/quenra'
import { type Component, For } from 'solid-js'
import { render } from 'solid-js/web'
import { figure, sideBySide } from '../../tools/figures'

/**
 * Each row has four boxes, the outer one, the span, the hint and the button, so 400 rows make the
 * 1,600 of the title.
 */
const rows = Array.from({ length: 400 }, (_, index) => `Setting ${index}`)

const InBoxes = (props: { name: string }) => (
  <Margins block="x4">
    <Flex.Container alignItems="center">
      <Box>
        <Flex.Item grow={1}>
          <Box is="span" textStyle="p2">
            {props.name}
          </Box>
        </Flex.Item>
        <Margins inline="x8">
          <Box textColor="hint">Changed</Box>
          <Box is="button">Reset</Box>
        </Margins>
      </Box>
    </Flex.Container>
  </Margins>
)

/**
 * Class order counts here, because the markup is compared as a string.
 */
const Plain = (props: { name: string }) => (
  <div class="pnx-box pnx-box--mb-x4 pnx-box--flex pnx-box--flex-items-center">
    <span class="pnx-box pnx-box--text-style-p2" style="flex-grow: 1;">
      {props.name}
    </span>
    <div class="pnx-box pnx-box--text-color-hint pnx-box--mi-x8">Changed</div>
    {/* biome-ignore lint/a11y/useButtonType: the same element as the box draws */}
    <button class="pnx-box pnx-box--mi-x8">Reset</button>
  </div>
)

figure('1,600 boxes in wrappers, to the same elements in plain JSX', 3, () => {
  const host = document.body.appendChild(document.createElement('div'))
  // Keeps the style sheet in the page for both.
  const release = render(() => <Box />, document.createElement('div'))
  // Reads before removing the rows, so that the next draw starts with an empty host.
  const drawn = <Result,>(Row: Component<{ name: string }>, read: () => Result) => {
    const remove = render(() => <For each={rows}>{(name) => <Row name={name} />}</For>, host)
    const result = read()
    remove()
    return result
  }
  // The compiler writes styles without spaces.
  const markup = () => host.innerHTML.replace(/[ ;]/g, '')
  if (drawn(InBoxes, markup) !== drawn(Plain, markup)) throw new Error('The two draw different elements')

  // Drawn means laid out.
  const layOut = () => host.getBoundingClientRect()
  // Reading the rectangle forces the layout inside the compared function.
  const ratio = sideBySide(
    () => drawn(InBoxes, layOut),
    () => drawn(Plain, layOut),
  )
  release()
  host.remove()
  return ratio
})

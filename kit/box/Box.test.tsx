/*
 * Draws boxes in a browser page and checks what reaches the DOM: the shared style sheet, class
 * strings, inline styles, listeners and computed sizes. Several tests change a signal after
 * drawing, to show that a box is updated in place. The first test counts style sheets from zero,
 * so it needs a page in which no box is left.
 */
import { Box, Button, ButtonGroup, Flex, Icon, Margins, TextInput } from '@parlonet/quenra'
import { createSignal, For } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { all, one } from '../testing/find'

const sheets = () => all('style').filter((style) => style.textContent.includes('.pnx-box--invisible')).length

test('the style sheet is in the page from the first box to the last', () => {
  expect(sheets()).toBe(0)
  const [boxes, setBoxes] = createSignal(['first', 'second'])
  draw(() => <For each={boxes()}>{() => <Box />}</For>)
  expect(sheets()).toBe(1)
  // `For` keeps the row of a value that stays, so only the box of `first` goes and the sheet still
  // has a user.
  setBoxes(['second'])
  expect(sheets()).toBe(1)
  setBoxes([])
  expect(sheets()).toBe(0)
  draw(() => <Box />)
  expect(sheets()).toBe(1)
})

test('properties become classes in a fixed order, and no attributes', () => {
  draw(() => (
    <Margins all="x8" blockEnd="neg-x4">
      <Flex.Container direction="column">
        <Box
          className="own"
          componentClassName="card"
          mod-small
          mod-square={false}
          mod-level="0"
          mod-count={0}
          textStyle="p1"
          textColor="hint"
          richText="inline"
          invisible
        />
      </Flex.Container>
    </Margins>
  ))
  // `modifier` skips falsy values, so `mod-count={0}` leaves no class, while the string `"0"` is
  // truthy and gives `card--level-0`. Wrapper classes follow the component's, and `className`
  // comes last.
  expect(one('.card').outerHTML).toBe(
    '<div class="pnx-box pnx-box--invisible pnx-box--inline pnx-box--text-color-hint pnx-box--text-style-p1 ' +
      'card card--small card--level-0 pnx-box--m-x8 pnx-box--mbe-neg-x4 pnx-box--flex pnx-box--flex-column own"></div>',
  )
})

test('a wrapper reaches the next box on every branch, and nothing inside it', () => {
  draw(() => (
    <Margins inline="x4">
      <Box id="first">
        <Box />
      </Box>
      <p>
        <Box id="second" />
      </p>
      <TextInput addon={<Icon name="at" />} />
      <ButtonGroup id="group">
        <Button id="item">
          <Icon name="at" />
        </Button>
      </ButtonGroup>
    </Margins>
  ))
  // A box without an id is listed by its tag, so `label` is the one that `TextInput` draws. The
  // plain `p` lets the margin through, but the box within `first` and the icons get none.
  expect(all('.pnx-box--mi-x4').map((box) => box.id || box.localName)).toEqual(['first', 'second', 'label', 'group'])
  expect(all('.pnx-button-group__item')).toEqual([one('#item')])
})

test('a changed wrapper keeps the focus and the typed text', async () => {
  const [wide, setWide] = createSignal(false)
  draw(() => (
    <Margins all={wide() ? 'x16' : 'x4'}>
      <Flex.Item grow={wide() ? 1 : undefined}>
        <TextInput />
      </Flex.Item>
    </Margins>
  ))
  // The typed text lives only in the DOM element, so an input built anew would lose it along with
  // the focus.
  await userEvent.type(one('input'), 'half')
  setWide(true)
  expect(document.activeElement).toMatchObject({ value: 'half', style: { flexGrow: '1' } })
  expect(one('input')).toHaveClass('pnx-box--m-x16')
  setWide(false)
  expect(one('input').style.cssText).toBe('')
})

test('style takes camel case and numbers, and a box has the last word over its wrappers', () => {
  draw(() => (
    <Flex.Item order={5} basis={10}>
      <Flex.Item grow={1} shrink={2}>
        <Box style={{ flexShrink: 0, maxHeight: 40, zIndex: 2, '--ownValue': 3 }} />
      </Flex.Item>
    </Flex.Item>
  ))
  // The nearer `Flex.Item` replaces the outer one, so `order` and `basis` are gone. The box's own
  // shrink of 0 beats the wrapper's 2, and 40 gains a unit where `zIndex` does not.
  expect(one('.pnx-box').style.cssText).toBe(
    'flex-grow: 1; flex-shrink: 0; max-height: 40px; z-index: 2; --ownValue: 3;',
  )
})

test('handlers are native and follow their property', () => {
  const [outer, first, second] = [vi.fn(), vi.fn((event: Event) => event.stopPropagation()), vi.fn()]
  const [swapped, setSwapped] = createSignal(false)
  draw(() => <Box onClick={swapped() ? [second, 'data'] : first} />)
  one('.pnx-box').parentElement!.addEventListener('click', outer)
  one('.pnx-box').click()
  // A handler delegated to the document would run after this parent's listener, too late to stop
  // the event.
  expect(outer).not.toHaveBeenCalled()
  setSwapped(true)
  one('.pnx-box').click()
  // Still one call after the second click, so the swap has removed the old listener.
  expect(first).toHaveBeenCalledOnce()
  expect(second).toHaveBeenCalledExactlyOnceWith('data', expect.any(Event))
})

// A block side shows beside `all` only when it is larger: x4 under x8 leaves 8px, x8 over x4 gives
// 8px on top. An inline side wins even when smaller, and in `rtl` its start is the right, the
// second of the four values.
test.each([
  [{ all: 'x8', blockStart: 'x4' }, 'ltr', '8px'],
  [{ all: 'x4', blockStart: 'x8' }, 'ltr', '8px 4px 4px'],
  [{ all: 'none', blockEnd: 'x16' }, 'ltr', '0px'],
  [{ inline: 'x8', inlineStart: 'x4' }, 'ltr', '0px 8px 0px 4px'],
  [{ inline: 'x8', inlineStart: 'x4' }, 'rtl', '0px 4px 0px 8px'],
  [{ block: 'neg-x1120' }, 'ltr', '-1120px 0px'],
  [{ block: -4 }, 'ltr', '-4px 0px'],
] as const)('margins %j in %s', (margins, dir, expected) => {
  draw(() => (
    <Margins {...margins}>
      <Box dir={dir} />
    </Margins>
  ))
  expect(getComputedStyle(one('.pnx-box')).margin).toBe(expected)
})

test('a token assigned on an ancestor replaces its default there', () => {
  draw(() => (
    <>
      <Button>Save</Button>
      <div style={{ '--pnx-sizes-x40': '60px' }}>
        <Button>Save</Button>
      </div>
    </>
  ))
  // The custom property inherits, so only the button inside the `div` grows from 40 to 60 pixels.
  expect(all('button').map((button) => button.offsetHeight)).toEqual([40, 60])
})

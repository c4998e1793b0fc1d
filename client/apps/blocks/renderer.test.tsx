/*
 * Draws blocks through the message and the dialog renderer and checks what a user would find
 * there. The cases cover rows with many actions, malformed input, the size of pictures and the
 * values of fields across an update. Where a test needs a surface, it provides its own through the
 * context, so no app or server takes part.
 */
import { createSignal } from 'solid-js'
import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { BlockBuilder } from './BlockBuilder'
import { kitContext } from './kitContext'
import type { Block } from './model'
import { UiKitMessage, UiKitModal } from './renderer'
import { createViewValues } from './viewValues'

const text = (text: string) => ({ type: 'plain_text', text })
const labels = (place: Element) => [...place.querySelectorAll('button')].map((button) => button.textContent)

test('a row shows five actions until asked for more, and a failed action stops waiting', async () => {
  const builder = new BlockBuilder('app')
  // Six buttons are one more than a row shows at first. Each value is 2000 characters long and has
  // to arrive uncut.
  const elements = [...'abcdef'].map((name) => builder.newButtonElement({ text: text(name), value: name.repeat(2000) }))
  const blocks = builder.addActionsBlock({ blockId: 'row', elements }).getBlocks()
  const action = vi.fn(() => Promise.reject(new Error('refused')))
  const place = draw(() => (
    <kitContext.Provider value={{ action }}>
      <UiKitMessage blocks={blocks} />
    </kitContext.Provider>
  ))
  expect(labels(place)).toEqual([...'abcde', 'Show more...'])
  // Index 5 is "Show more..." here; after the click the same index is the button "f".
  place.querySelectorAll('button')[5].click()
  expect(labels(place)).toEqual([...'abcdef'])

  const last = place.querySelectorAll('button')[5]
  await expect.poll(() => document.activeElement).toBe(last)
  last.click()
  expect(action).toHaveBeenCalledWith({
    appId: 'app',
    blockId: 'row',
    actionId: elements[5].actionId,
    value: 'f'.repeat(2000),
  })
  expect(last.ariaBusy).toBe('true')
  await expect.poll(() => last.ariaBusy).toBe('false')
})

test('a message draws what it can of malformed blocks, and no markup or fields', () => {
  // Turning this object into a string throws, because its `toString` is no function, and
  // `nodeType` makes it look like a DOM node.
  const bad = { toString: 1, nodeType: 1 }
  const blocks = [
    null,
    { type: bad },
    { type: 'context', blockId: bad, elements: [{ type: bad }, null] },
    { type: 'image', imageUrl: bad, altText: bad },
    { type: 'actions', elements: [{ type: 'button', actionId: bad, value: bad, initialValue: [bad] }] },
    { type: 'constructor' },
    { type: 'input', element: { type: 'plain_text_input', actionId: 'a' } },
    { type: 'actions', elements: 'none' },
    { type: 'section', text: { type: 'mrkdwn', text: '<img src=x>' }, fields: [7, { text: {} }], accessory: {} },
    { type: 'context', elements: [text('<b>'), { type: 'button' }] },
  ] as Block[]
  const place = draw(() => <UiKitMessage blocks={blocks} />)
  // The words come from four places: "loading" from the picture without a usable address, the tag
  // as plain letters from the section, then "<b>" and the type of the button from the context
  // line.
  expect(place.textContent).toBe('loading<img src=x><b>button')
  expect(place.querySelector('img[src], b, input')).toBeNull()
})

// The longer side is held to 360 and the other follows: 800 by 400 shrinks to 360 by 180, while
// 200 by 100 is not enlarged.
test.each([
  [800, 400, 360, 180],
  [300, 600, 180, 360],
  [200, 100, 200, 100],
])('a picture of %i by %i shows at %i by %i', async (width, height, ...shown) => {
  const imageUrl = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`
  const place = draw(() => <UiKitMessage blocks={[{ type: 'image', imageUrl }]} />)
  expect(place.textContent).toBe('loading')
  const image = place.querySelector('img')!
  await expect.poll(() => [image.offsetWidth, image.offsetHeight]).toEqual(shown)
})

test('after an update each field has its own value and its element, and new ones are sent', () => {
  const field = (actionId: string, blockId: string, initialValue?: string): Block => ({
    type: 'input',
    blockId,
    element: { type: 'plain_text_input', actionId, initialValue },
  })
  const [blocks, setBlocks] = createSignal([field('a', 'first', 'old')])
  const values = createViewValues()
  values.seed(blocks())
  const place = draw(() => (
    <kitContext.Provider value={{ action: async () => {}, state: values.set, fieldValue: values.get }}>
      <UiKitModal blocks={blocks()} />
    </kitContext.Provider>
  ))
  const typedIn = place.querySelector('input')!
  // Emptied on purpose: an empty string is a value too, and must not give way to the initial
  // "old".
  typedIn.value = ''
  typedIn.dispatchEvent(new Event('input'))

  // The setter returns the new blocks, so the view is updated before its values are seeded. Field
  // "a" moves from the first block to the second.
  values.seed(setBlocks([field('b', 'first', 'new'), field('a', 'second', 'old'), field('c', 'third', '')]))
  const inputs = [...place.querySelectorAll('input')]
  expect(inputs.map(({ value }) => value)).toEqual(['new', '', ''])
  expect(inputs[1]).toBe(typedIn)
  // "a" is filed under its new block with the emptied value. "c", whose initial value is empty and
  // which nobody touched, is absent.
  expect(values.state()).toEqual({ first: { b: 'new' }, second: { a: '' } })
})

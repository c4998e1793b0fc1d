/*
 * Types with real key presses and checks who receives them after a click: the field that opens,
 * nobody, or the text the user was already in. The textarea is where the user was, and the button
 * is what he clicks. `clickOpener` starts the wait for a field and returns the function that ends
 * it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { callbacks } from '../../foundation/hooks'
import { startPageKeys } from '../document/pageKeys'
import { awaitField, takeFocus } from './keptKeys'
import { modal } from './modal'

startPageKeys()

const add = <N extends 'textarea' | 'input' | 'button'>(name: N) =>
  document.body.appendChild(document.createElement(name))

let room: HTMLTextAreaElement
let opener: HTMLButtonElement
// Looks up `room` when it runs, so one registration serves the new textarea of each test.
callbacks.add('focus-composer', () => room.focus())

beforeEach(() => {
  room = add('textarea')
  opener = add('button')
  opener.textContent = 'Open'
})

afterEach(async () => {
  // The listeners and the kept keys outlive a test. A press on the bare page ends the keeping, so
  // nothing leaks into the next one.
  await page.elementLocator(document.body).click({ position: { x: 1, y: 1 } })
  document.body.replaceChildren()
})

/** A press on a button beside the room's box, which leaves the focus in it. */
const clickOpener = async () => {
  room.focus()
  let arrive!: () => void
  opener.onmousedown = (event) => event.preventDefault()
  opener.onclick = () => (arrive = awaitField())
  await page.elementLocator(opener).click()
  return arrive
}

test('what is typed after a click waits for the field that the click opens, with each Enter in its place', async () => {
  await clickOpener()
  // Enter stores "one" and the key event and empties the box. The rest, with "i" deleted, leaves
  // "two" in it.
  await userEvent.keyboard('one{Enter}twi{Backspace}o')
  const field = add('input')
  const sent: string[] = []
  field.onkeydown = ({ key }) => {
    // Cuts off what was sent before. At the replayed Enter the field holds only "one", since "two"
    // is typed after it.
    if (key === 'Enter') sent.push(field.value.slice(sent.join('').length))
  }
  takeFocus(field)
  await expect.poll(() => field.value).toBe('onetwo')
  expect(sent).toEqual(['one'])
  await userEvent.keyboard('!')
  expect(field.value).toBe('onetwo!')
  expect(room.value).toBe('')
})

test('without a field the whole sentence is dropped, and the next one is written where the user was', async () => {
  const arrive = await clickOpener()
  await userEvent.keyboard('my ')
  // Ends the wait for a field, but "my " has begun a sentence, which is kept until the pause, so
  // "salary" is swallowed too.
  arrive()
  await userEvent.keyboard('salary{Enter}')
  await expect.poll(() => document.activeElement, { timeout: 3000 }).toBe(room)
  await userEvent.keyboard('soup')
  expect(room.value).toBe('soup')
})

test('whoever has clicked nothing since he began to write keeps his keys', async () => {
  room.focus()
  await userEvent.keyboard('half a ')
  awaitField()
  takeFocus(add('input'))
  await userEvent.keyboard('sentence')
  expect(room.value).toBe('half a sentence')
})

test('whoever has clicked into a text keeps the focus when something comes late', async () => {
  await clickOpener()
  await page.elementLocator(room).click()
  takeFocus(add('input'))
  await userEvent.keyboard('soup')
  expect(room.value).toBe('soup')
})

test('whoever presses Enter before a question shows, and goes on, confirms it as soon as it does', async () => {
  const confirmed = vi.fn()
  const arrive = await clickOpener()
  await userEvent.keyboard('{Enter}')
  modal.open({ title: 'Sure?' }, confirmed)
  arrive()
  // The presses come 300 ms apart, less than the pause of 1000 ms. They still get through, because
  // an Enter alone doesn't begin a sentence.
  for (let press = 0; press < 3; press++) {
    await new Promise((resolve) => setTimeout(resolve, 300))
    await userEvent.keyboard('{Enter}')
  }
  expect(confirmed).toHaveBeenCalledOnce()
})

test('a question takes no space or Enter that belongs to a text', async () => {
  const confirmed = vi.fn()
  modal.open({ title: 'Sure?' }, confirmed)
  const send = page.getByRole('button', { name: 'Send' })
  await expect.element(send).toHaveFocus()
  // On a focused button, the spaces and the Enter would press it. Here they belong to the sentence
  // that "t" began.
  await userEvent.keyboard('thanks a lot{Enter}')
  expect(confirmed).not.toHaveBeenCalled()
  await expect.poll(() => document.activeElement, { timeout: 3000 }).toBe(send.element())
  await userEvent.keyboard('{Enter}')
  expect(confirmed).toHaveBeenCalledOnce()
})

test('what is typed at a question that has just been answered reaches what opens next with its first letter', async () => {
  const dialog = modal.open({ title: 'Sure?' })
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  await userEvent.keyboard('soup')
  dialog.close()
  const field = add('input')
  // The sentence outlives the dialog it was typed at, and goes to the first new field.
  takeFocus(field)
  await expect.poll(() => field.value).toBe('soup')
})

/*
 * Checks in a real browser how the keyboard moves through a list of messages. The tests draw
 * messages, press keys and look at where the focus lands, with a button after the list as the
 * place outside it.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { draw, find, list } from '../../testing/messageList'
import { startRowKeys } from './rowKeys'

// The listeners sit on the document, so one call serves both tests, whatever they draw.
startRowKeys()

test('Tab stops only in the newest message, or in the one that the arrow keys have led to', async () => {
  const msg = 'See https://a.example'
  draw({ msg }, { _id: 'two', msg }, { _id: 'three', msg, u: { _id: 'me', username: 'me' } })
  const box = document.createElement('button')
  list.after(box)

  /** Presses a key until the focus has left the list, and returns the messages and controls that it stopped at. */
  const stops = async (keys: string) => {
    const passed: string[] = []
    // The limit ends the loop even if the focus never leaves the list.
    for (let presses = 0; presses < 20; presses++) {
      await userEvent.keyboard(keys)
      const focused = document.activeElement!
      if (!list.contains(focused)) break
      passed.push(focused.id || `${focused.closest('li')!.id} ${focused.tagName}`)
    }
    return passed
  }

  box.focus()
  // Going backwards from the button, the newest message is entered at its last control, and the
  // row itself comes last.
  expect(await stops('{Shift>}{Tab}{/Shift}')).toEqual(['three A', 'three BUTTON', 'three BUTTON', 'three'])
  find('#three')!.focus()
  await userEvent.keyboard('{ArrowUp}{ArrowUp}')
  expect(await stops('{Tab}')).toEqual(['one BUTTON', 'one BUTTON', 'one A'])
  expect(document.activeElement).toBe(box)
  box.remove()
})

test('a mention is a stop like any other link, and Enter follows it', async () => {
  draw({ msg: 'Ask @here' }, { _id: 'two', msg: 'Ask @all' })
  const box = document.createElement('button')
  list.after(box)
  const followed: unknown[] = []
  list.addEventListener('click', ({ target }) => followed.push((target as Element).closest('li')!.id), { once: true })
  find('#two')!.focus()
  // The arrow leads from "two" to "one"; two tabs pass its buttons and the third reaches the
  // mention.
  await userEvent.keyboard('{ArrowUp}{Tab}{Tab}{Tab}{Enter}')
  expect(followed).toEqual(['one'])
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(box)
  box.remove()
})

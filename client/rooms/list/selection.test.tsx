/*
 * Clicks through five drawn messages and checks after each click that the ids kept in the session
 * are those of the rows marked as selected. The selection is created in a Solid root, and
 * disposing of that root stands for closing the panel, as it runs the cleanup.
 */
import { createRoot } from 'solid-js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { draw, find, list } from '../../../testing/messageList'
import { flush } from '../../platform/reactivity'
import { createMessageSelection } from './selection'

vi.mock('../history/shownMessages', () => ({ shownMessages: (rid: string) => ({ rid }) }))

test('clicks toggle messages and ranges, until the panel has gone', () => {
  // Only rows below `#chat-window-room .messages-box` are taken for this room's, so the list needs
  // this parent and class before a click counts.
  const room = Object.assign(document.createElement('div'), { id: 'chat-window-room' })
  list.className = 'messages-box'
  document.body.appendChild(room).append(list)
  onTestFinished(() => room.replaceWith(list))
  draw(...[...'abcde'].map((_id) => ({ _id })))
  // Such as what opens a picture.
  const opened = vi.fn()
  document.addEventListener('click', opened, true)
  const [selection, closePanel] = createRoot((dispose) => [createMessageSelection('room'), dispose] as const)

  const click = (id: string, shiftKey = false) => {
    find(`#${id} .body`)!.dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey }))
    flush()
    const marked = Array.from(list.querySelectorAll('.selected'), ({ id }) => id)
    expect([...selection.getSelectedMessages()].sort()).toEqual(marked)
    return marked.join('')
  }

  expect(click('d')).toBe('d')
  expect(click('a', true)).toBe('abcd')
  expect(click('b', true)).toBe('bcd')
  expect(click('b')).toBe('cd')
  // The plain click on b settled b, c and d before it took b away. The range b to d therefore adds
  // nothing new, and all of it is removed.
  expect(click('d', true)).toBe('')
  selection.resetSelection()
  expect(click('e', true)).toBe('e')
  expect(opened).not.toHaveBeenCalled()
  closePanel()
  expect(click('a')).toBe('')
})

import { beforeEach, expect, test, vi } from 'vitest'
import { draw, find, list } from '../../../testing/messageList'
import { flush } from '../../platform/reactivity'
import { instanceOf } from '../../platform/templates'
import { MessageAction } from './MessageAction'
import { startMessageActions } from './MessageActions'

startMessageActions()

const done: string[] = []
const button = {
  icon: 'star' as const,
  label: 'Star',
  action(this: { msg: { _id: string } }) {
    done.push(this.msg._id)
  },
}

beforeEach(() => {
  MessageAction.resetButtons()
  done.length = 0
})

const ids = (...question: Parameters<typeof MessageAction.getButtons>) =>
  MessageAction.getButtons(...question).map(({ id }) => id)

test('actions are offered in their order, where and when they fit', () => {
  expect(MessageAction.addButton({ ...button, id: '' })).toBe(false)
  MessageAction.addButton({ ...button, id: 'last', order: 9 })
  MessageAction.addButton({ ...button, id: 'first', order: 1, context: ['starred'] })
  MessageAction.addButton({ ...button, id: 'beside', group: 'message' })
  MessageAction.addButton({ ...button, id: 'never', order: 5, condition: () => false })
  expect(ids()).toEqual(['beside', 'first', 'never', 'last'])
  draw({})
  const { data } = instanceOf(find('.message'))!
  expect(ids(data)).toEqual(['beside', 'last'])
  expect(ids(data, 'starred', 'menu')).toEqual(['first', 'last'])
  MessageAction.updateButton('never', { condition: undefined })
  MessageAction.removeButton('last')
  expect(ids(data, 'message', 'menu')).toEqual(['never'])
})

const menuItem = () => document.querySelector<HTMLElement>('.pn-popover [data-type="message-action"]')

test('a message under the pointer or the focus has its buttons and its menu, a notice has none', () => {
  MessageAction.addButton({ ...button, id: 'star', group: 'message' })
  MessageAction.addButton({ ...button, id: 'pin' })
  draw({}, { _id: 'two' }, { _id: 'notice', t: 'uj' })
  // Keyboard focus enters at the newest message.
  expect(Array.from(list.querySelectorAll<HTMLElement>('.message'), ({ tabIndex }) => tabIndex)).toEqual([-1, -1, 0])
  find('#one .body')!.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }))
  find('[data-message-action="star"]')!.click()
  expect(done).toEqual(['one'])

  find('#one')!.focus()
  find('#one')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }))
  expect(document.activeElement?.id).toBe('two')
  find('#two .message-actions__menu')!.click()
  flush()
  menuItem()!.click()
  expect(done).toEqual(['one', 'two'])
  expect(menuItem()).toBeNull()

  find('#notice')!.focus()
  expect(find('#notice .message-actions')).toBeNull()
})

test('a finger that rests on a message opens its menu, one that moves does not', async () => {
  vi.useFakeTimers()
  MessageAction.addButton({ ...button, id: 'pin' })
  draw({})
  const touch = (type: string) =>
    find('.body')!.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true }))
  touch('touchstart')
  touch('touchmove')
  vi.advanceTimersByTime(500)
  expect(menuItem()).toBeNull()
  touch('touchstart')
  vi.advanceTimersByTime(500)
  expect(menuItem()).not.toBeNull()
  // The click that would follow might open a link.
  expect(touch('touchend')).toBe(false)
  vi.useRealTimers()
})

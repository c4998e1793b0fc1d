/*
 * Tests the registry of message actions together with the toolbar and menu that offer them.
 * Messages are drawn into a real list, and events are dispatched on their elements, so that they
 * bubble to the listeners on the document. The shared button records the id of the message it ran
 * on, which shows both that an action ran and on which message.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { grant, setSettings, signInAs } from '../../../testing/given'
import { draw, find } from '../../../testing/messageList'
import { AuthzCachedCollection, Roles, Users } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import type { Permission } from '../../foundation/users/permissions'
import { registerActions } from '../../message-lists/actions'
import { flush } from '../../platform/reactivity'
import { instanceOf } from '../../platform/templates'
import { composerFor } from '../../rooms/composer/composers'
import '../../shell/overlays/PopoverMenu'
import { registerDiscussions } from '../../threads/discussions/register'
import { registerMessageActions } from './defaultActions'
import { MessageAction } from './MessageAction'
import { startMessageActions } from './MessageActions'

// Called once for the whole file. The listeners stay on the document, and another call would add
// further touch listeners with timers of their own.
startMessageActions()

const done: string[] = []
const button = {
  icon: 'star' as const,
  label: 'Star',
  // An action gets the message's data as this, so it has to be a method and not an arrow function.
  action(this: { msg: { _id: string } }) {
    done.push(this.msg._id)
  },
}

beforeEach(() => {
  // Emptied in place, because the button's action holds on to this array. The registry is not
  // reset: buttons added by one test are still there in the next.
  done.length = 0
})

test('actions are offered in their order, where and when they fit', () => {
  // Added before 'first' although its order is higher, so the last assertion fails if buttons come
  // in the order they were added.
  MessageAction.addButton({ ...button, id: 'last', order: 9, context: ['pinned', 'starred'] })
  MessageAction.addButton({ ...button, id: 'first', order: 1, context: ['starred'] })
  MessageAction.addButton({ ...button, id: 'beside', group: 'message', context: ['pinned'] })
  // Names no context and so fits each of them. Only its condition keeps it out.
  MessageAction.addButton({ ...button, id: 'never', order: 5, condition: () => false })
  draw({})
  const { data } = instanceOf(find('.message'))!
  // The context is replaced in a copy of the data, so one drawn message serves for all three
  // lists.
  const ids = (group: string, context: string) =>
    MessageAction.getButtons({ ...data, context }, group).map(({ id }) => id)
  expect(ids('message', 'pinned')).toEqual(['beside'])
  expect(ids('menu', 'pinned')).toEqual(['last'])
  expect(ids('menu', 'starred')).toEqual(['first', 'last'])
})

/**
 * The other actions registered below are filtered out by this list, so a row only has to name
 * those that depend on its permission.
 */
const guarded = ['delete-message', 'edit-message', 'pin-message', 'start-discussion']

test.each<[Permission, Partial<MessageRecord>, string[]]>([
  ['delete-message', {}, ['delete-message']],
  ['edit-message', {}, ['edit-message']],
  ['edit-message', { e2e: 'pending' }, []],
  ['pin-message', {}, ['pin-message']],
  ['start-discussion-other-user', {}, ['start-discussion']],
])('with the permission "%s" alone, a message %j offers %j', (permission, fields, actions) => {
  // Registering again for each row does no harm, since a button replaces the one with the same id.
  registerMessageActions()
  registerActions()
  registerDiscussions()
  signInAs('me')
  AuthzCachedCollection.ready.set(true)
  Users.replaceAll([{ _id: 'me', username: 'me', roles: ['user'] }])
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  setSettings({ Message_AllowDeleting: true, Message_AllowPinning: true, Discussion_enabled: true })
  composerFor('room').initializeInput(document.createElement('textarea'))
  grant(permission)
  draw(fields)
  const offered = MessageAction.getButtons(instanceOf(find('.message'))!.data, 'menu').map(({ id }) => id)
  expect(offered.filter((id) => guarded.includes(id))).toEqual(actions)
})

/**
 * Looks in the document anew on each call, as the popover comes and goes.
 */
const menuItem = () => document.querySelector<HTMLElement>('.pn-popover [data-type="message-action"]')

test('a message under the pointer or the focus has its buttons and its menu, a notice has none', () => {
  MessageAction.addButton({ ...button, id: 'star', group: 'message' })
  MessageAction.addButton({ ...button, id: 'pin' })
  // The first message gets the id 'one' by default. The type 'uj' makes the last one a system
  // message, which is offered no actions.
  draw({}, { _id: 'two' }, { _id: 'notice', t: 'uj' })
  find('#one .body')!.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }))
  find('[data-message-action="star"]')!.click()
  expect(done).toEqual(['one'])

  // Moving the focus brings up the toolbar through focusin, without any pointer.
  find('#two')!.focus()
  find('#two .message-actions__menu')!.click()
  flush()
  menuItem()!.click()
  expect(done).toEqual(['one', 'two'])
  // Choosing an entry also closes the menu.
  expect(menuItem()).toBeNull()

  find('#notice')!.focus()
  expect(find('#notice .message-actions')).toBeNull()
})

test('a finger that rests on a message opens its menu, one that moves does not', async () => {
  vi.useFakeTimers()
  MessageAction.addButton({ ...button, id: 'pin' })
  draw({})
  // Returns false when a listener prevented the default. That needs cancelable, without which
  // preventDefault has no effect.
  const touch = (type: string) =>
    find('.body')!.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true }))
  touch('touchstart')
  // The move clears the timer, so the 500 ms that follow, the full length of a long press, open
  // nothing.
  touch('touchmove')
  vi.advanceTimersByTime(500)
  expect(menuItem()).toBeNull()
  touch('touchstart')
  // The same time without a move is just enough for the timer to fire.
  vi.advanceTimersByTime(500)
  expect(menuItem()).not.toBeNull()
  // The click that would follow might open a link.
  expect(touch('touchend')).toBe(false)
  vi.useRealTimers()
})

/*
 * Sends real key presses to the page-wide key handler and checks where they end up. A plain
 * textarea plays the composer: it takes the focus when the handler runs the 'focus-composer' hook.
 * The handler and the hook are registered once, while open questions and the typed text are
 * cleared after each test.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ChatSubscription } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { modal } from '../overlays/modal'
import '../overlays/PopoverMenu'
import { popover } from '../overlays/popover'
import { startPageKeys } from './pageKeys'

const composer = document.body.appendChild(document.createElement('textarea'))

beforeAll(() => {
  startPageKeys()
  callbacks.add('focus-composer', () => composer.focus())
})

afterEach(() => {
  modal.closeAll()
  composer.value = ''
})

test('typing goes into the composer, but not out of an open menu or question', async () => {
  composer.blur()
  // The focus moves on keydown, before the browser inserts the character, so even the first one
  // arrives.
  await userEvent.keyboard('/hello')
  expect(composer.value).toBe('/hello')
  // As a shortcut does.
  await userEvent.keyboard('{Control}')
  popover.open({ columns: [{ groups: [{ items: [{ name: 'Archive', action: () => {} }] }] }] })
  await expect.element(page.getByRole('menuitem')).toHaveFocus()
  await userEvent.keyboard('any key')
  await userEvent.keyboard('{Escape}')
  expect(page.getByRole('menu').elements()).toEqual([])
  modal.open({ title: 'Sure?' })
  await expect.element(page.getByRole('button', { name: 'Send' })).toHaveFocus()
  await userEvent.keyboard('y')
  // Neither the keys pressed in the menu nor the "y" in the question have been added.
  expect(composer.value).toBe('/hello')
})

test('all rooms are marked as read after a question, a few at a time', async () => {
  const answers: (() => void)[] = []
  // Each call stays open until the test answers it, so the calls made so far show how many run at
  // once.
  const call = vi
    .spyOn(realtime, 'call')
    .mockImplementation(() => new Promise((resolve) => answers.push(() => resolve({}))))
  // The first room has an unread count of 0 and no alert, so nine of the ten are left to mark.
  ChatSubscription.replaceAll(
    Array.from({ length: 10 }, (_, i) => ({ _id: `s${i}`, rid: `r${i}`, open: true, unread: i })) as never,
  )
  // With nothing unread, the shortcut must not open the question.
  session.set('unread', '')
  await userEvent.keyboard('{Shift>}{Escape}{/Shift}')
  expect(modal.isOpen()).toBe(false)
  session.set('unread', 45)
  await userEvent.keyboard('{Shift>}{Escape}{/Shift}')
  await page.getByRole('button', { name: 'Yes, clear all!' }).click()
  const asked = () => call.mock.calls.map(([, rid]) => rid)
  // Four readers share one list of rooms, so the fifth room is asked for only after one of the
  // four calls is answered.
  expect(asked()).toEqual(['r1', 'r2', 'r3', 'r4'])
  answers[0]()
  await expect.poll(asked).toEqual(['r1', 'r2', 'r3', 'r4', 'r5'])
  // New answers are added while the loop runs, as each one lets a reader go on to its next room.
  // The one already used is still in the list, but resolving a promise again has no effect.
  while (answers.length > 0) {
    answers.pop()!()
    await Promise.resolve()
  }
  await expect.poll(() => asked().length).toBe(9)
})

/*
 * Uses the popover as a person would, with real clicks and keys in a browser page, and checks
 * `place` by plain numbers without drawing anything. The menus open beside one button, which stays
 * in the page for all tests and is also where the focus should return. `popover` holds its open
 * menu in module state, so what one test leaves open would reach into the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../look/look.css'
import { place } from './placement'
import './PopoverMenu'
import { popover } from './popover'

const anchor = document.body.appendChild(document.createElement('button'))
anchor.textContent = 'Menu'

/**
 * The empty default still counts as an action: without a handler for the type, `choose` closes the
 * menu only for an item that has one.
 */
const item = (name: string, action = () => {}) => ({ name, action })
const open = (...items: ReturnType<typeof item>[]) =>
  popover.open({ currentTarget: anchor, columns: [{ groups: [{ items }] }] })

afterEach(() => popover.close())

test('one menu takes the place of the other, and a click beside it leaves nothing behind', async () => {
  open(item('First'))
  open(item('Second'))
  expect(
    page
      .getByRole('menuitem')
      .elements()
      .map((element) => element.textContent),
  ).toEqual(['Second'])
  const backdrop = page.elementLocator(document.querySelector('.pn-popover')!)
  await backdrop.click({ position: { x: 400, y: 300 } })
  expect(document.querySelector('.pn-popover')).toBeNull()
})

test('a menu is used by keyboard alone', async () => {
  const chosen = vi.fn()
  anchor.focus()
  open(item('Copy'), item('Edit'), item('Delete', chosen), item('Eject'))
  const focused = async (key: string) => {
    await userEvent.keyboard(key)
    return document.activeElement?.textContent
  }
  // ArrowUp goes to the last of the four items, and ArrowDown wraps round to the first. A repeated
  // letter walks through the names that begin with it, here from Edit to Eject.
  expect(await focused('{ArrowUp}')).toBe('Eject')
  expect(await focused('{ArrowDown}')).toBe('Copy')
  expect(await focused('e')).toBe('Edit')
  expect(await focused('e')).toBe('Eject')
  expect(await focused('{Home}')).toBe('Copy')
  expect(await focused('d')).toBe('Delete')
  expect(anchor).toHaveAttribute('aria-expanded', 'true')
  expect(await focused('{Enter}')).toBe('Menu')
  expect(anchor).toHaveAttribute('aria-expanded', 'false')
  expect(chosen).toHaveBeenCalledOnce()
})

test('a word that is typed in a menu chooses the item of that name, and none if there is none', async () => {
  const chosen: string[] = []
  // Star stands behind a longer name that begins alike, so the full name must win over the first
  // match. In "my salary" the first letter alone would fit two items, but Enter must choose
  // neither.
  const choices = ['Start a Discussion', 'Quote', 'Star', 'Mark Unread', 'Mark as Read']
  const type = async (keys: string) => {
    open(...choices.map((name) => item(name, () => chosen.push(name))))
    await userEvent.keyboard(keys)
    popover.close()
    return chosen.splice(0)
  }
  expect(await type('star{Enter}')).toEqual(['Star'])
  expect(await type('mark as{Enter}')).toEqual(['Mark as Read'])
  expect(await type('my salary{Enter}')).toEqual([])

  open(...choices.map((name) => item(name, () => chosen.push(name))))
  page.getByRole('menu').element().focus()
  await userEvent.keyboard('{Backspace}{Enter}')
  expect(chosen).toEqual([])
})

test('features handle the items of their type, and may leave the menu open', async () => {
  // Only `false` keeps the menu open, so Later leaves it there for the click on Now.
  const answer = vi.fn((item) => item.id !== 'later')
  popover.onChoose('test', answer)
  const items = [
    { name: 'Later', type: 'test', id: 'later' },
    { name: 'Now', type: 'test', id: 'now' },
  ]
  const options = { currentTarget: anchor, columns: [{ groups: [{ items }] }], data: 'room' }
  popover.open(options)
  await page.getByText('Later').click()
  expect(answer).toHaveBeenLastCalledWith(items[0], expect.any(Event), options)
  await page.getByText('Now').click()
  expect(page.getByRole('menu').elements()).toEqual([])
})

const size = { width: 200, height: 300 }
const phone = { width: 390, height: 780 }
const at = (left: number, top: number) => new DOMRect(left, top, 40, 40)

// Two of them in numbers: a target at 700 has no room for 300 below it, so the top becomes 780 -
// 10 - 300 = 470. A menu from 340 would end at 540, past 390, so it ends at the target's left edge
// instead and begins at 340 - 200 = 140.
test.each([
  ['over its target', at(50, 100), {}, false, { left: 50, top: 100 }],
  ['towards the other side where lines run from right to left', at(300, 100), {}, true, { left: 140, top: 100 }],
  ['and back when inverted', at(50, 100), { direction: 'inverted' }, true, { left: 50, top: 100 }],
  ['above', at(50, 700), { direction: 'top', offsetVertical: 10 }, false, { left: 50, top: 390 }],
  ['not beyond the top', at(50, 100), { direction: 'top' }, false, { left: 50, top: 10 }],
  ['not beyond the bottom', at(50, 700), {}, false, { left: 50, top: 470 }],
  ['not beyond the end of the line', at(340, 100), {}, false, { left: 140, top: 100 }],
  ['nor its beginning', at(10, 100), {}, true, { left: 50, top: 100 }],
])('a menu opens %s', (_, target, placement, rtl, expected) => {
  expect(place(size, target, phone, placement, rtl)).toEqual(expected)
})

test('a menu too large for the window stays in it and scrolls', async () => {
  open(...Array.from({ length: 60 }, (_, i) => item(`Choice ${i}`)))
  const menu = page.getByRole('menu').element()
  await expect.poll(() => menu.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight)
  expect(menu.getBoundingClientRect().top).toBeGreaterThanOrEqual(0)
  expect(menu.scrollHeight).toBeGreaterThan(menu.clientHeight)
})

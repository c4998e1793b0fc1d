/*
 * Tries the page-wide pointer handlers on pieces of HTML that each test draws into a new main
 * element. The handlers are registered once, on the document, so they also serve elements that are
 * drawn later. The tests watch what the handlers call, such as the router or the clipboard. After
 * each test the spies are restored and the element is removed, so that texts and selectors find
 * only the current test's elements.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { signInAs } from '../../../testing/given'
import { Users } from '../../foundation/data/collections'
import { router } from '../../platform/router'
import { Layout } from '../layoutSwitch'
import { startPageClicks } from './pageClicks'

beforeAll(startPageClicks)
afterEach(() => {
  vi.restoreAllMocks()
  document.querySelector('main')?.remove()
})

const draw = (html: string) => {
  const place = document.body.appendChild(document.createElement('main'))
  place.append(document.createRange().createContextualFragment(html))
}

test('a link to a message opens here, and keeps the rest of its URL, but one that would log in waits', async () => {
  const go = vi.spyOn(router, 'go').mockImplementation(() => {})
  vi.spyOn(router, 'queryParams').mockReturnValue({ layout: 'wide', msg: 'old' })
  draw(`
    <a href="channel/general?msg=abc&resumeToken=secret">enter</a>
    <a href="channel/general?msg=abc&layout=embedded" target="_blank"><b>see</b></a>
  `)
  await page.getByText('enter').click()
  // This link names a message as well, so the token alone makes the difference from the next one.
  expect(go).not.toHaveBeenCalled()
  // The click lands on the bold text, and the handler looks for the link around it. The link opens
  // here in spite of its target, because the handler prevents the browser's own action.
  await page.getByText('see').click()
  // The link's message replaces the "old" one of the current URL, while the layout stays "wide"
  // although the link says "embedded".
  expect(go).toHaveBeenCalledWith('/channel/general?msg=abc&layout=embedded', {}, { layout: 'wide', msg: 'abc' })
})

test('when embedded, the embedding page is notified instead', async () => {
  const go = vi.spyOn(router, 'go')
  vi.spyOn(Layout, 'isEmbedded').mockReturnValue(true)
  // Listens before the click, because an event that has already been fired can't be awaited.
  const fired = new Promise<CustomEvent>((resolve) => addEventListener('click-message-link', resolve as EventListener))
  draw('<a href="channel/general?msg=abc">see</a>')
  await page.getByText('see').click()
  expect((await fired).detail.link).toMatch(/channel\/general\?msg=abc$/)
  expect(go).not.toHaveBeenCalled()
})

test('a control copies its own text, or that of a field', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  draw(`
    <button class="clipboard" data-clipboard-text="own"><i>first</i></button>
    <textarea name="code">a field's</textarea>
    <button class="clipboard" data-clipboard-target="[name=code]">second</button>
  `)
  // The click hits the inner element, but the copied text is "own", from the attribute of the
  // button around it, and not the "first" that it shows.
  await page.getByText('first').click()
  await page.getByText('second').click()
  expect(copied.mock.calls).toEqual([['own'], ["a field's"]])
})

test('where names are hidden, hovering over an avatar shows the name', async () => {
  // The preference is read from the user who is logged in, so the record must exist under the same
  // id.
  Users.insert({ _id: 'me', settings: { preferences: { hideUsernames: true } } } as never)
  signInAs('me')
  draw('<button class="thumb" data-username="ann.adams">picture</button><p>beside</p>')
  await page.getByText('picture').hover()
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('ann.adams')
  await page.getByText('beside').hover()
  expect(page.getByRole('tooltip').elements()).toEqual([])
})

test('the wheel leaves the number in a field as it is, and scrolls', async () => {
  draw('<input type="number" value="300" aria-label="Limit"><div style="height: 5000px"></div>')
  const limit = page.getByLabelText('Limit')
  await limit.click()
  // The click before has given the field the focus, which is when the browser would change the
  // number.
  await userEvent.wheel(limit, { delta: { y: 100 } })
  await expect.poll(() => scrollY).toBeGreaterThan(0)
  await expect.element(limit).toHaveValue(300)
  // The field is read-only only while the wheel turns. The typed digit shows that it can be edited
  // again: 300 becomes 3005.
  await userEvent.keyboard('5')
  await expect.element(limit).toHaveValue(3005)
})

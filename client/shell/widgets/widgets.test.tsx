/*
 * Tests the burger's unread count, the panel beside a page and the field with suggestions in a
 * real browser, since focus, width and keys matter here. The data comes from collections filled by
 * hand and from a mocked request. Subscriptions, tab bar buttons and dialogs live outside the
 * single test, and only mocks are restored after each one. So a test fills what it reads, and the
 * last one closes its dialog itself.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { ChatSubscription } from '../../foundation/data/collections'
import { APIClient } from '../../foundation/network/rest'
import { ReactiveVar, session } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import '../look/look.css'
import { startUnread } from '../document/unread'
import { modal } from '../overlays/modal'
import { ParlonetTabBar, TabBar } from '../TabBar'
import { AutoComplete } from './AutoComplete'
import { Burger } from './Burger'
import { ContextualBar } from './ContextualBar'

startUnread()

afterEach(() => vi.restoreAllMocks())

// The counts of rooms are added up: 60 and 40 make 100, shown as "99+". The room on show is left
// out, so 60 remain in the second case. Alerts set to `nothing`, rooms with a hidden unread status
// and closed subscriptions add nothing, and an alert without a count gives only a dot.
test.each([
  ['99+', [{ unread: 60 }, { unread: 40 }]],
  [
    '60',
    [
      { unread: 60, alert: true },
      { unread: 40, rid: 'open' },
    ],
  ],
  [
    '',
    [
      { alert: true, unreadAlert: 'nothing' },
      { unread: 1, hideUnreadStatus: true },
      { unread: 1, open: false },
    ],
  ],
  ['•', [{ alert: true, unreadAlert: 'all' }]],
])('the burger shows "%s" for unread messages in other rooms', (text, rooms) => {
  session.set('shownRoom', 'open')
  // Each room gets its index as `rid` and counts as open, unless the case says otherwise: `room`
  // is spread last for that.
  ChatSubscription.replaceAll(rooms.map((room, i) => ({ _id: `${i}`, rid: `${i}`, open: true, ...room })) as never)
  draw(() => <Burger />)
  expect(page.getByRole('button', { includeHidden: true }).element().textContent).toBe(text)
})

test('a panel opens with its width and its data, and gives the focus back when it closes', async () => {
  const Members = template('members', {
    view: (_, data: { rid: string }) => <input type="text" aria-label={data.rid} />,
  })
  // The group is added while the button doesn't exist yet, and must still end up among its groups,
  // after its own.
  TabBar.addGroup('members', ['live'])
  TabBar.addButton({ id: 'members', title: 'Members', template: Members.templateName, width: 240, groups: ['channel'] })
  const tabBar = new ParlonetTabBar()
  // A fixed size keeps the width measured below independent of the window the tests run in.
  await page.viewport(1280, 800)
  draw(() => (
    <>
      <button type="button" onClick={() => tabBar.open('members')}>
        Open
      </button>
      <ContextualBar tabBar={tabBar} data={{ rid: 'general' }} />
    </>
  ))
  expect(TabBar.getButton('members')?.groups).toEqual(['channel', 'live'])
  // A real click also puts the focus on this button, which is where it has to return in the end.
  await page.getByText('Open').click()
  // The field takes its label from `rid`, so finding it shows that the data has reached the
  // template.
  await expect.element(page.getByLabelText('general')).toHaveFocus()
  expect(page.getByRole('complementary').element().getBoundingClientRect().width).toBe(240)
  await page.getByRole('button', { name: 'Close' }).click()
  expect(page.getByRole('complementary').elements()).toEqual([])
  expect(tabBar.getTemplate()).toBeUndefined()
  await expect.element(page.getByText('Open')).toHaveFocus()
})

test('a panel whose closing would end something asks first, but never holds up who only passes by', async () => {
  const tabBar = new ParlonetTabBar()
  tabBar.open({ id: 'call', template: 'pn_modal' }, { mid: 'one' })
  // No question is due when the next panel has the `mid` "one". With another `mid`, or with no
  // next panel at all, the sentence is returned.
  tabBar.questionBeforeLeaving = (next) => (next?.mid === 'one' ? undefined : 'This ends the call.')
  // Closing passes no next panel, so there is a question; this call must then give way without
  // opening a dialog. The next line stays with the same call and has nothing to ask.
  tabBar.closeUnlessItAsks()
  tabBar.open({ id: 'call' }, { mid: 'one' })
  expect(modal.isOpen()).toBe(false)
  // The order matters: "Cancel" leaves the call open, so the second round can ask again, and "Yes"
  // then lets the other panel in.
  for (const [answer, open] of [
    ['Cancel', 'call'],
    ['Yes', 'other'],
  ] as const) {
    tabBar.open({ id: 'other' }, { mid: 'two' })
    await page.getByRole('button', { name: answer }).click()
    await expect.poll(() => tabBar.getId()).toBe(open)
  }
})

test('users are found by a part of their names, and chosen by keyboard in a dialog that stays', async () => {
  const chosen = new ReactiveVar([{ username: 'ann' }])
  const items = ['hannah', 'ann', 'anna'].map((username) => ({ username }))
  // Every request gets the same three users, whatever the term, so leaving out and ordering are up
  // to the client.
  const get = vi.spyOn(APIClient.v1, 'get').mockResolvedValue({ items })
  const Invite = template('invite', {
    view: () => (
      <AutoComplete
        endpoint="users.autocomplete"
        field="username"
        label="People"
        chosen={chosen.get()}
        onSelect={(user) => chosen.set([...chosen.get(), user])}
        onRemove={(user) => chosen.set(chosen.get().filter((other) => other !== user))}
        clean={(text) => text.toLowerCase()}
      />
    ),
  })
  const confirmed = vi.fn()
  modal.open({ title: 'Invite', content: Invite.templateName }, confirmed)
  const field = page.getByRole('combobox')
  // Enter comes while "an" is no full name of a suggestion, so it must neither choose anybody nor
  // confirm the dialog.
  await userEvent.type(field, 'AN{Enter}')
  // A function, so that each poll reads the options afresh.
  const options = () =>
    page
      .getByRole('option')
      .elements()
      .map((option) => option.textContent)
  // Ann is missing because she is chosen already, and anna comes before hannah although the server
  // sent them the other way round.
  await expect.poll(options).toEqual(['@anna', '@hannah'])
  // The term has passed through `clean`, and the chosen names go along as exceptions. Two letters
  // typed in a row make one request.
  expect(get).toHaveBeenCalledExactlyOnceWith('users.autocomplete', { selector: { term: 'an', exceptions: ['ann'] } })
  const selected = page.getByRole('option', { selected: true })
  for (const [key, name] of [
    ['{ArrowDown}', '@hannah'],
    ['{ArrowUp}', '@anna'],
  ]) {
    await userEvent.keyboard(key)
    await expect.element(selected).toHaveTextContent(name)
  }
  // A name typed in full is meant, even if another suggestion comes first.
  await userEvent.fill(field, 'hannah')
  await expect.element(selected).toHaveTextContent('@hannah')
  await userEvent.keyboard('{Enter}')
  expect(chosen.get().map(({ username }) => username)).toEqual(['ann', 'hannah'])
  await expect.element(field).toHaveValue('')
  // In an empty field, Backspace takes away the last chosen user.
  await userEvent.keyboard('{Backspace}')
  expect(chosen.get().map(({ username }) => username)).toEqual(['ann'])
  // A full name needs no suggestion, and one that is chosen already isn't chosen twice.
  for (const done of ['{Enter}', '{Tab}']) {
    // The first round adds anna and the second finds her chosen; the field is emptied both times.
    await userEvent.type(field, `ANNA${done}`)
    await expect.element(field).toHaveValue('')
  }
  // Two suggestions bear the typed name, so it doesn't tell which one is meant: Tab leaves the
  // text standing and chooses nobody.
  get.mockResolvedValue({ items: [{ username: 'two' }, { username: 'two' }] })
  await userEvent.type(field, 'two')
  await expect.poll(options).toHaveLength(2)
  await userEvent.keyboard('{Tab}')
  await expect.element(field).toHaveValue('two')
  expect(chosen.get().map(({ username }) => username)).toEqual(['ann', 'anna'])
  // Enter was pressed several times in the field, and none of them may have reached the dialog.
  expect(confirmed).not.toHaveBeenCalled()
  modal.closeAll()
})

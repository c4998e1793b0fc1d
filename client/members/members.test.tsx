/*
 * Checks the members' side of the client in a browser, with the server replaced by spies on
 * realtime calls and REST requests. Tests enter through getActions, openPerson or a drawn
 * template, then compare what was sent to the server or told to the user. The collections are
 * shared between tests, so beforeEach refills the basic records, and afterEach undoes spies and
 * settings. Rooms, permissions and extra roles are added by the test itself, normally before it
 * asks for actions, because names and permissions are worked out at that moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { clearSettings, grant, setSettings, signInAs } from '../../testing/given'
import {
  AuthzCachedCollection,
  ChatPermissions,
  ChatRoom,
  Roles,
  RoomRoles,
  UserRoles,
  Users,
} from '../foundation/data/collections'
import type { RoomRecord, UserRecord } from '../foundation/data/records'
import { APIClient } from '../foundation/network/rest'
import { RealtimeError } from '../platform/calls'
import { realtime } from '../platform/realtime'
import { Include, template } from '../platform/templates'
import '../shell/look/look.css'
import { toast } from '../shell/overlays/toasts'
import { ParlonetTabBar } from '../shell/TabBar'
import { Details } from './card/Details'
import { UserInfo } from './card/UserInfo'
import { customFieldRows, linkedAccounts, localTime } from './card/userDetails'
import './edit/UserEdit'
import './InviteLink'
import { openPerson } from './openUserCard'
import { getActions } from './userActions'

/**
 * Holds both emails and roles, without which the Edit action refuses unless the viewer may see
 * full user details.
 */
const ben: UserRecord = {
  _id: 'b',
  username: 'ben',
  name: 'Ben',
  statusText: '',
  roles: ['user'],
  active: true,
  emails: [{ address: 'ben@parlonet.example', verified: true }],
  requirePasswordChange: false,
  setRandomPassword: false,
}

const showMembers = vi.fn()
// A minimal room view: openPerson needs an element inside a template that supplies a rid and a
// panel, plus the username in the element's data.
template('room', {
  setup: () => ({ rid: 'r', panel: { showMembers } }),
  view: () => <span data-username="ben">Ben</span>,
})

/**
 * The match is exact, so that pressing Edit can't also hit a button such as Edit Invite.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
/**
 * The answer has to be truthy, because the actions take anything else for a request that was not
 * carried out and skip their follow-up.
 */
const spyOnServer = () => vi.spyOn(realtime, 'call').mockResolvedValue(true as never)

beforeEach(() => {
  signInAs('a')
  Users.replaceAll([{ _id: 'a', username: 'ann', roles: ['user'] }])
  Roles.replaceAll(['user', 'bot'].map((_id) => ({ _id, name: _id, scope: 'Users' })))
  // Emptied for each test, since more than one inserts a record with the id 1 and a leftover role
  // would change the actions offered.
  RoomRoles.replaceAll([])
  AuthzCachedCollection.ready.set(true)
  vi.spyOn(toast, 'success').mockImplementation(vi.fn())
})

afterEach(() => {
  vi.restoreAllMocks()
  clearSettings()
})

// The cases run through isMuted by way of the label. In an ordinary room just the muted list
// counts. In a read-only room a member without a writing role counts as muted, an owner doesn't
// unless listed, and in the last case the unmuted list beats the muted one.
test.each<[Partial<RoomRecord>, string[], string]>([
  [{}, [], 'Mute user'],
  [{ muted: ['ben'] }, [], 'Unmute user'],
  [{ ro: true }, [], 'Unmute user'],
  [{ ro: true }, ['owner'], 'Mute user'],
  [{ ro: true, muted: ['ben'] }, ['owner'], 'Unmute user'],
  [{ ro: true, muted: ['ben'], unmuted: ['ben'] }, [], 'Mute user'],
])('in a room with %j, a member with the roles %j is offered "%s"', (fields, roles, offered) => {
  grant('mute-user')
  // Goes into the collection directly because isMuted looks up which roles may write for another
  // member, and grant deals with the logged-in user.
  ChatPermissions.insert({ _id: 'post-readonly', roles: ['owner'] })
  ChatRoom.replaceAll([{ _id: 'r', t: 'c', ...fields }])
  RoomRoles.insert({ _id: '1', rid: 'r', u: ben, roles })
  // Ignore comes first since inRoom places it before muting. There is no subscription for the
  // room, so no Conversation entry precedes it.
  expect(getActions({ user: ben, rid: 'r', directActions: true }).map(({ name }) => name)).toEqual(['Ignore', offered])
})

test('a role that was given meanwhile is not given again', () => {
  const call = spyOnServer()
  grant('set-owner')
  ChatRoom.replaceAll([{ _id: 'r', t: 'c' }])
  const [setOwner] = getActions({ user: ben, rid: 'r', directActions: true })
  // Inserted after the entry was built: the entry remembers that ben was no owner, and its second
  // look at the roles now disagrees.
  RoomRoles.insert({ _id: '1', rid: 'r', u: ben, roles: ['owner'] })
  setOwner.action()
  // Can be checked at once, because giving a role asks no question and so runs up to the server
  // call without waiting.
  expect([setOwner.name, call.mock.calls]).toEqual(['Set as owner', []])
})

test("one's own role or access is only taken after a question", async () => {
  const call = spyOnServer()
  grant('assign-admin-role', 'edit-other-user-active-status')
  // The order is that of the table in administration, not the order in which the permissions were
  // granted.
  const [removeAdmin, deactivate] = getActions({ user: { _id: 'a', username: 'ann', roles: ['admin'], active: true } })
  deactivate.action()
  await expect.element(page.getByText('Deactivate: ann')).toBeVisible()
  await press('Cancel')
  removeAdmin.action()
  await expect.element(page.getByText('Remove Admin: ann')).toBeVisible()
  // Covers both entries: the cancelled deactivation sent nothing, and the admin question is still
  // open.
  expect(call).not.toHaveBeenCalled()
  await press('Yes')
  await expect.poll(() => call.mock.calls).toEqual([['setAdminStatus', 'a', false]])

  grant('edit-other-user-info')
  // The edit form is a second way to lose one's own admin role, so saving it has to ask the same
  // question.
  draw(() => <Include name="userEdit" data={{ user: { ...ben, _id: 'a', roles: ['user', 'admin'] } }} />)
  await press('Remove admin')
  await press('Save')
  await expect.element(page.getByText('Remove admin: ann')).toBeVisible()
  // Looks inside the dialog, so that a Cancel button elsewhere on the page can't be pressed
  // instead.
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  // The one call is the earlier setAdminStatus, which shows that the cancelled save sent nothing.
  expect(call).toHaveBeenCalledOnce()
})

test('an administrator whose details are out of sight is neither edited nor made one again', () => {
  const refusal = vi.spyOn(toast, 'error').mockImplementation(vi.fn())
  const onEdit = vi.fn()
  grant('edit-other-user-info', 'assign-admin-role')
  UserRoles.replaceAll([{ _id: 'b', username: 'ben', roles: ['admin'] }])
  // The record carries neither emails nor roles. The admin role is therefore taken from UserRoles,
  // which turns the second entry into Remove Admin rather than Make Admin.
  const actions = getActions({ user: { _id: 'b', username: 'ben' }, onEdit })
  expect(actions.map(({ name }) => name)).toEqual(['Edit', 'Remove Admin'])
  actions[0].action()
  expect([onEdit.mock.calls.length, refusal.mock.calls.length]).toEqual([0, 1])
})

// The first object yields just the row of its last label, with desk D4 and floor 2 filled into the
// pattern. Car has no value and 7 is no object, so neither gives a row, and broken JSON gives an
// empty list.
test.each([
  ['[{"Desk": "desk", "Place": "#{desk}, #{floor}"}, {"Car": "car"}, 7]', [{ label: 'Place', value: 'D4, 2' }]],
  ['[{', []],
])('custom fields by the setting %s', (setting, rows) => {
  setSettings({ Accounts_CustomFieldsToShowInUserInfo: setting })
  expect(customFieldRows({ _id: 'b', customFields: { desk: 'D4', floor: 2 } })).toEqual(rows)
})

test('a custom field of thousands of letters, which would hold up the page, is cut', () => {
  setSettings({ Accounts_CustomFieldsToShowInUserInfo: '[{"Essay": "essay"}]' })
  const card = draw(() => <Details user={{ ...ben, customFields: { essay: 'W'.repeat(9000) } }} />)
  // The pattern is tied to the label and the end of the text, so exactly 5000 of the 9000 letters
  // may remain.
  expect(card.querySelector('dl')!.textContent).toMatch(/EssayW{5000}$/)
})

// The pairs count opened cards and error toasts. Code 500 is the server's own failure, and any
// other code is a refusal.
test.each([
  ['a refusal opens the card', 'error-not-allowed', [1, 0]],
  ['a failure of the server is told', 500, [0, 1]],
])('where a click on a name starts a conversation, %s', async (_, code, [cards, errors]) => {
  setSettings({ UI_Click_Direct_Message: true })
  ChatRoom.replaceAll([{ _id: 'r', t: 'c' }])
  vi.spyOn(realtime, 'apply').mockRejectedValue(new RealtimeError(code))
  const told = vi.spyOn(toast, 'error').mockImplementation(vi.fn())
  // The function is shared by both cases, so calls from the first would be counted in the second.
  showMembers.mockClear()
  await openPerson(draw(() => <Include name="room" data={{ _id: 'r' }} />).querySelector('span')!)
  expect([showMembers.mock.calls.length, told.mock.calls.length]).toEqual([cards, errors])
})

test('a linked account links only to a safe address, and the clock follows a half-hour offset', () => {
  const services = { facebook: { id: '1', name: 'Ben', link: 'javascript:alert(1)' }, gitlab: { username: 'no id' } }
  // The link with a script scheme is dropped while the account stays as plain text, and the
  // account without an id is left out.
  expect(linkedAccounts({ _id: 'b', services: services as never })).toEqual([{ label: 'Facebook', text: 'Ben' }])
  // 01:00 UTC plus 5.5 hours is 6:30. The leading zero is optional because the clock format
  // depends on the locale.
  expect(localTime(new Date('2026-03-29T01:00Z'), 5.5)).toMatch(/^0?6:30.* \(UTC \+5\.5\)$/)
})

test('an administrator changes a user from the card, which then loads again', async () => {
  const call = spyOnServer()
  // The first load fails to bring up Retry. Later loads answer with null custom fields, which the
  // card must cope with although the setting asks for one.
  const get = vi
    .spyOn(APIClient.v1, 'get')
    .mockRejectedValueOnce(new Error('gone'))
    .mockResolvedValue({ user: { ...ben, customFields: null, requirePasswordChange: undefined } })
  setSettings({ Accounts_CustomFieldsToShowInUserInfo: '[{"Desk": "desk"}]' })
  const onChange = vi.fn()
  grant('edit-other-user-info', 'assign-admin-role')
  draw(() => <UserInfo _id="b" onChange={onChange} />)
  await press('Retry')
  await press('Make Admin')
  // Appears without another load: the card takes over the new roles that the action reports
  // through onChanged.
  await press('Remove Admin')
  expect(call.mock.calls).toEqual([
    ['setAdminStatus', 'b', true],
    ['setAdminStatus', 'b', false],
  ])

  onChange.mockClear()
  await press('Edit')
  await page.getByLabelText('Name', { exact: true }).fill(' Benno ')
  await page.getByLabelText('Roles').selectOptions('bot')
  // Changes made elsewhere while the form is open. Saving must not undo them.
  const changedByOthers = { statusText: 'Away', emails: [{ address: 'ben@new.example' }], roles: ['leader'] }
  get.mockResolvedValue({ user: { ...ben, ...changedByOthers } })
  await press('Save')
  // The name is trimmed, the untouched email follows the newer record, and its missing flag
  // becomes false. Of the roles, leader comes from the newer record and bot from the form, while
  // the old user role is not brought back. The status text is not sent at all.
  expect(call).toHaveBeenLastCalledWith('insertOrUpdateUser', {
    _id: 'b',
    name: 'Benno',
    email: 'ben@new.example',
    verified: false,
    password: '',
    roles: ['leader', 'bot'],
    joinDefaultChannels: false,
    sendWelcomeEmail: false,
  })
  await expect.element(page.getByRole('heading', { name: 'Ben' })).toBeVisible()
  // Four loads: the failed one, the retry, the fresh read that saving relies on, and the card's
  // reload.
  expect([get.mock.calls.length, onChange.mock.calls.length]).toEqual([4, 1])
})

test("a new user needs the required fields and gets a picture, and a password if the creator can't set one", async () => {
  const call = spyOnServer()
  const refusal = vi.spyOn(toast, 'error').mockImplementation(vi.fn())
  vi.spyOn(APIClient.v1, 'get').mockResolvedValue({ user: { _id: 'new' } })
  // The permission to set another user's password is not granted, hence the random password in the
  // expected call.
  grant('create-user')
  const tabBar = new ParlonetTabBar()
  tabBar.open()
  draw(() => <Include name="userEdit" data={{ tabBar }} />)
  await page.getByLabelText('Username').fill('zoe')
  await press('Save')
  expect(refusal.mock.calls.flat()).toEqual(['The field Email is required.', 'The field Roles is required.'])
  expect(call).not.toHaveBeenCalled()

  await page.getByLabelText('Email', { exact: true }).fill('zoe@parlonet.example')
  await page.getByLabelText('Roles').selectOptions('user')
  await page.getByRole('textbox', { name: /URL/i }).fill('/zoe.png')
  await page.getByRole('button', { name: /URL/i }).click()
  await press('Save')
  // The picture can only follow the creation, since its call needs the new user's id, here the one
  // answered by the REST request.
  await expect
    .poll(() => call.mock.calls)
    .toMatchObject([
      ['insertOrUpdateUser', { username: 'zoe', setRandomPassword: true, requirePasswordChange: true }],
      ['setAvatarFromService', '/zoe.png', '', 'url', 'new'],
    ])
  expect(tabBar.getState()).toBe('')
})

test('an invite link tells its limits, and a failure to make another keeps the form', async () => {
  const refusal = vi.spyOn(toast, 'error').mockImplementation(vi.fn())
  const post = vi.spyOn(APIClient.v1, 'post')
  // Ten uses allowed minus three made leaves the seven that the text must show.
  post.mockResolvedValueOnce({ url: '/invite/1', maxUses: 10, uses: 3 })
  // Answers are used up in this order, so the first press of Generate New Link fails and the
  // second succeeds.
  post.mockRejectedValueOnce(new Error('gone')).mockResolvedValueOnce({ url: '/invite/2' })
  draw(() => <Include name="createInviteLink" data={{ rid: 'r' }} />)
  await expect.element(page.getByText('Your invite link will expire after 7 uses.')).toBeVisible()
  await press('Edit Invite')
  await page.getByLabelText('Expiration').selectOptions('Never')
  await press('Generate New Link')
  expect(refusal).toHaveBeenCalledOnce()
  await press('Generate New Link')
  await expect.element(page.getByRole('textbox', { name: 'Invite Link' })).toHaveValue('/invite/2')
  // Never is sent as 0 days, and the untouched limit of uses goes out as 0 too.
  expect(post).toHaveBeenLastCalledWith('findOrCreateInvite', { rid: 'r', days: 0, maxUses: 0 })
})

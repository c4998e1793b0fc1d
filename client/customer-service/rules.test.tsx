/*
 * Tests who may write in a live chat, what saving a visitor sends, how the visitor panel copes
 * with malformed data, and how an agent is edited and removed. The first test fills collections
 * and asks the room type directly. The others stub the REST and realtime calls, draw a component
 * and work it through its labels. Two of them change a stubbed record midway, to stand for a
 * server whose data has moved on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../testing/draw'
import { grant, signInAs } from '../../testing/given'
import { AuthzCachedCollection, ChatRoom, Roles, Users } from '../foundation/data/collections'
import { APIClient } from '../foundation/network/rest'
import { realtime } from '../platform/realtime'
import { Include } from '../platform/templates'
import { ParlonetTabBar } from '../shell/TabBar'
import { LivechatInquiry } from './agent/inquiries'
import { LivechatRoomType } from './agent/roomType'
import { VisitorEdit } from './agent/visitor/VisitorEdit'
import './agent/visitor/VisitorInfo'
import { AgentInfo } from './console/people/AgentInfo'

const button = (name: string) => page.getByRole('button', { name, exact: true })

/**
 * Answers by path alone, so parameters make no difference and a path without an entry gives
 * undefined. The object itself is handed out: changing it later changes what the next request
 * gets.
 */
const answerWith = (answers: Record<string, object>) =>
  vi.spyOn(APIClient.v1, 'get').mockImplementation(async (path) => answers[path] as never)

// The collections are shared by the tests, so each test starts by replacing the user and the
// roles.
beforeEach(() => {
  signInAs('me')
  Users.replaceAll([{ _id: 'me', roles: ['user'] }])
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  AuthzCachedCollection.ready.set(true)
  grant()
})
afterEach(() => vi.restoreAllMocks())

// Being queued outweighs both serving the room and supervising (second row), and so does being
// closed (last row). Otherwise either one is enough: the third row has neither and is read-only,
// the fourth only supervises and may write.
test.each([
  { open: true, agent: 'me', status: 'taken', supervises: false, readOnly: false },
  { open: true, agent: 'me', status: 'queued', supervises: true, readOnly: true },
  { open: true, agent: 'other', status: 'taken', supervises: false, readOnly: true },
  { open: true, agent: 'other', status: 'taken', supervises: true, readOnly: false },
  { open: false, agent: 'me', status: 'taken', supervises: true, readOnly: true },
])('who may write: %o', ({ open, agent, status, supervises, readOnly }) => {
  ChatRoom.replaceAll([{ _id: 'r', t: 'l', open, servedBy: { _id: agent } }])
  LivechatInquiry.replaceAll([{ _id: 'i', rid: 'r', t: 'l', status, ts: new Date() }])
  if (supervises) grant('view-livechat-rooms')
  expect(LivechatRoomType.readOnly('r', { _id: 'me' })).toBe(readOnly)
})

test("a save leaves out an SMS chat's number and hidden fields, and keeps what others have set, but not what is typed back meanwhile", async () => {
  const visitor = { _id: 'v', username: 'guest-1', name: '', phone: [{ phoneNumber: '1' }], livechatData: null }
  // Twice as long as the 1000 characters that the field shows, to prove that an untouched topic is
  // saved whole.
  const topic = 'a'.repeat(2000)
  answerWith({
    'livechat/visitors.info': { visitor },
    'rooms.info': {
      room: { _id: 'r', t: 'l', sms: {}, topic, tags: ['refund', 'late'], livechatData: { order: '7' } },
    },
    'livechat/agents/me/departments': { departments: [{ departmentId: 'orders' }] },
    'livechat/custom-fields': {
      customFields: [
        { _id: 'order', label: 'Order', scope: 'room', visibility: 'visible' },
        { _id: 'size', label: 'Size', scope: 'visitor', visibility: 'visible' },
        { _id: 'score', label: 'Score', scope: 'visitor', visibility: 'hidden' },
      ],
    },
  })
  // The agent belongs to "orders" only. So "refund", a tag of "returns", can't be removed, "late"
  // can, and "wrong", which has no departments, is open to everyone.
  const tags = [
    { name: 'refund', departments: ['returns'] },
    { name: 'late', departments: ['orders'] },
    { name: 'wrong', departments: [] },
  ]
  // The stub reads this variable at each call, so a promise assigned later holds back the next
  // save.
  let saved = Promise.resolve()
  const call = vi
    .spyOn(realtime, 'call')
    .mockImplementation((async (method: string) => (method === 'livechat:getTagsList' ? tags : saved)) as never)
  const close = vi.fn()
  draw(() => <VisitorEdit roomId="r" visitorId="v" save={close} cancel={() => {}} />)

  await expect.element(button('refund')).toBeDisabled()
  expect(await page.getByLabelText('Topic').element()).toHaveProperty('value.length', 1000)
  await button('Remove late').click()
  await page.getByLabelText('Tags').selectOptions('wrong')
  // Meanwhile the visitor's page says who it is.
  Object.assign(visitor, { name: 'Vera', livechatData: { size: 'XL' } })
  await button('Save').click()
  // The name and the size come from the changed record, although the form was loaded without them.
  // The phone number is left out because the room has `sms`, and "score" because it is hidden.
  await expect
    .poll(() => call)
    .toHaveBeenLastCalledWith(
      'livechat:saveInfo',
      { _id: 'v', name: 'Vera', email: '', livechatData: { size: 'XL' } },
      { _id: 'r', topic, tags: ['refund', 'wrong'], livechatData: { order: '7' } },
    )

  const name = page.getByLabelText('Name')
  await name.fill('Bea')
  let answer = () => {}
  // Keeps the second save waiting until `answer` is called, so that the field can be edited in
  // between.
  saved = new Promise<void>((resolve) => (answer = resolve))
  await button('Save').click()
  await expect
    .poll(() => call)
    .toHaveBeenLastCalledWith('livechat:saveInfo', expect.objectContaining({ name: 'Bea' }), expect.anything())
  // The server now has "Bea" while the field is emptied, which is also what the form first loaded.
  // Compared with that first value the name would look untouched, and "Bea" would stay.
  visitor.name = 'Bea'
  await name.fill('')
  answer()
  await expect.element(button('Save')).toBeEnabled()
  // Two saves have succeeded but only one has closed the form: what was typed during the second is
  // still unsaved.
  expect(close).toHaveBeenCalledOnce()
  await button('Save').click()
  await expect
    .poll(() => call)
    .toHaveBeenLastCalledWith('livechat:saveInfo', expect.objectContaining({ name: '' }), expect.anything())
})

test('a visitor can neither break nor fill the panel about them', async () => {
  const endless = 'a'.repeat(60_000)
  // Turning this into text throws, because its `toString` is not a function.
  const wrong = { toString: 1 }
  const visit = (title: unknown, href: unknown) => ({
    ts: new Date(),
    navigation: { page: { title, location: { href } } },
  })
  // After the single "a", each emoji takes two UTF-16 units, so a cut at any even length inside
  // the name splits a pair. The second email address already ends in half a pair.
  answerWith({
    'rooms.info': {
      room: { _id: 'r', t: 'l', v: { _id: 'v' }, topic: wrong, tags: wrong, livechatData: { size: wrong } },
    },
    'livechat/visitors.info': {
      visitor: {
        _id: 'v',
        username: endless,
        utc: 0,
        name: `a${'😀'.repeat(600)}`,
        visitorEmails: [{ address: endless }, { address: 'a\ud83d' }],
        phone: [{ phoneNumber: endless }],
        livechatData: { size: endless },
      },
    },
    'livechat/visitors.pagesVisited/r': {
      pages: [visit(wrong, wrong), visit('Shop', 'http://shop.example')],
      total: 2,
    },
  })
  const size = { _id: 'size', label: 'Size', scope: 'visitor', visibility: 'visible' }
  // Every realtime call gets this one field, whatever its method.
  vi.spyOn(realtime, 'call').mockResolvedValue([size] as never)
  const panel = draw(() => <Include name="visitorInfo" data={{ rid: 'r' }} />)
  // The malformed visit comes first in the list, so this link shows that it didn't stop the one
  // after it.
  await expect.element(page.getByRole('link', { name: 'Shop' })).toBeVisible()
  await expect.element(page.getByText('Size')).toBeVisible()
  // Four values of 60,000 characters went in, so even one of them shown whole would break this
  // limit.
  expect(panel.textContent.length).toBeLessThan(15_000)
  expect(panel.textContent).not.toContain('Timezone')
})

test("an agent's departments are changed, and the agent is removed", async () => {
  grant('add-livechat-department-agents', 'manage-livechat-agents')
  const links = { departments: [{ departmentId: 'orders' }] }
  answerWith({
    'livechat/users/agent/s': { user: { _id: 's', username: 'sam' } },
    'livechat/agents/s/departments': links,
    'livechat/department': { departments: ['orders', 'returns'].map((_id) => ({ _id, name: _id, enabled: true })) },
  })
  const call = vi.spyOn(realtime, 'call').mockResolvedValue(undefined as never)
  const onRemoveAgent = vi.fn()
  draw(() => <AgentInfo agentId="s" tabBar={new ParlonetTabBar()} onRemoveAgent={onRemoveAgent} />)

  await button('Edit').click()
  await button('Remove orders').click()
  // Not pressing "Add" is as good.
  await page.getByLabelText('Departments').selectOptions('returns')
  // Changed before the save, so that departments read again afterwards are the new ones.
  links.departments = [{ departmentId: 'returns' }]
  await button('Save').click()
  // The list replaces the old one: "orders" is gone, and "returns" counts though it was only
  // selected.
  expect(call).toHaveBeenLastCalledWith('livechat:saveAgentInfo', 's', {}, ['returns'])
  await expect.element(button('returns')).toBeVisible()

  await button('Delete').click()
  await button('Yes').click()
  await expect.poll(() => onRemoveAgent).toHaveBeenCalledOnce()
  // Removal names the agent by username, where the save above used the id.
  expect(call).toHaveBeenLastCalledWith('livechat:removeAgent', 'sam')
})

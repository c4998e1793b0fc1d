/*
 * Draws the dialog in a browser with the server call and the route change replaced by spies, and
 * checks what is sent, what is refused and which name is offered first. The hook added at the top
 * stays for the whole file, so each dialog here starts with the parent name "Canteen" and the
 * first message "Hello". The helper seeds the collections, fills in the name, presses the button
 * and returns the spy on the call.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { signInAs } from '../../../testing/given'
import { registerRoomTypes } from '../../foundation/chat/builtInRoomTypes'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription, Users } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'
import { CreateDiscussion } from './CreateDiscussion'

const ann = { _id: 'ann', username: 'ann' }
const created = { _id: 'new', t: 'c', name: 'new' }

registerRoomTypes()
signInAs('ann')
callbacks.add('openDiscussionCreationScreen', () => ({ parentChannel: 'Canteen', reply: 'Hello' }))

const create = async (rid?: string) => {
  onTestFinished(() => void vi.restoreAllMocks())
  Users.replaceAll([ann])
  ChatSubscription.replaceAll([{ _id: 'own', rid: 'lunch', name: 'lunch', t: 'c', u: ann }])
  const call = vi.spyOn(realtime, 'call').mockResolvedValue(created as never)
  vi.spyOn(roomTypes, 'openRouteLink').mockImplementation(() => undefined as never)
  draw(() => <CreateDiscussion rid={rid} />)
  await page.getByLabelText('Discussion name').fill(' Soup ')
  await page.getByRole('button', { name: 'Create' }).click()
  return call
}

test("a hook may set the first message and the parent's shown name, and another hears of the new room", async () => {
  const after = vi.fn()
  callbacks.add('afterDiscussion', after)
  const call = await create('lunch')
  await expect.element(page.getByLabelText('Parent channel')).toHaveValue('Canteen')
  // The room comes from the subscription and not from the hook, so prid is "lunch" while the field
  // shows "Canteen". The name goes out with its spaces. pmid is undefined without a message, which
  // toEqual ignores.
  expect(call.mock.calls).toEqual([
    ['createDiscussion', { prid: 'lunch', t_name: ' Soup ', reply: 'Hello', users: [] }],
  ])
  expect(after).toHaveBeenCalledExactlyOnceWith(ann, created)
})

test("a parent's name without a room is refused", async () => {
  const error = vi.spyOn(toast, 'error')
  // The hook's name makes the form complete even without a room, so the button can be pressed and
  // it is save that must refuse.
  expect(await create()).not.toHaveBeenCalled()
  expect(error).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Canteen...'))
})

test.each([
  ['a message', 'walrus', {}],
  ['a message that quotes another', 'walrus', { msg: '[ ](https://chat.example/channel/lunch?msg=one) walrus' }],
  // The server reads the name.
  ['an encrypted message', '', { cipherText: 'cipher' }],
])('the name of a discussion about %s is at first "%s"', async (_, name, fields) => {
  const message = { _id: 'm', rid: 'lunch', msg: 'walrus', ts: new Date(), u: ann, ...fields }
  draw(() => <CreateDiscussion rid="lunch" message={message} />)
  await expect.element(page.getByLabelText('Discussion name')).toHaveValue(name)
})

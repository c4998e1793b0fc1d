/*
 * Runs a visitor's widget and an agent against a shop with its own server, and checks what counts
 * as unread: the badge, the notice, the line above the first new message and what remains of them
 * on the next page. The tests minimise the widget before the agent answers, since an answer in
 * view is read at once. Several then change the server's data directly, to take agents away or to
 * end a chat behind the widget's back.
 */
import { expect, test } from 'vitest'
import { closeChat, findChat } from '../../server/areas/customerService/chats'
import { postMessage } from '../../server/chat/messages'
import { startShopJourney, straightToChat } from '../../testing/shop'

test('answers to a minimised widget are counted until the next message after opening, and outlive the chat', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = visitor.widget.locator('.screen__badge')
  await visitor.press('Minimize chat')
  // The wait begins before the answers are sent, as the first of them may already ask for the
  // sound.
  const sound = visitor.page.waitForRequest(/chime/)
  for (const text of ['One', 'Two', 'Three']) await agent.say(text)
  await expect.poll(() => badge.innerText()).toBe('3')
  await sound

  // Opening alone clears nothing: the notice still counts 3 and the line stands above "One". Only
  // "Four", which arrives in view, marks all as read and removes badge and notice.
  await visitor.chatButton.click()
  await visitor.sees(/^3 new messages since \d\d:\d\d [A-Z][a-z]{2} \d\d$/)
  expect(await visitor.widget.locator('.separator--unread + .message').innerText()).toBe('One')
  await agent.say('Four')
  await badge.waitFor({ state: 'detached' })
  expect(await visitor.widget.getByRole('alert').count()).toBe(0)

  await visitor.setEmail('vera@home.example')
  await visitor.press('Minimize chat')
  await agent.say('Bye')
  await badge.waitFor()
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  // The question about the transcript covers the answer.
  await visitor.widget.locator('.screen__body[inert]').waitFor({ state: 'attached' })
  await visitor.chatButton.click()
  // The answer to the transcript question uncovers "Bye", which must still be there although the
  // room is closed.
  await visitor.press('No')
  await expect.poll(() => visitor.heard('onChatEnded')).toHaveLength(1)
  await visitor.sees('Bye')
  // Another token means another visitor, who must see none of the earlier messages.
  await visitor.command('setGuestToken', 'the-next-customer')
  await visitor.composer.waitFor()
  expect(await visitor.texts()).toEqual([])
})

test('what is unread stays unread on the next page, where an open chat wins over the offline form', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await visitor.press('Minimize chat')
  const badge = visitor.widget.locator('.screen__badge')
  await agent.say('One')
  await badge.waitFor()
  // With both set to not available, a visitor without a chat would get the offline form. The open
  // chat has to come first.
  for (const id of ['id-sam', 'id-uma']) server.data.users.update(id, { $set: { statusLivechat: 'not-available' } })
  await enter(visitor.page)
  await expect.poll(() => badge.innerText()).toBe('1')
  await visitor.chatButton.click()
  await visitor.sees(/^One new message since/)
  expect(await visitor.texts()).toEqual(['Hello', 'One'])
})

test('what stood in the open widget is read once it closes or the page goes, unless a question covered it', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = visitor.widget.locator('.screen__badge')
  // Needs an open widget, because it starts by pressing "Minimize chat". That is why the widget is
  // opened again before the second call.
  const receiveClosed = async (text: string) => {
    await visitor.press('Minimize chat')
    await agent.say(text)
    await badge.waitFor()
  }
  await receiveClosed('One')
  await visitor.chatButton.click()
  await visitor.sees(/^One new message since/)
  await visitor.press('Minimize chat')
  await badge.waitFor({ state: 'detached' })
  await visitor.chatButton.click()

  await receiveClosed('Two')
  await visitor.chatButton.click()
  await visitor.sees('Two')
  // Leaving the page while "Two" is in view counts as having read it, so the next page draws no
  // line above it.
  await enter(visitor.page)
  await visitor.sees('Two')
  expect(await visitor.widget.locator('.separator--unread').count()).toBe(0)

  // The question this raises lies over the messages, so "Three" is unread even though the widget
  // is open. Closing the widget then must not mark it as read, and the badge stays at 1.
  await visitor.choose('Finish this chat')
  await agent.say('Three')
  await badge.waitFor()
  await visitor.command('minimizeWidget')
  await visitor.page.locator('[data-state=closed]').waitFor()
  expect(await badge.innerText()).toBe('1')
  // The last one that was read.
  server.data.messages.update({ msg: 'Two' }, { $set: { t: 'rm', msg: '', editedAt: new Date() } })
  // "Two" has lost its text, but its time still tells where reading ended. "Three" and "Four"
  // follow it, which makes 2.
  await agent.say('Four')
  await expect.poll(() => badge.innerText()).toBe('2')
})

test('a visitor who was away or cut off when the chat was closed still gets the last answer', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = visitor.widget.locator('.screen__badge')
  await visitor.press('Minimize chat')
  await visitor.page.goto('about:blank')
  await agent.say('It left today')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  for (const id of ['id-sam', 'id-uma']) server.data.users.update(id, { $set: { statusLivechat: 'not-available' } })
  // Two pages in a row, since merely loading one must not use up the unread answer.
  for (const _page of ['next', 'last']) {
    await enter(visitor.page)
    await expect.poll(() => badge.innerText()).toBe('1')
  }
  await visitor.chatButton.click()
  await visitor.sees('It left today')
  // Closing the widget over the ended chat finishes with it, so the page after that offers the
  // offline form.
  await visitor.press('Minimize chat')
  await badge.waitFor({ state: 'detached' })
  await enter(visitor.page)
  await visitor.chatButton.click()
  await visitor.sees('Leave a message')

  server.data.users.update('id-sam', { $set: { statusLivechat: 'available' } })
  const second = await startChat()
  // The connection is cut before the answer and the closing, so the widget has to learn of both
  // after it is back. Hence also the longer wait for `onChatEnded`.
  server.faults.set({ disconnect: 1000 })
  const room = findChat(server, { _id: second.agent.rid })!
  postMessage(server, { rid: room._id, msg: 'Good bye', u: room.servedBy! })
  closeChat(server, room, 'user', room.servedBy!, 'Done')
  await expect.poll(() => second.visitor.heard('onChatEnded'), { timeout: 15_000 }).toHaveLength(1)
  await second.visitor.sees('Good bye')
})

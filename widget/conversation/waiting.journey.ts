/*
 * Checks what a visitor sees while no agent has the chat: the place in the queue, the greeting,
 * and the loss of the agent's name when a chat goes back to the queue.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { delaySubscriptions, startShopJourney, straightToChat } from '../../testing/shop'

test('a waiting visitor is greeted once, and moves up in the queue', async () => {
  const { visit, takeChat } = await startShopJourney({ ...straightToChat, Livechat_waiting_queue_message: 'Soon' })
  const [first, second] = [await visit(), await visit()]
  await first.say('Hello')
  await first.sees('Your spot is #1')
  await second.say('Me too')
  await second.sees('Your spot is #2')
  // The chat taken is the first visitor's, which moves the second from place 2 to 1.
  await takeChat()
  await second.sees('Your spot is #1')
  // Sorted, because the order of the two does not matter here. A greeting repeated with the new
  // place would show up as a third text.
  expect((await second.texts()).sort()).toEqual(['Me too', 'Soon'])
  expect(await second.widget.locator('.separator--unread').count()).toBe(0)
  await expect.poll(async () => (await second.heard('onQueuePositionChange')).at(-1)).toMatchObject({ spot: 1 })
})

test('a chat that its agent returns to the queue has no agent, but a place', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const name = visitor.widget.getByRole('heading', { name: 'Sam Sato' })
  await name.waitFor()
  await agent.call('livechat:returnAsInquiry', agent.rid)
  await visitor.sees('Your spot is #1')
  expect(await name.count()).toBe(0)
})

test('a visitor learns the place in the queue also if the widget could not listen yet when it was given', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // Holds subscriptions back for 300 ms, so that the place can be given before the widget listens
  // for it.
  await delaySubscriptions(page, () => sleep(300))
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await visitor.sees('Your spot is #1')
})

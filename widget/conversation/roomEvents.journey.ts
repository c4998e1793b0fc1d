/*
 * Checks what live events do beyond adding a row: when a sound is played, and when the typing dots
 * go. Both tests replace a browser function inside the widget's frame before the events come, so
 * that sounds can be counted and a long delay cut short.
 */
import type { Route } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { startShopJourney, straightToChat } from '../../testing/shop'

test('only another’s new message makes a sound, and none while the sound is off', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const frame = visitor.page.frames()[1]
  // The real play still runs and its promise is handed on, so the widget can catch a refusal as
  // usual. It must be a function with its own this, the audio element.
  await frame.evaluate(() => {
    const { play } = Audio.prototype
    const played: Promise<void>[] = []
    Object.assign(window, { played })
    Audio.prototype.play = function () {
      played.push(play.call(this))
      return played.at(-1)!
    }
  })
  // Fails if the browser has refused to play one.
  const sounds = () => frame.evaluate('Promise.all(played).then((all) => all.length)')

  await agent.say('One')
  await expect.poll(sounds).toBe(1)

  // It answers a message that has to be fetched, and comes again with the preview of its link before that has arrived.
  const fetches: Route[] = []
  // Both requests for the parent are held, so two runs of receiveMessage wait for it with the same
  // reply. The first to go on adds it; the other finds it held and must stay silent.
  await visitor.page.route('**/livechat/message/earlier?*', (route) => void fetches.push(route))
  postMessage(server, { rid: agent.rid, tmid: 'earlier', msg: 'Reply', u: { _id: 'id-sam', username: 'sam' } })
  await expect.poll(() => fetches).toHaveLength(1)
  server.data.messages.update({ msg: 'Reply' }, { $set: { urls: [] } })
  await expect.poll(() => fetches).toHaveLength(2)
  const message = { _id: 'earlier', rid: agent.rid, msg: 'Earlier', ts: new Date() }
  for (const route of fetches) await route.fulfill({ json: { message } })
  await visitor.sees('Reply')
  await visitor.say('Mine')
  // It is held already and has been edited, and either is enough to keep it silent.
  server.data.messages.update({ msg: 'One' }, { $set: { msg: 'Edited', editedAt: new Date() } })
  await visitor.press('Disable notifications')
  await agent.say('Two')
  await expect
    .poll(async () => (await visitor.texts()).sort())
    .toEqual(['Earlier\n\nReply', 'Edited', 'Hello', 'Mine', 'Two'])
  // 'One' and 'Reply' make 2. By now the other texts are shown too, so a sound too many would have
  // been counted.
  expect(await sounds()).toBe(2)
})

test('an agent whose browser has closed stops typing', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const frame = visitor.page.frames()[1]
  // Done before the notice, since the delay is fixed when the timer starts. One second rather than
  // none lets the dots be seen first.
  await frame.evaluate(() => {
    const { setTimeout: later } = window
    Object.assign(window, {
      setTimeout: (work: () => void, delay: number, ...args: unknown[]) =>
        later(work, delay === 15_000 ? 1000 : delay, ...args),
    })
  })
  // Nobody repeats or withdraws it, so only the expiry can remove the dots.
  await agent.call('stream-notify-room', `${agent.rid}/typing`, 'Sam Sato', true)
  const dots = visitor.widget.locator('.typing-dots')
  await dots.waitFor()
  await dots.waitFor({ state: 'detached' })
})

/*
 * Ends chats from either side, and under bad timing, to show that an ending happens once and asks
 * about a transcript at most once. The usual means is delayAnswer: the test waits until the server
 * has given its answer, changes the state meanwhile, and then lets the outdated answer arrive.
 * What the visitor sees is checked together with the onChatEnded events that the host page hears,
 * since either could be right without the other.
 */
import { expect, test } from 'vitest'
import { delayAnswer, startShopJourney, straightToChat } from '../../testing/shop'

test('a chat stays if it can’t be closed; a question goes with it, and a late answer brings neither back', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ rest: 'livechat/room.close', error: 500 })
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await visitor.sees('Error closing chat.')
  await visitor.press('Dismiss this alert')
  server.faults.set({})
  // Without a line nobody knows whether the room is gone.
  await visitor.page.context().setOffline(true)
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await visitor.sees('Error closing chat.')
  await visitor.page.context().setOffline(false)
  await visitor.say('Still here')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Still here'])
  // Two attempts to close have failed by now, and neither may be reported as an end.
  expect(await visitor.heard('onChatEnded')).toEqual([])
  await visitor.choose('Finish this chat')
  await visitor.sees('Are you sure you want to finish this chat?')
  // Holds back a configuration that was made while the room was still open.
  const withRoom = await delayAnswer(visitor.page, '**/livechat/config*')
  await visitor.command('setGuestName', 'Vera')
  await withRoom.given
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await visitor.sees('Thanks for talking with us')
  // The visitor was still being asked whether to finish. The agent's closing settles that, so the
  // question goes without an error.
  expect(await visitor.widget.getByRole('alertdialog').count()).toBe(0)
  expect(await visitor.widget.getByText('Error closing chat.').count()).toBe(0)
  // The late answer still names the closed room and must not bring it back. Waiting for the
  // response along with its release makes sure that it has arrived before the test goes on.
  await Promise.all([visitor.page.waitForResponse(/livechat\/config/), withRoom.arrive()])
  await visitor.press('New Chat')
  await visitor.say('Again')
  await expect.poll(visitor.texts).toEqual(['Again'])
})

test('an agent’s last words stay, on the next page too, until the visitor begins a new chat', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await agent.say('Your voucher is TEA-2026, bye!')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  // With no agent available the next page could show something else in place of the chat, but the
  // ended talk has to come first.
  for (const id of ['id-sam', 'id-uma']) server.data.users.update(id, { $set: { statusLivechat: 'not-available' } })
  await visitor.sees('Thanks for talking with us')
  const talk = ['Hello', 'Your voucher is TEA-2026, bye!']
  expect(await visitor.texts()).toEqual(talk)
  expect(await visitor.composer.count()).toBe(0)
  await enter(visitor.page)
  await visitor.sees('Thanks for talking with us')
  await expect.poll(visitor.texts).toEqual(talk)

  // A new chat needs somebody to take it.
  server.data.users.update('id-sam', { $set: { statusLivechat: 'available' } })
  await visitor.press('New Chat')
  await visitor.say('Again')
  await expect.poll(visitor.texts).toEqual(['Again'])
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await visitor.sees('Thanks for talking with us')
  // When the visitor ends the chat its messages go at once, unlike after the agent's closing
  // above.
  expect(await visitor.texts()).toEqual([])
})

test('a chat that was closed while the connection was down ends when it is back', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ disconnect: 0 })
  await visitor.sees('Livechat is not connected.')
  // Changes the record alone, as nobody could hear a closing message now. On reconnecting, the
  // widget finds that the room it followed is gone and ends the chat then.
  server.data.rooms.update(agent.rid, { $set: { open: false } })
  await visitor.sees('Thanks for talking with us')
  await expect.poll(() => visitor.heard('onChatEnded')).toHaveLength(1)
})

test('the next visitor isn’t asked about the last one’s chat, however late the address for it comes', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  // Without an address there would be no question about a transcript, and the test would prove
  // nothing.
  await visitor.setEmail('vera@home.example')
  // The closing makes the widget fetch the configuration for the current address. That answer is
  // held until another visitor has taken over.
  const address = await delayAnswer(visitor.page, '**/livechat/config*')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await address.given
  await visitor.command('registerGuest', { name: 'Otto', email: 'otto@home.example' })
  await expect.poll(visitor.texts).toEqual([])
  // The address arrives for a chat that is no longer this visitor's, so it must lead to no
  // question.
  await Promise.all([visitor.page.waitForResponse(/livechat\/config/), address.arrive()])
  await visitor.say('Good day')
  await expect.poll(visitor.texts).toEqual(['Good day'])
  expect(await visitor.widget.getByRole('alertdialog').count()).toBe(0)
})

test('who has answered in one tab isn’t asked in another, however late the address comes there', async () => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await visitor.setEmail('vera@home.example')
  const other = await enter(await visitor.page.context().newPage())
  await expect.poll(other.texts).toEqual(['Hello'])
  // Only the second tab's answer is held, so the first can ask and be answered before the second
  // knows the address.
  const address = await delayAnswer(other.page, '**/livechat/config*')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await address.given
  await visitor.press('No')
  await other.sees('Thanks for talking with us')
  await Promise.all([other.page.waitForResponse(/livechat\/config/), address.arrive()])
  // The late address must neither stop the ending in this tab nor cause another.
  await expect.poll(() => other.heard('onChatEnded')).toHaveLength(1)
})

test.each(['agent', 'visitor'])(
  'when the %s closes the chat, it ends once, with one transcript question',
  async (closer) => {
    const { startChat, server, visitors } = await startShopJourney(straightToChat)
    const { visitor, agent } = await startChat()
    const emails: string[] = []
    // Collects the mail instead of sending it, so that the last checks can read who got what.
    server.mail = (to, text) => emails.push(`${to} ${text}`)
    await visitor.setEmail('vera@home.example')
    expect(visitors.find()).toMatchObject([{ visitorEmails: [{ address: 'vera@home.example' }] }])
    // An agent corrects it.
    visitors.update({}, { $set: { visitorEmails: [{ address: 'vera@work.example' }] } })

    if (closer === 'agent') await agent.call('livechat:closeRoom', agent.rid, 'Done')
    else {
      // The closing message overtakes the answer.
      server.faults.set({ rest: 'livechat/room.close', delay: 300 })
      // The closing message and the delayed answer both tell of the end, which must still count
      // once.
      await visitor.choose('Finish this chat')
      await visitor.press('Yes')
    }
    // The question has to show the address as the agent corrected it, not the one that the widget
    // was given.
    await visitor.sees('Would you like a copy of this chat by email? (vera@work.example)')
    // Once the spinner is gone the delayed answer has come too, and the question must have
    // outlived it.
    await visitor.widget.locator('.spinner').waitFor({ state: 'detached' })
    // Lets the transcript fail in one of the two runs, so that both the server's refusal and the
    // success are seen.
    if (closer === 'agent') server.faults.set({ rest: 'livechat/transcript', error: 'No mail today' })
    await visitor.press('Yes')
    await visitor.sees(closer === 'agent' ? 'No mail today' : 'Transcript sent')
    await visitor.press('New Chat')
    await visitor.composer.waitFor()
    expect(await visitor.texts()).toEqual([])
    expect(emails).toEqual(closer === 'agent' ? [] : ['vera@work.example guest-1: Hello'])
    expect(await visitor.heard('onChatEnded')).toHaveLength(1)
  },
)

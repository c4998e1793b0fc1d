/*
 * Plays through the agents' work with visitor chats in real browser pages against a test server.
 * Each test starts its own shop, brings chats in through the visitor's page or straight through
 * server functions, and then watches what the agents see. Calling a server function directly
 * stands for somebody else acting: a colleague, a visitor or the server itself. Faults set on the
 * server delay, refuse or cut the traffic to open the short gaps in which things can go wrong, and
 * setting an empty fault ends them. Much of the order of the steps is there to hit such a gap.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import {
  assignChat,
  closeChat,
  findChat,
  openChat,
  returnToQueue,
  transferToAgent,
  transferToDepartment,
} from '../../../server/areas/customerService/chats'
import { tables } from '../../../server/areas/customerService/tables'
import { customSounds } from '../../../server/areas/sounds'
import { postMessage, postSystemMessage } from '../../../server/chat/messages'
import { addMember, removeMember } from '../../../server/chat/rooms'
import { ServerError } from '../../../server/core/errors'
import type { Server } from '../../../server/core/server'
import { accessibilityFaults } from '../../../testing/accessibility'
import { press } from '../../../testing/controls'
import { openMessageMenu } from '../../../testing/messageMenu'
import { startShopJourney, straightToChat } from '../../../testing/shop'
import { openPanel } from '../../../testing/tabButtons'

const incoming = (page: Page) => page.getByRole('list', { name: 'Incoming Livechats' }).getByRole('link')
/**
 * Gives back a function instead of a promise, since expect.poll has to read the list anew on each
 * try.
 */
const waiting = (page: Page) => () => incoming(page).allInnerTexts()
/**
 * Limited to the room on the screen by .shown.
 */
const composer = (page: Page) => page.locator('.shown .js-input-message')

/** A visitor who waits in the queue, without a browser. */
const arrive = (server: Server, name: string, department?: string) => {
  // The name doubles as the token, which is why later requests can address this visitor as Eli or
  // Eve.
  const visitor = { token: name, username: `guest-${name}`, name, status: 'online', department, createdAt: new Date() }
  return openChat(server, tables(server).visitors.insert(visitor))
}

/**
 * Waits for the queue and then replaces the playing of sounds, so that a test can read which sound
 * was asked for from the body's data-played. It needs a plain function, as this is the audio
 * element. The replacement lives in the page and is lost when the page is loaded anew.
 */
const atWork = async (page: Page) => {
  await page.getByRole('heading', { name: 'Incoming Livechats' }).waitFor()
  await page.evaluate(() => {
    HTMLMediaElement.prototype.play = async function () {
      document.body.dataset.played = this.id
    }
  })
  return page
}

test('a chat is previewed by two agents, taken, edited, forwarded and closed', async () => {
  const { open, server, visit } = await startShopJourney(straightToChat)
  // Both agents must be at work before the visitor writes, or their sound would be played before
  // anything records it.
  const [sam, uma] = await Promise.all(['sam', 'uma'].map(async (name) => atWork(await open(name, '/home'))))
  const visitor = await visit()
  await visitor.say('Where is my order?')
  // Looking into a waiting chat does not take it, so the second agent finds it in his queue as
  // well.
  for (const agent of [sam, uma]) {
    await incoming(agent).click()
    await agent.getByText('You are in preview mode').waitFor()
    await agent.locator('.shown').getByText('Where is my order?').waitFor()
    expect(await agent.locator('body').getAttribute('data-played')).toBe('door')
  }
  // No entry of the message menu would work yet.
  const question = sam.locator('.shown .message', { hasText: 'Where is my order?' })
  await question.hover()
  // Waiting for the actions first gives the count below its meaning: before they are drawn it
  // would be zero anyway.
  await question.locator('.message-actions').waitFor({ state: 'attached' })
  expect(await question.locator('.message-actions__menu').count()).toBe(0)
  const panel = await openPanel(sam, 'external-search')
  const answer = panel.locator('.pn-row', { hasText: 'order number' }).getByRole('button')
  await answer.click()
  // Holds the taking back for half a second, so that the following keys are typed while it is
  // still under way.
  server.faults.set({ method: 'livechat:takeInquiry', delay: 500 })
  await press(sam, 'Take it!')
  await sam.keyboard.type(' Sam')
  await sam.locator('.js-input-message:focus').waitFor()
  // The prepared answer must have survived the change from preview to chat, with the typed word at
  // its end.
  expect(await composer(sam).inputValue()).toMatch(/^Could you give me your order number.* Sam$/)
  await uma.waitForURL('**/home')
  // Uma was only previewing, so she is sent home and told why.
  await uma.getByRole('status').getByText('A colleague has taken this chat.').waitFor()
  await expect.poll(waiting(uma)).toEqual([])

  await composer(sam).fill('')
  // Typed key by key, as a user would, so that the undo below has something to return to once the
  // answer has replaced it.
  await composer(sam).pressSequentially('To be replaced')
  await answer.click()
  await sam.keyboard.press('Control+z')
  expect(await composer(sam).inputValue()).toBe('To be replaced')
  await answer.click()
  await sam.keyboard.press('Enter')
  await visitor.sees(/^Could you give me your order number/)

  // The visitor may load the agent's files, but can't be written to directly.
  await press(sam, 'Actions')
  // The wait starts before the click that causes the event; started afterwards, it could miss it.
  // The same holds for the response below.
  const choosing = sam.waitForEvent('filechooser')
  await sam.getByRole('menuitem', { name: 'Computer' }).click()
  await (await choosing).setFiles('server/sample/cleaning-plan.png')
  const loading = visitor.page.waitForResponse(/file-upload/)
  await press(sam.getByRole('dialog'), 'Send')
  // Checked from the visitor's own page, so it is his session that is allowed to load the file.
  expect((await loading).status()).toBe(200)
  // It moves the question up, from under the pointer.
  await sam.locator('.shown .attachment-image img').waitFor()
  const menu = await openMessageMenu(question)
  expect(await menu.innerText()).not.toContain('Reply in Direct Message')
  // Nor can a discussion among colleagues invite them.
  await menu.getByText('Start a Discussion').click()
  await sam.getByLabel('Discussion name').waitFor()
  // The dialog is open at this point, and no person may have been filled in beforehand.
  expect(await sam.getByRole('dialog').locator('.pn-tags__tag').count()).toBe(0)
  await sam.keyboard.press('Escape')

  await openPanel(sam, 'visitor-info')
  // Keeps the form loading while the name is typed, which is the moment in which the keys could
  // still end up in the message.
  server.faults.set({ rest: 'livechat/visitors.info', delay: 500 })
  await press(panel, 'Edit')
  // What is typed before the form has loaded is not for the visitor.
  await sam.keyboard.type('Vera')
  await expect.poll(() => panel.getByLabel('Name').inputValue()).toContain('Vera')
  server.faults.set({})
  // The markup has to come back as plain text, in the heading awaited after the save.
  await panel.getByLabel('Name').fill('Vera <b>Lang</b>')
  await panel.getByLabel('Basket').fill('2 mugs')
  // An exact comparison: a further tag on offer would fail it too.
  expect(await panel.getByLabel('Tags').locator('option:not([hidden])').allTextContents()).toEqual([
    'complaint',
    'delivery',
  ])
  await panel.getByLabel('Tags').selectOption('delivery')
  await press(panel, 'Add')
  await press(panel, 'Save')
  await panel.getByRole('heading', { name: 'Vera <b>Lang</b>' }).waitFor()
  // The form has gone, and the focus is expected on the button that opened it.
  await panel.locator('.edit-livechat:focus').waitFor()
  // The s flag lets the dots run across line breaks, so this also checks the order of browser,
  // basket, agent and tags.
  expect(await panel.innerText()).toMatch(/Chrome.*Basket\s+2 mugs.*Agent\s+sam.*Tags\s+delivery/s)
  expect(await accessibilityFaults(sam, '.visitor-info, .livechat-section')).toEqual([])

  await press(panel, 'Forward')
  // The first press opens the form, the second sends it empty to get the message about a missing
  // choice.
  await press(panel, 'Forward')
  await panel.getByText('Please choose an agent or a department.').waitFor()
  await panel.getByRole('combobox', { name: 'Forward to user' }).fill('m')
  // The letter m occurs in Sam's name as well, but he serves the chat and is therefore left out of
  // the choice.
  await expect.poll(() => panel.locator('.pn-popup-list__item').allInnerTexts()).toEqual(['Uma Voss (@uma)'])
  await sam.keyboard.press('Enter')
  // Sam walks off to another room while the transfer is under way. Its success must be reported
  // there and not lead him away.
  server.faults.set({ method: 'livechat:transfer', delay: 500 })
  await press(panel, 'Forward')
  await sam.getByRole('link', { name: 'general' }).click()
  await sam.getByRole('status').getByText('Transferred').waitFor()
  expect(sam.url()).toContain('/channel/general')
  await visitor.sees('Uma Voss')

  await uma
    .getByRole('list', { name: /^Unread/ })
    .getByRole('link', { name: 'Vera' })
    .click()
  await uma.locator('.shown').getByText('Sam Sato transferred the chat to Uma Voss').waitFor()
  const info = (await openPanel(uma, 'visitor-info')).locator('.visitor-info')
  await press(info, 'Close')
  // Two spaces count as no comment, so the dialog has to stay and complain.
  await uma.getByPlaceholder('Please add a comment').fill('  ')
  await uma.keyboard.press('Enter')
  await uma.getByText('Please, add a comment to close the room').waitFor()
  await uma.getByPlaceholder('Please add a comment').fill('Solved')
  await uma.keyboard.press('Enter')
  // The length also shows that the visitor is told once and not twice.
  await expect.poll(() => visitor.heard('onChatEnded')).toHaveLength(1)

  await uma.getByText('This conversation is already closed.').waitFor()
  await uma.getByText('Conversation closed: Solved.', { exact: true }).waitFor()
  await info.getByText(/by: Agent/).waitFor()
  await (await openPanel(uma, 'visitor-history')).getByRole('link').waitFor()
}, 90_000)

test('a chat that was closed since the last visit opens at its address', async () => {
  const { open, server } = await startShopJourney()
  const room = arrive(server, 'Ada')
  assignChat(server, room, server.data.users.findOne('id-sam')!)
  // The parameter makes the client write to the console when it saves its cache, which the test
  // waits for.
  const sam = await open('sam', '/home?debugCachedCollection=true')
  const saved = new Set<string>()
  // The second word of such a line names the collection, so the set ends up holding rooms and
  // subscriptions.
  sam.on('console', (line) => line.text().endsWith('saving cache') && saved.add(line.text().split(' ')[1]))
  await sam.getByRole('link', { name: 'Ada' }).waitFor()
  // A change to both records gives both collections something to save while the chat is still
  // open.
  server.data.rooms.update(room._id, { $set: { fname: 'Ada Lind' } })
  server.data.subscriptions.update({ rid: room._id }, { $set: { fname: 'Ada Lind' } })
  await expect.poll(() => saved.has('rooms') && saved.has('subscriptions'), { timeout: 15_000 }).toBe(true)
  // Leaves the app, so that the closing below reaches no running page and the cache still holds an
  // open chat.
  await sam.goto('about:blank')

  closeChat(server, findChat(server, { _id: room._id })!, 'visitor', room.v, 'Bye')
  await sam.goto(`${server.url}/live/${room._id}`)
  await sam.getByText('This conversation is already closed.').waitFor()
  await (await openPanel(sam, 'visitor-info')).getByText(/by: Visitor/).waitFor()
  // The client's word is not enough: the subscription on the server has to be closed as well.
  expect(server.data.subscriptions.findOne({ rid: room._id })?.open).toBe(false)
})

test('a chat can be forwarded to the agent who had it when the manager last looked into it', async () => {
  const { open, server } = await startShopJourney()
  const [sam, uma, mia] = ['id-sam', 'id-uma', 'id-mia'].map((id) => server.data.users.findOne(id)!)
  const room = arrive(server, 'Ada')
  assignChat(server, room, sam)
  // Membership in general lets the change of its topic reach the manager, and that in turn makes
  // her client save its rooms.
  addMember(server, mia, server.data.rooms.findOne('id-general')!)
  await open('sam', '/home')
  const manager = await open('mia', `/live/${room._id}?debugCachedCollection=true`)
  await composer(manager).waitFor()
  // Set up before the update, since the line could otherwise be written before anybody listens.
  const saving = manager.waitForEvent('console', (line) => line.text().endsWith('rooms => saving cache'))
  server.data.rooms.update('id-general', { $set: { topic: 'Tea' } })
  await saving
  await manager.goto('about:blank')

  // Happens while the manager is away. Her saved copy may still name Sam as the agent, who would
  // then be left out of the choice; the last step expects him on offer.
  transferToAgent(server, findChat(server, { _id: room._id })!, uma, sam)
  await manager.goto(`${server.url}/live/${room._id}`)
  const panel = await openPanel(manager, 'visitor-info')
  await press(panel, 'Forward')
  await panel.getByRole('combobox', { name: 'Forward to user' }).fill('sam')
  await panel.getByText('Sam Sato (@sam)').waitFor()
})

test('a chat that is ended or forwarded leaves what its agent was writing, or says why it has gone', async () => {
  const { open, server, url } = await startShopJourney()
  // The helpers below address these chats by position: 0 is Ada, 1 Bo, 2 Cy, 3 Di, 4 Eli and 5
  // Fay.
  const chats = ['Ada', 'Bo', 'Cy', 'Di', 'Eli', 'Fay'].map((name) => arrive(server, name))
  for (const room of chats) assignChat(server, room, server.data.users.findOne('id-sam')!)
  // Looks the chat up again on each call, because its record has changed since it arrived.
  const end = (index: number) =>
    closeChat(server, findChat(server, { _id: chats[index]._id })!, 'visitor', chats[index].v, 'Bye')
  const forward = (index: number) => {
    // Ann stands in as the one who forwards, so Sam loses the chat without having done anything
    // himself.
    const [uma, ann] = ['id-uma', 'id-ann'].map((id) => server.data.users.findOne(id)!)
    transferToAgent(server, findChat(server, { _id: chats[index]._id })!, uma, ann)
  }
  // Who may read all chats can help in one without taking part.
  const manager = await open('mia', `/live/${chats[0]._id}`)
  await composer(manager).fill('Let me help')
  await manager.keyboard.press('Enter')
  await expect.poll(() => server.data.messages.findOne({ msg: 'Let me help' })).toBeDefined()

  const sam = await open('sam', `/live/${chats[0]._id}`)
  // Found by its role and name instead of by the composer's class, to read the text that is left
  // once the chat can no longer be answered.
  const unsent = sam.locator('.shown').getByRole('textbox', { name: 'Message' })
  await composer(sam).pressSequentially('It was sent')
  end(0)
  await sam.getByText('This conversation is already closed.').waitFor()
  expect(await unsent.inputValue()).toBe('It was sent')

  await sam.getByRole('link', { name: 'Cy' }).click()
  // The message is refused after a second, and the chat is forwarded within that time. The text
  // must return to the field although the room has become read only.
  server.faults.set({ method: 'sendMessage', error: 'error-not-allowed', delay: 1000 })
  await composer(sam).pressSequentially('It is on its way')
  await sam.keyboard.press('Enter')
  forward(2)
  await sam.getByText('This room is read only').waitFor()
  await sam.getByText('Not allowed').waitFor()
  expect(await unsent.inputValue()).toBe('It is on its way')
  // The refused message must not remain at the end of the list, where the note about the transfer
  // belongs.
  expect(await sam.locator('.shown .message').last().innerText()).toContain('transferred the chat to Uma Voss')

  // What the visitor tells others is there when the chat comes back, also after a cut.
  const cy = () => findChat(server, { _id: chats[2]._id })!
  const say = (msg: string) => postMessage(server, { rid: cy()._id, msg, u: cy().v })
  const sees = (msg: string) => sam.locator('.shown .message', { hasText: msg }).waitFor()
  const [agent, colleague] = ['id-sam', 'id-uma'].map((id) => server.data.users.findOne(id)!)
  transferToAgent(server, cy(), agent, colleague)
  await composer(sam).waitFor()
  const info = await openPanel(sam, 'visitor-info')
  await press(info, 'Forward')
  // The forward form is open when the chat is taken away. Cancelling it uncovers a panel whose
  // room could not be loaded, hence the Retry button.
  forward(2)
  await sam.getByText('This room is read only').waitFor()
  await press(info, 'Cancel')
  await press(info, 'Retry')
  // With the chat back, the panel recovers without another press; the empty navigation list shows
  // that it has loaded.
  transferToAgent(server, cy(), agent, colleague)
  await composer(sam).waitFor()
  await info.getByText('No results found').waitFor()
  forward(2)
  await sam.getByText('This room is read only').waitFor()
  // Waits for the new connection while cutting the old one, and gives the new socket to the caller
  // as the first element.
  const cut = () => Promise.all([sam.waitForEvent('websocket'), server.faults.set({ disconnect: 0 })])
  // The second round cuts the line once more just before the chat returns; the first does nothing
  // at that point.
  for (const [number, meanwhile] of [[4711, () => {}] as const, [4712, cut] as const]) {
    say(`My number is ${number}`)
    const [socket] = await cut()
    // A frame that mentions _deletedAt marks how far the new connection has got with catching up.
    await socket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('_deletedAt'))
    meanwhile()
    transferToAgent(server, cy(), agent, colleague)
    // This was said while Sam had no access, so it has to be fetched when the chat returns. The
    // question after it checks that new messages arrive by themselves again.
    await sees(`My number is ${number}`)
    expect(await composer(sam).inputValue()).toBe('It is on its way')
    say(`Is ${number} right?`)
    await sees(`Is ${number} right?`)
    forward(2)
    await sam.getByText('This room is read only').waitFor()
  }
  say('It is a red mug')
  // In a department's queue the chat belongs to nobody, so Sam can look into it again and is
  // offered to take it.
  transferToDepartment(server, cy(), 'id-orders', colleague)
  await sam.getByRole('button', { name: 'Take it!' }).waitFor()
  await sees('It is a red mug')
  forward(2)

  await sam.getByRole('link', { name: 'Di' }).click()
  await composer(sam).waitFor()
  // Nothing was typed here, so there is no text to keep and Sam is sent home with the reason,
  // unlike in Cy's chat.
  forward(3)
  await sam.waitForURL('**/home')
  await sam.getByRole('status').getByText('transferred the chat to Uma Voss').waitFor()

  await sam.getByRole('link', { name: 'Bo' }).click()
  await composer(sam).waitFor()
  end(1)
  // A server may also take a closed chat from its agent.
  removeMember(server, 'id-sam', chats[1]._id)
  await sam.waitForURL('**/home')
  // The closing came before the removal, and it is the closing that has to be given as the reason.
  await sam.getByRole('status').getByText('This conversation is already closed.').waitFor()

  await sam.getByRole('link', { name: 'Eli' }).click()
  // With the visitor deleted there is no chat left to show, so even a message being written does
  // not keep Sam in the room.
  await composer(sam).pressSequentially('To nobody')
  await fetch(`${url}/api/v1/livechat/visitor/Eli`, { method: 'DELETE' })
  await sam.waitForURL('**/home')
  await sam.getByRole('status').getByText('Eli').waitFor()

  await sam.getByRole('link', { name: 'Fay' }).click()
  await composer(sam).waitFor()
  // A server may also take the agent out before it deletes the chat.
  removeMember(server, 'id-sam', chats[5]._id)
  // Here no closing came first, so the loss of membership is the reason given.
  await sam.getByRole('status').getByText('You are no longer in "Fay"').waitFor()

  arrive(server, 'Gil')
  await incoming(sam).click()
  await sam.getByRole('button', { name: 'Take it!' }).waitFor()
  // The same deletion for a chat that is merely previewed: Sam never took part in it.
  await fetch(`${url}/api/v1/livechat/visitor/Gil`, { method: 'DELETE' })
  await sam.getByRole('status').getByText('Gil').waitFor()
  expect(sam.url()).toContain('/home')
})

test('a request for a video call is accepted or declined, and a chat can be searched', async () => {
  const { open, server } = await startShopJourney({ Jitsi_Enabled: true })
  const room = arrive(server, 'Ada')
  assignChat(server, room, server.data.users.findOne('id-sam')!)
  const actionLinks = [
    { i18nLabel: 'Accept', method_id: 'createLivechatCall' },
    { i18nLabel: 'Decline', method_id: 'denyLivechatCall' },
  ]
  // Posts the request directly on the server with its two links, in place of a visitor who asks
  // for a call. The cast keeps the compiler from checking their shape.
  postSystemMessage(server, room._id, 'livechat_video_call', '', room.v, { actionLinks: actionLinks as never })
  const sam = await open('sam', `/live/${room._id}`)
  await sam.getByText('New Video Call Request').waitFor()
  await press(sam, 'Accept')
  // Accepting asks for a confirmation before the conference is put up.
  await press(sam, 'Yes')
  await sam.locator('[id^=jitsiConference] iframe').waitFor()

  const panel = await openPanel(sam, 'parlonet-search')
  // It ends the conference, which stood there.
  await press(sam, 'Yes')
  await panel.getByPlaceholder('Search Messages').waitFor()
  // Declining ends the whole chat and not just the call, as the closed room on the server shows.
  await press(sam, 'Decline')
  await sam.getByText('This conversation is already closed.').waitFor()
  expect(server.data.rooms.findOne(room._id)?.open).toBe(false)
})

test('what a host page calls itself is text to the agent', async () => {
  const { open, server, url } = await startShopJourney({ UI_Use_Real_Name: true })
  const room = arrive(server, 'Eve')
  // Carries markup, and a $& that String.replace would fill in if the title were used as a
  // replacement text. It has to appear letter for letter.
  const title = '<img src=x onerror="document.title=1"> & $& __history__'
  // An address that would run as script when followed. It may be shown as text but must not become
  // a link.
  const pageInfo = { change: 'url', title, location: { href: 'javascript:alert(1)' } }
  const body = JSON.stringify({ token: 'Eve', rid: room._id, pageInfo })
  await fetch(`${url}/api/v1/livechat/page.visited`, { method: 'POST', body })
  // The colleague is made up on the spot, which allows markup and an ampersand in his name too.
  transferToAgent(server, room, server.data.users.findOne('id-sam')!, { _id: 'x', name: '<i>A & B</i>' })
  postMessage(server, { rid: room._id, msg: 'Hello', u: { ...room.v, name: 'W'.repeat(200) } })

  const sam = await open('sam', `/live/${room._id}`)
  await sam.getByText(`New Navigation: ${title} - javascript:alert(1)`).waitFor()
  await sam.getByText('New Chat Transfer: <i>A & B</i> transferred the chat to Sam Sato').waitFor()
  // The name is 200 wide letters long, and must be cut or wrapped so that the page stays usable.
  expect((await sam.locator('.message .user', { hasText: 'WWW' }).boundingBox())!.width).toBeLessThan(1000)
  const panel = await openPanel(sam, 'visitor-info')
  expect(await panel.getByText(title).getAttribute('href')).toBeNull()

  // The return answers late, so that it would show if it moved Sam a second time after he has left
  // for general.
  server.faults.set({ method: 'livechat:returnAsInquiry', delay: 500 })
  await press(panel, 'Return')
  await press(sam, 'Yes')
  await sam.waitForURL('**/home')
  await sam.getByRole('link', { name: 'general' }).click()
  await expect.poll(waiting(sam)).toEqual(['Eve'])
  // Longer than the delay of 500 milliseconds, so a late change of page would have happened by
  // now.
  await sam.waitForTimeout(600)
  expect(sam.url()).toContain('/channel/general')
})

// Runs twice, as the setting chooses between two ways of fetching the queue, and both have to give
// the same lists.
test.each([false, true])('the queue follows departments and survives a cut (by stream: %s)', async (byStream) => {
  const { open, server, departmentAgents, inquiries } = await startShopJourney({
    Livechat_enable_inquiry_fetch_by_stream: byStream,
  })
  const first = arrive(server, 'Ada')
  // Sam's departments can't be read at the start, and chats without a department have to show even
  // so.
  server.faults.set({ rest: 'livechat/agents/:id/departments', error: 500 })
  const sam = await open('sam', '/home')
  await expect.poll(waiting(sam)).toEqual(['Ada'])
  server.faults.set({})
  arrive(server, 'Bo', 'id-returns')
  // Who arrives in the same millisecond has no order.
  await sam.waitForTimeout(5)
  arrive(server, 'Cy', 'id-orders')
  // Bo waits for returns, where Sam does not work yet, and is therefore absent.
  await expect.poll(waiting(sam)).toEqual(['Ada', 'Cy'])

  // The list is drawn up before Di arrives, and answered after.
  server.faults.set({ rest: 'livechat/inquiries.queued', delay: 500 })
  // Watched for in just one of the two runs; in the other this is false and the step after it is
  // skipped.
  const asked = byStream && sam.waitForRequest(/inquiries\.queued/)
  departmentAgents.insert({ agentId: 'id-sam', departmentId: 'id-returns', username: 'sam', count: 0, order: 0 })
  // Seeing the request leave does not prove that it has arrived. A further round trip to the
  // server gives it the time before Di joins the queue.
  if (asked) await asked.then(() => sam.evaluate(() => fetch('/api/info').then(() => {})))
  arrive(server, 'Di', 'id-returns')
  // Bo was waiting before Sam joined the department, and has to appear in his place by time of
  // arrival instead of at the end.
  await expect.poll(waiting(sam)).toEqual(['Ada', 'Bo', 'Cy', 'Di'])

  server.faults.set({ disconnect: 0 })
  // Ada leaves and Ed arrives while the line is cut, so neither change can be relied on to come as
  // a message; the list has to be put right after reconnecting.
  inquiries.remove({ rid: first._id })
  arrive(server, 'Ed')
  await expect.poll(waiting(sam), { timeout: 15_000 }).toEqual(['Bo', 'Cy', 'Di', 'Ed'])

  server.data.setSetting('Livechat_guest_pool_max_number_incoming_livechats_displayed', 2)
  // The limit keeps the two who have waited longest of the four.
  await expect.poll(waiting(sam)).toEqual(['Bo', 'Cy'])
  // An agent who is not available sees no waiting chats, and the link to the queue goes as well.
  await sam.getByRole('switch', { name: 'Available' }).click()
  await expect.poll(waiting(sam)).toEqual([])
  expect(await sam.getByRole('link', { name: 'Queue' }).count()).toBe(0)
})

test('a failed preview can be tried again, and the taker stays while the room is late', async () => {
  const { open, server, inquiries } = await startShopJourney()
  const room = arrive(server, 'Ada')
  // Together with Ada 201 chats wait, yet fewer than 60 links may be in the page: a long queue is
  // drawn in part.
  for (let count = 0; count < 200; count++) arrive(server, `Guest ${count}`)
  server.faults.set({ rest: 'livechat/inquiries.getOne', error: 'error-not-allowed' })
  const sam = await open('sam', `/live/${room._id}`)
  await sam.getByRole('button', { name: 'Retry' }).waitFor()
  await incoming(sam).first().waitFor()
  expect(await incoming(sam).count()).toBeLessThan(60)
  server.faults.set({})
  await press(sam, 'Retry')

  server.replaceMethod('livechat:takeInquiry', () => {
    throw new ServerError('error-not-allowed', 'Inquiry already taken')
  })
  await press(sam, 'Take it!')
  await sam.getByText('Inquiry already taken').waitFor()
  // Marks the inquiry as taken but leaves the room's record alone, as if the room were late. Sam
  // must stay in the chat until the update below names him as its agent.
  server.replaceMethod('livechat:takeInquiry', (id) => inquiries.update(String(id), { $set: { status: 'taken' } }))
  await press(sam, 'Take it!')
  await expect.poll(waiting(sam)).not.toContain('Ada')
  server.data.rooms.update(room._id, {
    $set: { servedBy: { _id: 'id-sam', username: 'sam' }, departmentId: 'id-orders' },
  })
  await composer(sam).waitFor()

  // A click from within the page works wherever the list has been scrolled to.
  await sam.locator('.rooms-list').evaluate((list) => list.querySelector<HTMLElement>('[href$="queue"]')!.click())
  const rows = () => sam.locator('tbody tr').allInnerTexts()
  // The 1 for Sam is the chat given to him above under the department Orders.
  await expect
    .poll(rows)
    .toEqual([expect.stringMatching(/sam\s+Orders\s+1/), expect.stringMatching(/uma\s+Returns\s+0/)])
  await sam.getByLabel('Department').selectOption('Returns')
  await press(sam, 'Filter')
  await expect.poll(rows).toEqual([expect.stringMatching(/uma/)])
})

test('a cut during the start leaves the queue, and a chat that a colleague returns to it rings again', async () => {
  const { open, server } = await startShopJourney()
  // The answer about the routing gets lost during the start, so the queue can't be set up at
  // first.
  server.faults.set({ method: 'livechat:getRoutingConfig', drop: true })
  const sam = await open('sam', '/home')
  await sam.getByRole('switch', { name: 'Available' }).waitFor()
  server.faults.set({})
  server.faults.set({ disconnect: 0 })
  // The queue's heading appears only if the client asks again after the cut.
  await atWork(sam)
  const played = () => sam.locator('body').getAttribute('data-played')
  const room = arrive(server, 'Ada')
  await expect.poll(played).toBe('door')
  const uma = server.data.users.findOne('id-uma')!
  assignChat(server, room, uma)
  await expect.poll(waiting(sam)).toEqual([])
  // Removes the trace of the first ring; it would otherwise satisfy the check below without a
  // second one.
  await sam.locator('body').evaluate((body) => body.removeAttribute('data-played'))
  returnToQueue(server, findChat(server, { _id: room._id })!, uma)
  await expect.poll(played).toBe('door')
})

test('a chat that nobody has opened rings from the first click on, whatever becomes of the line', async () => {
  const { open, server } = await startShopJourney({ Livechat_continuous_sound_notification_new_livechat_room: true })
  const { _id } = customSounds(server).findOne({ name: 'Shop bell' })!
  server.data.users.update('id-sam', { $set: { 'settings.preferences.newRoomNotification': _id } })
  // Assigned before Sam signs in, so the chat is already there unopened when his page starts.
  transferToAgent(server, arrive(server, 'Ada'), server.data.users.findOne('id-sam')!, { _id: 'id-uma', name: 'Uma' })
  const sam = await open('sam', '/home')
  // The browser takes whatever a test evaluates for a click, and would refuse nothing.
  await sam.addInitScript(() => {
    const { play } = HTMLMediaElement.prototype
    // Refuses to play like a browser before the first user action. The listener on click runs in
    // the capture phase, so the real function is back before the page's own handlers try again.
    HTMLMediaElement.prototype.play = () => Promise.reject()
    addEventListener('click', () => Object.assign(HTMLMediaElement.prototype, { play }), true)
  })
  // The script above takes effect from the next load on, hence the reload.
  await sam.reload()
  const bell = sam.locator(`audio[id="${_id}"]`)
  // A sound that plays once is not enough: it has to loop and be running.
  const isRinging = () => bell.evaluate(({ loop, paused }: HTMLAudioElement) => loop && !paused)
  await sam.getByRole('link', { name: 'Ada' }).waitFor()
  await bell.waitFor({ state: 'attached' })
  expect(await isRinging()).toBe(false)
  // Any click will do; the heading is chosen as it opens nothing.
  await sam.getByRole('heading', { name: 'Incoming Livechats' }).click()
  await expect.poll(isRinging).toBe(true)

  const [socket] = await Promise.all([sam.waitForEvent('websocket'), server.faults.set({ disconnect: 0 })])
  // The list of sounds has come again over the new connection, and the ringing must not have
  // stopped over it.
  await socket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('Shop bell'))
  expect(await isRinging()).toBe(true)
  // A subscription without ls counts as not yet opened.
  const unopened = () => server.data.subscriptions.find({ t: 'l' }).filter(({ ls }) => !ls)
  await sam.getByRole('link', { name: 'Ada' }).click()
  await expect.poll(unopened).toEqual([])
  expect(await isRinging()).toBe(false)

  arrive(server, 'Bo')
  await incoming(sam).click()
  await press(sam, 'Take it!')
  await composer(sam).waitFor()
  // Sam took this chat himself and has it on the screen, so it is marked as opened and must not
  // start the bell.
  await expect.poll(unopened).toEqual([])
  expect(await isRinging()).toBe(false)
})

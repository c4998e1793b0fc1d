/*
 * Checks how single messages look to the visitor: files, quotes, emoji, system notes and the
 * traces of a hidden agent. The tests put records straight into the server's data or its streams
 * where an agent's usual calls could not produce the case, and then compare the texts of the rows.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { startShopJourney, straightToChat } from '../../testing/shop'

test('a file is downloaded with the cookies of the chat, and a refusal is told', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const file = { name: 'order.txt', mimeType: 'text/plain', buffer: Buffer.from('Two kettles') }
  await visitor.widget.locator('input[type=file]').setInputFiles(file)
  // The wait begins before the click, or the event could be missed.
  const downloaded = visitor.page.waitForEvent('download')
  await visitor.press(file.name)
  const download = await downloaded
  expect(download.suggestedFilename()).toBe(file.name)
  expect(await readFile(await download.path(), 'utf8')).toBe('Two kettles')

  // The row stays while its file is gone, so the same click now meets a refusal.
  server.files.clear()
  await visitor.press(file.name)
  await visitor.sees('The file could not be downloaded.')
})

test('a hidden agent stays hidden, a reply quotes its parent, and messages of other rooms stay out', async () => {
  const { startChat, server } = await startShopJourney({ ...straightToChat, Livechat_show_agent_info: false })
  const { visitor, agent } = await startChat()
  const { _id: tmid } = server.data.messages.findOne({ rid: agent.rid, msg: 'Hello' })!
  const u = { _id: 'id-sam', username: 'sam' }
  // The notice carries the agent's full name, which receiveTyping must ignore while the agent is
  // hidden.
  await agent.call('stream-notify-room', `${agent.rid}/typing`, 'Sam Sato', true)
  server.streams.emit('livechat-room', agent.rid, [{ type: 'agentData', data: { ...u, hiddenInfo: true } }])
  // It comes over this room's stream but names another room, and receiveMessage goes by the rid of
  // the message.
  server.emit('room-messages', agent.rid, { _id: 'stray', rid: 'another', msg: 'Stray', u, ts: new Date() })
  // Sent after the stray one, so once it is shown the stray one has had its turn.
  server.data.messages.insert({ rid: agent.rid, tmid, msg: 'Hello to you', u, ts: new Date() })
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Hello\n+Hello to you$/)])
  // The markup is searched and not just the text, so a name in an attribute would be found too.
  expect(await visitor.widget.locator('#app').innerHTML()).not.toMatch(/\bsam\b/i)
})

test('what an agent writes arrives as written: lines, emoji and what goes with a file, but no empty notes', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  // Messages count as unread only while the visitor isn't looking, and the badge is what shows the
  // count.
  await visitor.press('Minimize chat')
  await agent.call('createDiscussion', { prid: agent.rid, t_name: 'How come?', users: [] })
  await agent.say('Main Street 1\n12345 Town :smile: :none: `:smile:`')
  const file = { title: 'invoice.pdf', title_link: '/invoice.pdf', description: 'Please *sign* <b>\nand send' }
  const u = { _id: 'id-sam', username: 'sam' }
  server.data.messages.insert({ rid: agent.rid, msg: '', u, ts: new Date(), attachments: [file] })
  // The address and the file make 2. The file counts although its text is empty, since its
  // title_link can be shown; the note about the discussion does not.
  await expect.poll(() => visitor.widget.locator('.screen__badge').innerText()).toBe('2')
  await visitor.chatButton.click()
  // An unknown emoji and one inside backticks stay as typed, and so do the asterisks and the tag
  // in the description.
  await expect
    .poll(visitor.texts)
    .toEqual([
      'Hello',
      'Main Street 1\n12345 Town 😄 :none: :smile:',
      expect.stringMatching(/^invoice\.pdf\s+Please \*sign\* <b>\nand send$/),
    ])
})

test('replies in threads arrive with their files, and what was answered can still be corrected and plays on', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const { _id: tmid } = server.data.messages.findOne({ rid: agent.rid, msg: 'Hello' })!
  const u = { _id: 'id-sam', username: 'sam' }
  // The element itself is kept, to tell later whether the row was replaced by one that looks the
  // same.
  const row = await visitor.widget.locator('.message').elementHandle()
  const attachments = [{ title: 'invoice.pdf', title_link: '/invoice.pdf' }]
  postMessage(server, { rid: agent.rid, tmid, msg: '', u, attachments })
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Hello\s+invoice\.pdf$/)])
  // An answer changes neither type, text nor attachments of its parent, so receiveMessage must
  // leave the held record alone. A new row would stop a playing video.
  expect(await row!.evaluate((element) => element.isConnected)).toBe(true)
  // Here the text differs, so the record is replaced.
  server.data.messages.update(tmid, { $set: { msg: 'Hello there', editedAt: new Date() } })
  await expect.poll(async () => (await visitor.texts())[0]).toBe('Hello there')
})

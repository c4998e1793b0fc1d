/*
 * Times the drawing of message rows and gives each result as a ratio of two ways to do the work,
 * so that the machine's speed largely cancels out. The records come from a sample conversation and
 * are shared by the figures. The first two figures draw a bare list, while the third opens a room
 * and lets messages arrive in it. Each awaits `start` first, which fills the settings and waits
 * for the emoji.
 */
import { render } from 'solid-js/web'
import talk from '../../server/sample/general.txt?raw'
import { messageSettings } from '../../testing/messageSettings'
import { figure, sideBySide } from '../../tools/figures'
import { emoji } from '../foundation/chat/emoji'
import { ChatMessage } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { StreamerCentral } from '../foundation/network/streams'
import { settings } from '../foundation/settings'
import { flush, ReactiveVar } from '../platform/reactivity'
import { Include } from '../platform/templates'
import { upsertMessageBulk } from '../rooms/history/upsertMessage'
import '../rooms/list/MentionTicks'
import { MessageRows } from '../rooms/list/MessageRows'
import { Messages } from '../rooms/list/Messages'
import { messageContext } from '../rooms/list/renderContext'
import { createRoomList } from '../rooms/list/roomList'
import { RoomManager } from '../rooms/RoomManager'
import './Message'
import './previews/Preview'
import './reactions/Reactions'
import { startMessageTexts } from './text/renderChain'

/**
 * Drops the lines that start with two spaces and a colon, and the "===" lines, then cuts before
 * each line that starts with a word, a colon and a space. For example, "re ann: Yes" gives "ann"
 * and "Yes". A piece without a speaker or without text makes exec return null, and `message`
 * throws when it reaches that entry.
 */
const said = talk
  .replace(/^ {2}:.*\n|^===\n/gm, '')
  .split(/^(?:re )?(?=\w+: )/m)
  .map((line) => /^(\w+): ([\s\S]*)/.exec(line.trim())!)

const reactions = { ':tada:': { usernames: ['ann', 'ben'] }, ':smile:': { usernames: ['cy'] } }
const card = {
  url: 'https://parlonet.example/notes',
  parsedUrl: { host: 'parlonet.example', protocol: 'https:' },
  meta: { ogTitle: 'Notes', ogDescription: 'What we measured.' },
}

/**
 * Starts the conversation over when it runs out. Among the first 1,000, the indexes 3, 13, 23 and
 * so on give 100 messages with reactions, and 7, 32, 57 and so on give 40 with a card. No message
 * has both.
 */
const message = (index: number): MessageRecord => {
  const [, username, msg] = said[index % said.length]
  const mentions = [...msg.matchAll(/@(\w+)/g)].map(([, name]) => ({ _id: name, username: name, name }))
  const u = { _id: username, username, name: `${username} Sample` }
  return {
    _id: `message${index}`,
    rid: 'general',
    msg,
    u,
    mentions,
    ts: new Date(1_700_000_000_000 + index * 150_000),
    ...(index % 10 === 3 && { reactions }),
    ...(index % 25 === 7 && { urls: [card] }),
  }
}
const thousand = Array.from({ length: 1000 }, (_, index) => message(index))

const start = async () => {
  for (const [key, value] of Object.entries(messageSettings)) settings.dict.set(key, value)
  startMessageTexts()
  // Rows drawn before the emoji are there would differ from those drawn later, and so would their
  // cost.
  while (!emoji.list[':tada:']) await new Promise((resolve) => setTimeout(resolve, 10))
  flush()
}

const addList = () => document.body.appendChild(document.createElement('ul'))

/**
 * Takes a function, so that the rows follow a reactive value read in it. The caller has to call
 * the returned function to take them away.
 */
const draw = (list: HTMLElement, messages: () => MessageRecord[]) => {
  const remove = render(() => {
    const { u, room, subscription, settings } = messageContext('general')
    return <Messages messages={messages()} {...{ u, room, subscription, settings }} shouldCollapseReplies />
  }, list)
  // Forces layout, which is part of the cost.
  list.getBoundingClientRect()
  return remove
}

figure('1,000 real messages drawn, to setting their finished markup by innerHTML', 3, async () => {
  await start()
  const [ours, theirs] = [addList(), addList()]
  const remove = draw(ours, () => thousand)
  const finished = ours.innerHTML
  remove()
  return sideBySide(
    () => draw(ours, () => thousand)(),
    () => {
      // biome-ignore lint/plugin: this is what the gate is measured against
      theirs.innerHTML = finished
      theirs.getBoundingClientRect()
      theirs.textContent = ''
    },
  )
})

figure('one message that comes to 1,000 others, to drawing them all', 0.02, async () => {
  await start()
  const [ours, all] = [addList(), addList()]
  // The first 1,000 records are the same objects in both arrays, so only message1000 differs. It
  // has neither reactions nor a card.
  const more = [...thousand, message(1000)]
  const shown = new ReactiveVar(thousand)
  const remove = draw(ours, () => shown.get())
  const ratio = sideBySide(
    () => {
      // Alternately adds and removes the message.
      shown.set(shown.get() === more ? thousand : more)
      flush()
      ours.getBoundingClientRect()
    },
    () => draw(all, () => thousand)(),
  )
  remove()
  return ratio
})

const openRoom = () => {
  const place = document.body.appendChild(document.createElement('div'))
  RoomManager.open({ _id: 'general', t: 'c', name: 'general' })
  const remove = render(() => {
    const list = createRoomList('general', () => {})
    return (
      <>
        <MessageRows rid="general" list={list} />
        <Include name="mentionTicks" data={{ list: list.element, changes: list.drawn }} />
      </>
    )
  }, place)
  // A fixed height makes the list scroll within itself, instead of growing with its messages.
  Object.assign((place.firstElementChild as HTMLElement).style, { blockSize: '700px', overflow: 'auto' })
  return () => {
    remove()
    place.remove()
    RoomManager.close('general')
  }
}

/** Each message that the socket has received is a task of its own. */
const receive = (messages: MessageRecord[]) => {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = ({ data }) =>
    StreamerCentral.dispatch({
      msg: 'changed',
      collection: 'stream-room-messages',
      fields: { eventName: 'general', args: [data] },
    })
  for (const message of messages) port2.postMessage(message)
}

figure('200 messages that come one by one between two frames, to the same in one answer', 3, async () => {
  await start()
  const close = openRoom()
  const [before, news] = [thousand.slice(0, 100), thousand.slice(100, 300)]
  const timeUntilDrawn = async (arrive: () => void) => {
    ChatMessage.replaceAll(before)
    // Lets the old rows be drawn first. Otherwise the last round's rows could still be there, and
    // the loop below would end at once.
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
    const begun = performance.now()
    arrive()
    while (!document.getElementById(news.at(-1)!._id)) await new Promise((resolve) => setTimeout(resolve))
    document.body.getBoundingClientRect()
    return performance.now() - begun
  }
  const ratios: number[] = []
  for (let round = 0; round < 15; round++) {
    const oneByOne = await timeUntilDrawn(() => receive(news))
    ratios.push(oneByOne / (await timeUntilDrawn(() => upsertMessageBulk({ msgs: news }))))
  }
  close()
  // The median of the 15 ratios, with seven on either side. The sort needs a comparator, since the
  // default one compares numbers as text.
  return ratios.sort((a, b) => a - b)[7]
})

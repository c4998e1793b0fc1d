/*
 * Fills a server with sample chats. The closed ones are written straight into the tables as
 * finished records, while the open ones go through `openChat`, `assignChat` and `postMessage`, as
 * live chats would. Names, topics and lengths follow from a running count, so they come out the
 * same each time. The agents named here must already be users.
 */
import { postMessage } from '../../../chat/messages'
import { userRef } from '../../../chat/users'
import type { Server } from '../../../core/server'
import { ago, day, minute } from '../../../sample/time'
import { sampleId } from '../../../sample/users'
import { assignChat, openChat } from '../chats'
import { type LivechatRoom, tables } from '../tables'

const firstNames = ['Lena', 'Omar', 'Priya', 'Jonas', 'Chloe', 'Mateo', 'Hana', 'Felix', 'Noor', 'Tom', 'Ines']
const lastNames = ['Berg', 'Haddad', 'Nair', 'Weber', 'Martin', 'Rossi', 'Kim']

/** The visitor and the agent take turns. */
const topics = [
  {
    department: 'orders',
    agent: 'sam',
    tag: 'delivery',
    lines: ['Where is my parcel?', 'It left us today, and should reach you on Thursday.', 'Thank you!'],
  },
  {
    department: 'returns',
    agent: 'uma',
    tag: 'refund',
    lines: ['The jacket is too small.', 'Would you like another size, or a refund?', 'A refund, please.', 'Done.'],
  },
  {
    department: 'orders',
    agent: 'sam',
    tag: 'complaint',
    lines: ['I was charged twice.', 'I am sorry. The second charge is on its way back to you.'],
  },
]

const days = 35

/** Five weeks of closed chats, for the console's lists and charts. */
const addClosedChats = (server: Server) => {
  const { data } = server
  let count = 0
  for (let back = days - 1; back >= 0; back--) {
    // A day gets 3 to 9 chats: 34 days back it is 3 + 170 % 7 = 5, and today 3. Each seven days
    // hold 42 chats, which makes 210 in all.
    for (let left = 3 + ((back * 5) % 7); left > 0; left--) {
      count++
      const { department, agent, tag, lines } = topics[count % topics.length]
      // As `left` falls, the chats of a day start 47 minutes apart and ever later. Nine of them
      // span about seven hours, so the days don't overlap and `count` rises with time.
      const ts = ago(back * day + left * 47 * minute)
      // The time of a turn, with a fixed step for each chat of 25 to 164 seconds. Chat 1 has a
      // step of 25 + 37 = 62, so its four lines come at 0, 62, 124 and 186 seconds, and it closes
      // at 310. Even the slowest chat ends within the 47 minutes before the next.
      const after = (turn: number) => new Date(ts.getTime() + turn * (25 + ((count * 37) % 140)) * 1000)
      // The lists have 11 and 7 names, which share no divisor, so a full name returns only after
      // 77 chats.
      const name = `${firstNames[count % firstNames.length]} ${lastNames[count % lastNames.length]}`
      const visitor = tables(server).visitors.insert({
        token: crypto.randomUUID(),
        username: `visitor-${count}`,
        name,
        status: 'offline',
        createdAt: ts,
      })
      const v = { _id: visitor._id, username: visitor.username }
      const servedBy = userRef(data.users.findOne({ username: agent })!)
      // `lm` and `msgs` are worked out from the lines and must agree with the messages inserted
      // below.
      const room: LivechatRoom = {
        _id: sampleId(`chat-${count}`),
        t: 'l',
        fname: name,
        v,
        servedBy,
        departmentId: sampleId(department),
        tags: [tag],
        ts,
        lm: after(lines.length - 1),
        msgs: lines.length,
        usersCount: 0,
        open: false,
        closedAt: after(lines.length + 1),
        closedBy: servedBy,
        closer: 'user',
      }
      data.rooms.insert(room)
      for (const [turn, msg] of lines.entries()) {
        data.messages.insert({ rid: room._id, msg, ts: after(turn), u: turn % 2 ? servedBy : { ...v, name } })
      }
    }
  }
}

/** Each agent is in the middle of a chat, and one visitor waits in the queue. */
const openChats = [
  {
    name: 'Rosa Lind',
    department: 'orders',
    agent: 'sam',
    lines: ['Hello, my order has not arrived.', 'I am sorry. When did you place it?', 'Last Monday. Two blue mugs.'],
  },
  {
    name: 'Ivo Marek',
    department: 'returns',
    agent: 'uma',
    lines: ['The teapot came with a crack.', 'What a pity! Would you like a new one?', 'Yes. Do I return this one?'],
  },
  { name: 'Tess Okoro', department: 'orders', lines: ['Can I still change the address of my order?'] },
]

const addOpenChats = (server: Server) => {
  const { data } = server
  for (const { name, department, agent: username, lines } of openChats) {
    const handle = name.toLowerCase().replace(' ', '.')
    // With three lines the chat began 4 minutes ago, and the messages follow 3, 2 and 1 minutes
    // ago, so the start comes before the first message.
    const began = ago((lines.length + 1) * minute)
    const visitor = tables(server).visitors.insert({
      token: crypto.randomUUID(),
      username: handle,
      name,
      status: 'online',
      department: sampleId(department),
      visitorEmails: [{ address: `${handle}@mail.example` }],
      createdAt: began,
    })
    const room = openChat(server, visitor)
    // The room's start is moved back to `began`, or it would not fit the messages, which are dated
    // in the past.
    data.rooms.update(room._id, { $set: { ts: began } })
    // Without a username there is no agent: the chat isn't assigned, stays in the queue, and all
    // its lines are the visitor's.
    const agent = username ? data.users.findOne({ username }) : undefined
    if (agent) assignChat(server, room, agent)
    for (const [turn, msg] of lines.entries()) {
      const u = agent && turn % 2 ? agent : visitor
      postMessage(server, { rid: room._id, msg, u, ts: ago((lines.length - turn) * minute) })
    }
  }
}

export const addSampleChats = (server: Server) => {
  addClosedChats(server)
  addOpenChats(server)
}

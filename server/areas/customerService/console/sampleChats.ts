import { userRef } from '../../../chat/users'
import type { Server } from '../../../core/server'
import { ago, day, minute } from '../../../sample/time'
import { sampleId } from '../../../sample/users'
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
export const addSampleChats = (server: Server) => {
  const { data } = server
  let count = 0
  for (let back = days - 1; back >= 0; back--) {
    for (let left = 3 + ((back * 5) % 7); left > 0; left--) {
      count++
      const { department, agent, tag, lines } = topics[count % topics.length]
      const ts = ago(back * day + left * 47 * minute)
      const after = (turn: number) => new Date(ts.getTime() + turn * (25 + ((count * 37) % 140)) * 1000)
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

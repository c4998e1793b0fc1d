/*
 * Fills a server with sample data before it is used. Each sample room's talk is read into
 * messages, from which its room record and its memberships are derived; the tables are then
 * filled, users and passwords first. Rooms and messages refer to each other, and the code relies
 * on sharing the same objects: a message completed late is also complete as the lastMessage of its
 * room.
 */
import type { MessageRecord, RoomRecord, SubscriptionRecord, UserRecord } from '../client/foundation/data/records'
import { namedIn, quote } from './areas/messages'
import { directRoomId } from './areas/rooms'
import { digest } from './credentials'
import { customStatuses, permissions, roles, settings } from './defaults'
import {
  ago,
  attachments,
  day,
  id,
  minute,
  moreRooms,
  newcomers,
  people,
  person,
  rooms,
  type SampleRoom,
} from './sample'
import type { Server } from './server'

export interface SampleOptions {
  /** Gives ann that many rooms. */
  subscriptions?: number
  /** Fills `general` with that many messages. */
  messages?: number
  /** Starts before any set-up: nobody there, and only one room. */
  empty?: boolean
}

/**
 * An empty variable counts as unset here, since || passes over the empty string.
 */
export const samplePassword = process.env.SAMPLE_PASSWORD || 'parlonet'

type Find = (username: string) => UserRecord

const stamp = { _updatedAt: ago(0) }
const refer = ({ _id, username, name }: UserRecord) => ({ _id, username, name })

/**
 * Never ends by itself, so the reader has to stop it by count. The talk needs at least one line
 * with a speaker, or that count is never reached. The "===" puts a night between two rounds.
 */
function* overAndOver(talk: string[]) {
  for (;;) yield* [...talk, '===']
}

/**
 * Messages from the lines of a talk: "who: text", going on in lines that begin with blanks. "re who: text" answers
 * the message above in its thread, and "===" lets a night pass. To the last message, "  :emoji: who who" reacts, and
 * "  <name>" adds a sample attachment or what that person has said last.
 */
const readTalk = (rid: string, { talk, quiet = 5 * minute }: SampleRoom, find: Find, count?: number) => {
  // Times are first counted from zero, as the length of the talk is known only at its end. Thread
  // is the latest message that was not a reply, and gets the replies that follow.
  const messages: MessageRecord[] = []
  let time = 0
  let thread: MessageRecord | undefined
  // A count of 0 or none reads the talk once, as it stands.
  for (const line of count ? overAndOver(talk) : talk) {
    // For "re ben: Yes" this gives "re ", "ben" and "Yes". Other lines match nothing and leave all
    // three undefined.
    const [, reply, who, text] = /^(re )?([\w-]+): (.*)/.exec(line) ?? []
    const last = messages.at(-1)
    if (who) {
      // Stops only when one message too many begins, so reactions and further lines that belong to
      // the last wanted message are still read.
      if (messages.length === count) break
      // The gaps look irregular but are the same in every run: 1, 8, 4 and 11 minutes for the
      // first four messages, and never less than 1, so the dates keep rising.
      time += (1 + ((messages.length * 7) % 11)) * minute
      const { _id, username, name } = find(who)
      const message: MessageRecord = {
        _id: `${rid}-${messages.length + 1}`,
        rid,
        msg: text,
        u: { _id, username, name },
        ts: new Date(time),
      }
      // A reply counts in its thread's tcount and tlm, and its author joins replies, which starts
      // with the author of the thread; the Set keeps out those who answer twice. A "re" with no
      // message before it starts a thread of its own.
      messages.push(message)
      if (reply && thread) {
        message.tmid = thread._id
        thread.tcount = (thread.tcount ?? 0) + 1
        thread.tlm = message.ts
        thread.replies = [...new Set([...(thread.replies ?? [thread.u._id]), _id])]
      } else thread = message
    } else if (line === '===') time += 15 * 60 * minute
    else if (line.startsWith('  :')) {
      // "  :tada: ben cy" becomes the key ":tada:" with two usernames. The same emoji on a second
      // line replaces the names of the first.
      const [emoji, ...usernames] = line.trim().split(' ')
      last!.reactions = { ...last!.reactions, [emoji]: { usernames } }
    } else if (line.startsWith('  <')) {
      const name = line.slice(3, -1)
      // The search runs backwards and includes the message just read. Only when that name has said
      // nothing yet is it taken as the name of a sample attachment, which is copied so that
      // messages don't share it.
      const said = messages.findLast(({ u }) => u.username === name)
      last!.attachments = [said ? quote(said, `channel/general?msg=${said._id}`) : { ...attachments[name] }]
    } else last!.msg += `\n${line.slice(2)}`
  }
  // So far the talk began with the epoch. Threads share the dates of their replies.
  for (const message of messages) {
    // Moves the date in place, so that tlm, which is the same object, moves with it. In a talk of
    // 9 minutes with a quiet of 5, the message at minute 1 lands 13 minutes ago and the one at
    // minute 9 lands 5 minutes ago.
    message.ts.setTime(ago(quiet + time).getTime() + message.ts.getTime())
    message._updatedAt = message.ts
  }
  return messages
}

const roomId = (key: string, { t, members }: SampleRoom) => (t === 'd' ? directRoomId(members.map(id)) : id(key))

const roomRecord = (key: string, sample: SampleRoom, messages: MessageRecord[], find: Find): RoomRecord => {
  // Takes out what only describes the sample, so that "more" holds just the fields of a record.
  // Spread last, it replaces defaults such as the type "c".
  const { members, moderators, talk, quiet, ann, ...more } = sample
  // Each sample needs at least one message: the room's id and dates come from the last one.
  const last = messages.at(-1)!
  return {
    _id: last.rid,
    t: 'c',
    ...(more.t === 'd' ? { usernames: members } : { name: key, fname: key, u: refer(find(members[0])) }),
    ts: ago(300 * day),
    lm: last.ts,
    lastMessage: last,
    msgs: messages.length,
    usersCount: members.length,
    _updatedAt: last.ts,
    ...more,
  }
}

const memberships = (room: RoomRecord, { members, moderators, ann }: SampleRoom, find: Find) =>
  members.map((username, index): SubscriptionRecord => {
    // Counts on two members in a direct room: index 0 finds 1, and 1 finds 0. Each side's
    // subscription is then named after the other.
    const other = room.t === 'd' ? find(members[1 - index]) : undefined
    const owns = !other && index === 0
    // Only ann has a view of her own, spread over the defaults. If it sets alert, her last visit
    // is put 1 ms before the last message, which leaves that message unread.
    const view = username === 'ann' ? ann : undefined
    return {
      _id: `${room._id}-${username}`,
      rid: room._id,
      t: room.t,
      name: other?.username ?? room.name!,
      fname: other?.name ?? room.fname,
      u: refer(find(username)),
      ts: room.ts,
      ls: view?.alert ? new Date(room.lm!.getTime() - 1) : ago(0),
      open: true,
      alert: false,
      unread: 0,
      userMentions: 0,
      groupMentions: 0,
      ...(room.prid && { prid: room.prid }),
      ...(owns && { roles: ['owner'] }),
      ...(moderators?.includes(username) && { roles: ['moderator'] }),
      ...view,
      ...stamp,
    }
  })

export const fill = ({ data, credentials }: Server, { subscriptions = 0, messages, empty }: SampleOptions) => {
  const wizard = empty && { Show_Setup_Wizard: 'pending' }
  data.settings.fill(Object.entries({ ...settings, ...wizard }).map(([_id, value]) => ({ _id, value, ...stamp })))
  data.permissions.fill(permissions.map((permission) => ({ ...permission, ...stamp })))
  data.roles.fill(roles)
  data.customStatuses.fill(customStatuses)
  // Ends before any user or password is put in, leaving the settings, permissions, roles, statuses
  // and one room.
  if (empty) {
    data.rooms.insert({ _id: id('general'), t: 'c', name: 'general', fname: 'general', default: true, usersCount: 0 })
    return
  }

  // Rooms that ann already has count towards the wanted number: if she is in 12 and 100 are asked
  // for, 88 more are requested. With the default of 0 the difference is zero or below.
  const annsRooms = Object.values(rooms).filter(({ members }) => members.includes('ann'))
  const samples = [...Object.entries(rooms), ...moreRooms(subscriptions - annsRooms.length)]

  const everybody = new Map(people.map((user) => [user.username!, user]))
  for (const username of samples.flatMap(([, { members }]) => members)) {
    // Members of generated rooms may be missing among the sample people. Their name comes from the
    // username: "colleague-7" would become "Colleague 7".
    if (!everybody.has(username))
      everybody.set(username, person(username, username.replace('c', 'C').replace('-', ' ')))
  }
  const find: Find = (username) => everybody.get(username)!
  data.users.fill([...everybody.values(), ...newcomers])
  for (const { _id } of data.users.find()) credentials.setPassword(_id, digest(samplePassword))

  const filled = samples.map(([key, sample]) => {
    const talk = readTalk(roomId(key, sample), sample, find, key === 'general' && messages ? messages : undefined)
    const room = roomRecord(key, sample, talk, find)
    return { talk, room, members: memberships(room, sample, find) }
  })
  const filledRooms = filled.map(({ room }) => room)
  // Messages name rooms, and rooms hold their last message: a copy until all are complete.
  data.rooms.fill(structuredClone(filledRooms))
  data.subscriptions.fill(filled.flatMap(({ members }) => members))
  const said = filled.flatMap(({ talk }) => talk)
  // Written into the message itself, so the room that holds it as lastMessage gains the same
  // fields. The lookup reads data, which is why users, rooms and subscriptions went in beforehand.
  for (const message of said) Object.assign(message, namedIn(data, message.msg))
  // A discussion grew out of the message that gave it its name.
  for (const { room } of filled.filter(({ room }) => room.prid)) {
    // The parent room must contain a message whose text is exactly the discussion's fname, or the
    // assignment below throws.
    const origin = said.find(({ rid, msg }) => rid === room.prid && msg === room.fname)!
    Object.assign(origin, { t: 'discussion-created', drid: room._id, dcount: room.msgs, dlm: room.lm })
  }
  // Replaces the early copies with the rooms whose last messages are now complete.
  data.rooms.fill(filledRooms)
  data.messages.fill(said)
}

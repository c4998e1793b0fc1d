/*
 * Turns the sample descriptions into linked records and stores them. A transcript becomes
 * messages, the last message shapes the room record, and the room record shapes the subscriptions
 * of its members. `fillSample` does this for the whole sample and then adds mentions and
 * discussion links, which need all rooms and messages at hand; `addSampleRoom` takes one room
 * through the same first steps, with people who are already stored. `fillEmpty` stores no people
 * at all.
 */
import type { MessageRecord, RoomRecord, SubscriptionRecord, UserRecord } from '../../client/foundation/data/records'
import { parseMentions, quote } from '../chat/messages'
import { directRoomId } from '../chat/rooms'
import { userRef } from '../chat/users'
import { digest } from '../core/credentials'
import type { Server } from '../core/server'
import { attachments, moreRooms, rooms, type SampleRoom } from './rooms'
import { ago, day, minute } from './time'
import { newcomers, sampleId, samplePassword, sampleUser, users } from './users'

export interface SampleOptions {
  /** Gives ann that many rooms. */
  subscriptions?: number
  /** Fills `general` with that many messages. */
  messages?: number
}

type FindUser = (username: string) => UserRecord

/**
 * Never ends by itself, so the reader has to stop it. The added "===" puts a night between one
 * round and the next.
 */
function* repeated(transcript: string[]) {
  for (;;) yield* [...transcript, '===']
}

/**
 * Makes messages of the lines of a transcript: "who: text", continued in indented lines. "re who: text" replies in the
 * thread of the message above, and "===" skips a night. "  :emoji: who who" adds reactions to the last message, and
 * "  <name>" adds a sample attachment or a quote of that user's last message.
 */
const parseTranscript = (
  rid: string,
  { transcript, idle = 5 * minute }: SampleRoom,
  find: FindUser,
  count?: number,
) => {
  const messages: MessageRecord[] = []
  let time = 0
  let thread: MessageRecord | undefined
  // Without a count, or with zero, the transcript is read once. With one it repeats until that
  // many messages exist, so it needs at least one "who: text" line.
  for (const line of count ? repeated(transcript) : transcript) {
    // A line that starts no message gives null here, and the empty array then leaves all parts
    // undefined.
    const [, reply, who, text] = /^(re )?([\w-]+): (.*)/.exec(line) ?? []
    const last = messages.at(-1)
    if (who) {
      // Checked only where a new message would begin, so that the last one still gets its
      // continued lines, reactions and attachments.
      if (messages.length === count) break
      // Gaps of 1 to 11 minutes that look irregular but are the same on each run: 1, 8, then 4
      // minutes for the first three messages.
      time += (1 + ((messages.length * 7) % 11)) * minute
      const { _id, username, name } = find(who)
      const message: MessageRecord = {
        _id: `${rid}-${messages.length + 1}`,
        rid,
        msg: text,
        u: { _id, username, name },
        ts: new Date(time),
      }
      messages.push(message)
      // A reply leaves `thread` as it is, so several in a row hang on the same message. A "re"
      // with nothing above it starts a thread like any other message.
      if (reply && thread) {
        message.tmid = thread._id
        thread.tcount = (thread.tcount ?? 0) + 1
        thread.tlm = message.ts
        // The author of the first message is listed from the first reply on, and the set keeps
        // people who reply twice from appearing twice.
        thread.replies = [...new Set([...(thread.replies ?? [thread.u._id]), _id])]
      } else thread = message
    } else if (line === '===') time += 15 * 60 * minute
    else if (line.startsWith('  :')) {
      const [emoji, ...usernames] = line.trim().split(' ')
      // Other emojis stay, while a repeated one replaces its list of names.
      last!.reactions = { ...last!.reactions, [emoji]: { usernames } }
    } else if (line.startsWith('  <')) {
      // Cuts two spaces and the brackets: "  <fonts>" gives "fonts".
      const name = line.slice(3, -1)
      // A user who has already spoken here wins over an attachment of the same name.
      const quoted = messages.findLast(({ u }) => u.username === name)
      // The spread copies the sample, so that messages of repeated rounds do not share one object.
      // A second such line replaces the first.
      last!.attachments = [quoted ? quote(quoted, `channel/general?msg=${quoted._id}`) : { ...attachments[name] }]
    } else last!.msg += `\n${line.slice(2)}`
  }
  // Times were counted from zero. They change in place, since a thread's `tlm` is the date object of its reply.
  for (const message of messages) {
    // Puts the end of the transcript `idle` before the start. Two messages at 1 and 9 minutes with
    // an `idle` of 5 minutes land 13 and 5 minutes before it. A "===" at the very end would move
    // them back by another 15 hours.
    message.ts.setTime(ago(idle + time).getTime() + message.ts.getTime())
    message._updatedAt = message.ts
  }
  return messages
}

/**
 * Direct rooms take their id from their two people, others from their key, unless the sample
 * brings its own `_id`.
 */
const roomId = (key: string, { _id, t, members }: SampleRoom) =>
  _id ?? (t === 'd' ? directRoomId(members.map(sampleId)) : sampleId(key))

/**
 * Needs at least one message, because the room's id and its last activity are read from the last
 * one.
 */
const roomRecord = (key: string, sample: SampleRoom, messages: MessageRecord[], find: FindUser): RoomRecord => {
  // Takes out what belongs to the sample alone, so that it does not end up in the record. The rest
  // is spread last and wins over the defaults, as the `fname` of 'phone-font' does over its key.
  const { members, moderators, transcript, idle, ann, ...more } = sample
  const last = messages.at(-1)!
  return {
    _id: last.rid,
    t: 'c',
    ...(more.t === 'd' ? { usernames: members } : { name: key, fname: key, u: userRef(find(members[0])) }),
    ts: ago(300 * day),
    lm: last.ts,
    lastMessage: last,
    msgs: messages.length,
    usersCount: members.length,
    _updatedAt: last.ts,
    ...more,
  }
}

/**
 * Later spreads win: 'moderator' replaces 'owner' if both apply, and ann's own fields replace the
 * zeros.
 */
const memberships = (room: RoomRecord, { members, moderators, ann }: SampleRoom, find: FindUser) =>
  members.map((username, index): SubscriptionRecord => {
    // A direct room is named after the other person, which `1 - index` finds among exactly two
    // members.
    const other = room.t === 'd' ? find(members[1 - index]) : undefined
    const owns = !other && index === 0
    // Ann alone has fields of her own. With `alert` set, her `ls` lies one millisecond before the
    // last message, which therefore counts as unread; for everyone else it is the start time.
    const view = username === 'ann' ? ann : undefined
    return {
      _id: `${room._id}-${username}`,
      rid: room._id,
      t: room.t,
      name: other?.username ?? room.name!,
      fname: other?.name ?? room.fname,
      u: userRef(find(username)),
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
      _updatedAt: ago(0),
    }
  })

/** For an area's own sample rooms. Returns the room's id. */
export const addSampleRoom = ({ data }: Server, key: string, sample: SampleRoom) => {
  // Looks in the stored accounts, so all speakers and members must have been added before.
  const find: FindUser = (username) => data.users.findOne({ username })!
  const transcript = parseTranscript(roomId(key, sample), sample, find)
  const room = data.rooms.insert(roomRecord(key, sample, transcript, find))
  for (const member of memberships(room, sample, find)) data.subscriptions.insert(member)
  for (const message of transcript) data.messages.insert(message)
  return room._id
}

/**
 * The room has the id that `fillSample` gives it too, but neither messages nor subscriptions.
 */
export const fillEmpty = ({ data }: Server) => {
  data.setSetting('Show_Setup_Wizard', 'pending')
  data.rooms.insert({
    _id: sampleId('general'),
    t: 'c',
    name: 'general',
    fname: 'general',
    default: true,
    usersCount: 0,
  })
}

export const fillSample = ({ data, credentials }: Server, { subscriptions = 0, messages }: SampleOptions) => {
  // Seven rooms, which count towards the number asked for: 10,000 subscriptions need 9,993 more. A
  // number below seven adds none and takes none away.
  const annsRooms = Object.values(rooms).filter(({ members }) => members.includes('ann'))
  const samples = [...Object.entries(rooms), ...moreRooms(subscriptions - annsRooms.length)]

  // Adds accounts for members known from `moreRooms` alone: 'colleague-3' becomes "Colleague 3".
  // Newcomers are kept out of the map, since one of them has no username.
  const everybody = new Map(users.map((user) => [user.username!, user]))
  for (const username of samples.flatMap(([, { members }]) => members)) {
    if (!everybody.has(username))
      everybody.set(username, sampleUser(username, username.replace('c', 'C').replace('-', ' ')))
  }
  const find: FindUser = (username) => everybody.get(username)!
  data.users.fill([...everybody.values(), ...newcomers])
  // Reads the accounts back from the store, so the newcomers get the password too.
  for (const { _id } of data.users.find()) credentials.setPassword(_id, digest(samplePassword))

  // Builds everything in memory first; the requested number of messages goes to `general` and to
  // no other room.
  const filled = samples.map(([key, sample]) => {
    const transcript = parseTranscript(
      roomId(key, sample),
      sample,
      find,
      key === 'general' && messages ? messages : undefined,
    )
    const room = roomRecord(key, sample, transcript, find)
    return { transcript, room, members: memberships(room, sample, find) }
  })
  const filledRooms = filled.map(({ room }) => room)
  // Mentions need the rooms, and storing a room freezes its last message: so store copies first.
  data.rooms.fill(structuredClone(filledRooms))
  data.subscriptions.fill(filled.flatMap(({ members }) => members))
  // These are the same objects as the `lastMessage` of the rooms, so what is assigned to them
  // below shows there as well.
  const allMessages = filled.flatMap(({ transcript }) => transcript)
  for (const message of allMessages) Object.assign(message, parseMentions(data, message.msg))
  // A discussion was started from the message whose text is its name.
  for (const { room } of filled.filter(({ room }) => room.prid)) {
    // If a discussion's `fname` and the message in its parent room drift apart, nothing is found
    // and the assignment below throws.
    const origin = allMessages.find(({ rid, msg }) => rid === room.prid && msg === room.fname)!
    Object.assign(origin, { t: 'discussion-created', drid: room._id, dcount: room.msgs, dlm: room.lm })
  }
  // Replaces the copies with the originals, whose last messages are complete by now. Earlier, the
  // freezing would have made the assignments above fail.
  data.rooms.fill(filledRooms)
  data.messages.fill(allMessages)
}

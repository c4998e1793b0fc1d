/*
 * Describes a small made-up chat community as plain data: accounts, attachments, and rooms with
 * their conversations written as lines of text. Times are durations that count back from the
 * moment the module loads, so the data looks equally fresh on any day. Rooms name people by
 * username and other rooms through `id`, so a changed username or key has to be changed in the
 * member lists, the talks and `prid` as well. The tables are built once on import, while
 * `moreRooms` makes further rooms on demand.
 */
import type { RoomRecord, SubscriptionRecord, UserRecord } from '../client/foundation/data/records'
import type { AttachmentRecord } from '../client/messages/attachments/attachmentRecord'
import general from './general.txt?raw'

/**
 * In milliseconds, as are the durations built from it: a `day` is 86,400,000.
 */
export const minute = 60 * 1000
export const day = 24 * 60 * minute
/**
 * Read once, so that all records share one reference point: two calls of `ago(0)` give equal
 * times, however long lies between them.
 */
const start = Date.now()
/**
 * Makes a new Date on each call, so changing one in place leaves the others alone. A larger
 * argument lies further in the past.
 */
export const ago = (time: number) => new Date(start - time)

/** Ids can be guessed, and yet told from names, so that nobody takes one for the other. */
export const id = (name: string) => `id-${name}`

export const person = (username: string, name: string, more: Partial<UserRecord> = {}): UserRecord => ({
  _id: id(username),
  username,
  name,
  emails: [{ address: `${username}@parlonet.example`, verified: true }],
  roles: ['user'],
  status: 'offline',
  statusDefault: 'online',
  active: true,
  type: 'user',
  createdAt: ago(400 * day),
  lastLogin: ago(day),
  _updatedAt: ago(0),
  ...more,
})

/**
 * An override replaces the whole value and is not merged, which is why the admin's roles repeat
 * 'user'.
 */
export const people = [
  person('admin', 'Ada Admin', { roles: ['user', 'admin'], status: 'online' }),
  person('ann', 'Ann Adams'),
  person('ben', 'Ben Brook', { status: 'online' }),
  person('cy', 'Cy Cole', { status: 'away', statusText: 'back at five' }),
  person('dee', 'Dee Diaz', { status: 'busy', statusDefault: 'busy', statusText: 'in a meeting' }),
  person('eve', 'Eve Evans'),
]

/** They meet the screens that stand before everything else, and come into the common rooms after those. */
export const newcomers = [
  person('new', 'Nora New', { username: undefined, lastLogin: undefined }),
  person('reset', 'Rob Reset', { requirePasswordChange: true, lastLogin: undefined }),
]

/** What hangs on the messages of the talks, by the names that stand there. */
export const attachments: Record<string, AttachmentRecord> = {
  'cleaning-plan': {
    type: 'file',
    title: 'cleaning-plan.svg',
    title_link: '/file-upload/cleaning-plan.svg',
    title_link_download: true,
    image_url: '/file-upload/cleaning-plan.svg',
    image_dimensions: { width: 480, height: 280 },
    description: 'The logo is still for sale.',
  },
  measurements: {
    color: 'good',
    author_name: 'The old phone',
    title: 'Opening the room list',
    fields: [
      { title: 'Ten rooms', value: '38 ms', short: true },
      { title: '10,000 rooms', value: '*40 ms*', short: true },
    ],
  },
  'release-notes': {
    type: 'file',
    title: 'release-notes.txt',
    title_link: '/file-upload/release-notes.txt',
    title_link_download: true,
  },
}

/**
 * Any field of a room record may be given directly, while the people and the talk have to be.
 */
export interface SampleRoom extends Partial<RoomRecord> {
  /** The first one owns the room. */
  members: string[]
  moderators?: string[]
  /** Newest last; see `readTalk` for how to write it. */
  talk: string[]
  /** How long ago the last word fell. */
  quiet?: number
  /** What ann has yet to read, and whether she likes the room. */
  ann?: Partial<SubscriptionRecord>
}

/**
 * The order matters: ben stands first and so owns `general`. The room holds this very array, not a
 * copy.
 */
const everybody = ['ben', 'ann', 'cy', 'dee', 'eve', 'admin']

/**
 * The design talk and 'phone-font' belong together: `prid` is the id made from the key 'design',
 * and `fname` repeats cy's question there word for word. With `quiet` at a day less 40 minutes,
 * the last word in 'phone-font' falls 40 minutes after the last one in 'design'.
 */
export const rooms: Record<string, SampleRoom> = {
  general: {
    default: true,
    topic: 'Everything that concerns all of us. Minutes of Monday are pinned.',
    members: everybody,
    moderators: ['dee'],
    talk: general.trim().split('\n'),
    ann: { f: true },
  },
  random: {
    topic: 'Whatever fits nowhere else',
    members: ['eve', 'ben', 'cy', 'dee', 'admin'],
    talk: [
      'eve: Found an umbrella in the kitchen.',
      'cy: Is it blue?',
      'eve: It is yellow.',
      'cy: Then it is not mine.',
    ],
    quiet: 3 * day,
  },
  news: {
    ro: true,
    topic: 'What you should have heard of',
    members: ['admin', 'ann', 'ben', 'cy', 'dee', 'eve'],
    talk: ['admin: The office is closed on Friday.', 'admin: There is a new coffee machine. It *can* make tea.'],
    quiet: 90 * minute,
    ann: { alert: true },
  },
  help: {
    default: true,
    topic: 'No question is too small',
    members: ['admin', 'ann', 'ben', 'cy', 'dee', 'eve'],
    talk: ['eve: Who can change the topic of a room?', 'cy: Its owner. Of this one not even @ann.'],
    quiet: 25 * minute,
    ann: { alert: true, unread: 1, userMentions: 1 },
  },
  lunch: {
    topic: 'Today: soup',
    members: ['dee', 'ann', 'ben', 'cy', 'eve', 'admin'],
    talk: ['dee: Soup, at half past twelve?'],
    quiet: 5 * 60 * minute,
  },
  design: {
    t: 'p',
    topic: 'Sketches, colours and opinions',
    members: ['ann', 'ben', 'cy'],
    talk: [
      'ann: The member list is too wide on a phone.',
      'ben: Then let it cover the room there.',
      'cy: Which font for the phone?',
      'ann: That deserves a room of its own.',
    ],
    quiet: day,
    ann: { f: true },
  },
  'phone-font': {
    t: 'p',
    fname: 'Which font for the phone?',
    prid: id('design'),
    members: ['cy', 'ann', 'ben'],
    talk: ['cy: The one of the system, or ours?', 'ben: Ours is 90 KB.', 'cy: The one of the system.'],
    quiet: day - 40 * minute,
  },
  'ann-ben': {
    t: 'd',
    members: ['ann', 'ben'],
    talk: ['ann: Can you look at the notes before noon?', 'ben: On it.', 'ben: Done. Two commas, otherwise fine.'],
    quiet: 12 * minute,
    ann: { alert: true, unread: 1 },
  },
}

/** For a large account, every third one a direct conversation. */
export const moreRooms = (count: number) =>
  Array.from({ length: Math.max(0, count) }, (_, number): [string, SampleRoom] => {
    // Counting starts at zero, so ten rooms hold four direct ones: 0, 3, 6 and 9.
    const direct = number % 3 === 0
    // The number keeps the partners of the direct conversations distinct.
    const colleague = `colleague-${number}`
    // Each room has been quiet seven minutes longer than the one before: room 0 for no time, room
    // 10 for 70 minutes. Rooms 0, 50, 100 and so on are unread.
    const room: SampleRoom = {
      t: direct ? 'd' : 'c',
      members: direct ? ['ann', colleague] : ['ann'],
      talk: [`${direct ? colleague : 'ben'}: This is room ${number}.`],
      quiet: number * 7 * minute,
      ann: number % 50 === 0 ? { alert: true, unread: 1 } : {},
    }
    // The same shape that `Object.entries(rooms)` yields, so both can go into one list.
    return [`room-${number}`, room]
  })

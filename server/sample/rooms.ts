/*
 * Holds the sample rooms and their conversations in the notation that `parseTranscript` reads,
 * along with the attachments they mention. `fillSample` turns each entry into a room, its
 * subscriptions and its messages; the key supplies the name and, for rooms that are not direct,
 * the id. `moreRooms` produces entries of the same shape in any number. Speakers and members are
 * bare usernames, so they have to exist as accounts by the time a transcript is parsed.
 */
import type { AttachmentRecord, RoomRecord, SubscriptionRecord } from '../../client/foundation/data/records'
import general from './general.txt?raw'
import { day, minute } from './time'
import { sampleId } from './users'

/** By the names under which transcripts refer to them. */
export const attachments: Record<string, AttachmentRecord> = {
  'cleaning-plan': {
    type: 'file',
    title: 'cleaning-plan.png',
    title_link: '/file-upload/cleaning-plan.png',
    title_link_download: true,
    image_url: '/file-upload/cleaning-plan.png',
    image_dimensions: { width: 480, height: 280 },
    description: 'The logo is still for sale.',
  },
  bell: {
    type: 'file',
    title: 'bell.mp3',
    title_link: '/file-upload/bell.mp3',
    title_link_download: true,
    audio_url: '/file-upload/bell.mp3',
    audio_type: 'audio/mpeg',
    description: 'And this could be its bell.',
  },
  fonts: { type: 'file', title: 'fonts.pdf', title_link: '/file-upload/fonts.pdf', title_link_download: true },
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
 * Fields inherited from the room record are copied into the stored room and win over the defaults
 * there, so `t`, `topic` or `prid` can be set directly.
 */
export interface SampleRoom extends Partial<RoomRecord> {
  /** The first one owns the room. */
  members: string[]
  /**
   * Has an effect only for usernames that are in `members` too. The first member should not be
   * named here, as this role would take the place of 'owner'.
   */
  moderators?: string[]
  /** Newest last; see `parseTranscript` for how to write it. */
  transcript: string[]
  /** The time since the last message. */
  idle?: number
  /** Fields of ann's subscription: what is unread, and whether it is a favourite. */
  ann?: Partial<SubscriptionRecord>
}

/**
 * Begins with ben, who thereby owns `general`.
 */
const everybody = ['ben', 'ann', 'cy', 'dee', 'eve', 'admin']

/**
 * 'phone-font' is a discussion that grew out of 'design'. Its `prid` must be that room's id and
 * its `fname` the exact text of a message there, or filling the server throws. The times fit as
 * well: cy asks the question 11 minutes before 'design' falls silent, and the discussion opens 28
 * minutes after that silence begins. Lines such as "  <fonts>" belong to the message above them,
 * so moving a message means moving these along.
 */
export const rooms: Record<string, SampleRoom> = {
  general: {
    default: true,
    topic: 'Everything that concerns all of us. Minutes of Monday are pinned.',
    members: everybody,
    moderators: ['dee'],
    transcript: general.trim().split('\n'),
    ann: { f: true },
  },
  random: {
    topic: 'Whatever fits nowhere else',
    members: ['eve', 'ben', 'cy', 'dee', 'admin'],
    transcript: [
      'eve: Found an umbrella in the kitchen.',
      'cy: Is it blue?',
      'eve: It is yellow.',
      'cy: Then it is not mine.',
    ],
    idle: 3 * day,
  },
  news: {
    ro: true,
    topic: 'What you should have heard of',
    members: ['admin', 'ann', 'ben', 'cy', 'dee', 'eve'],
    transcript: ['admin: The office is closed on Friday.', 'admin: There is a new coffee machine. It *can* make tea.'],
    idle: 90 * minute,
    ann: { alert: true },
  },
  help: {
    default: true,
    topic: 'No question is too small',
    members: ['admin', 'ann', 'ben', 'cy', 'dee', 'eve'],
    transcript: ['eve: Who can change the topic of a room?', 'cy: Its owner. Of this one not even @ann.'],
    idle: 25 * minute,
    ann: { alert: true, unread: 1, userMentions: 1 },
  },
  lunch: {
    topic: 'Today: soup',
    members: ['dee', 'ann', 'ben', 'cy', 'eve', 'admin'],
    transcript: ['dee: Soup, at half past twelve?'],
    idle: 5 * 60 * minute,
  },
  design: {
    t: 'p',
    topic: 'Sketches, colours and opinions',
    members: ['ann', 'ben', 'cy'],
    transcript: [
      'ann: The member list is too wide on a phone.',
      'ben: Then let it cover the room there.',
      'cy: Which font for the phone?',
      'ann: That deserves a room of its own.',
    ],
    idle: day,
    ann: { f: true },
  },
  'phone-font': {
    t: 'p',
    fname: 'Which font for the phone?',
    prid: sampleId('design'),
    members: ['cy', 'ann', 'ben'],
    transcript: [
      'cy: The one of the system, or ours?',
      'ben: Ours is 90 KB.',
      '  <fonts>',
      'cy: The one of the system.',
      '  <bell>',
    ],
    idle: day - 40 * minute,
  },
  'ann-ben': {
    t: 'd',
    members: ['ann', 'ben'],
    transcript: [
      'ann: Can you look at the notes before noon?',
      'ben: On it.',
      'ben: Done. Two commas, otherwise fine.',
    ],
    idle: 12 * minute,
    ann: { alert: true, unread: 1 },
  },
}

/** For a large account, every third one a direct conversation. */
export const moreRooms = (count: number) =>
  Array.from({ length: Math.max(0, count) }, (_, number): [string, SampleRoom] => {
    // Numbers divisible by three, starting with room 0.
    const direct = number % 3 === 0
    // A new partner for each direct room, because its id is made from its two members: a shared
    // partner would give two rooms the same id. `fillSample` derives the display name from this
    // form, so 'colleague-3' shows as "Colleague 3".
    const colleague = `colleague-${number}`
    // In the other rooms ben speaks although ann is the sole member and owner; speakers are looked
    // up among the accounts, not the members. An `idle` of 0 for room 0 is kept, as the default of
    // five minutes replaces only `undefined`. Room 100 has been silent for 700 minutes and is
    // unread, like each fiftieth.
    const room: SampleRoom = {
      t: direct ? 'd' : 'c',
      members: direct ? ['ann', colleague] : ['ann'],
      transcript: [`${direct ? colleague : 'ben'}: This is room ${number}.`],
      idle: number * 7 * minute,
      ann: number % 50 === 0 ? { alert: true, unread: 1 } : {},
    }
    // Key and room as a pair, to be listed together with the entries of `rooms`.
    return [`room-${number}`, room]
  })

/*
 * Feeds damaged records to the checks and compares what comes back, field by field, with the
 * expected repair. The first table spreads a fault over one valid message and the repair over that
 * same message, so anything a row leaves out has to come through unchanged. The later tests cover
 * refusal, the limit on attachments, checks that throw, and the looser rules for rooms and
 * subscriptions.
 */
import { expect, test } from 'vitest'
import { checkMessage, checkRoom, checkSubscription, passing } from './checks'
import type { AttachmentRecord } from './records'

/**
 * Valid as it stands, with `msg` and `u` present, so `checkMessage` has no default to fill in and
 * a difference can only come from the fault.
 */
const message = { _id: 'm', rid: 'r', msg: 'Hi', ts: new Date(1), u: { _id: 'ann', username: 'ann' } }
const long = 'a'.repeat(2000)
const cut = 'a'.repeat(1000)
/**
 * It has no `rid`, which makes it a valid room but not a subscription.
 */
const room = { _id: 'r', t: 'c', name: 'lunch' }

test.each([
  ['unknown fields stay, without what is null', { extra: [{ a: 1, b: null }], other: null }, { extra: [{ a: 1 }] }],
  ['a date as text', { ts: '1970-01-01T00:00:00.005Z' }, { ts: new Date(5) }],
  ['no sender', { u: null }, { u: { _id: '' } }],
  ['no text', { msg: {} }, { msg: '' }],
  ['no blocks', { blocks: [] }, {}],
  ['lists', { mentions: [null, { name: 1 }], attachments: 'a' }, { mentions: [{ name: '1' }] }],
  [
    'lists in attachments',
    { attachments: [{ fields: { length: 1e9 }, attachments: [null, { actions: 3 }] }] },
    { attachments: [{ attachments: [{}] }] },
  ],
  [
    'dates that are none',
    { editedAt: [], attachments: [{ ts: { toString: 1 } }, { ts: 5 }] },
    { attachments: [{}, { ts: new Date(5) }] },
  ],
  [
    'endless texts, also in unknown fields, but not those that are needed whole',
    { alias: long, extra: { [long]: [long] }, attachments: [{ title: long, title_link: long, text: long }] },
    { alias: cut, extra: { [cut]: [cut] }, attachments: [{ title: cut, title_link: long, text: long }] },
  ],
  [
    'halves of emoji',
    { alias: 'a\ud83d', u: { name: `a${'😀'.repeat(500)}` } },
    { alias: 'a\ufffd', u: { name: `a${'😀'.repeat(499)}\ufffd` } },
  ],
  [
    'names of files that are written backwards, but not texts',
    {
      file: { _id: 'f', name: 'photo\u202Egpj.exe' },
      msg: '\u202Eabc',
      attachments: [{ type: 'file', title: 'txt\u200F.\u200Fexe' }, { title: '(C++)\u200F' }],
    },
    {
      file: { _id: 'f', name: 'photogpj.exe' },
      msg: '\u202Eabc',
      attachments: [{ type: 'file', title: 'txt.exe' }, { title: '(C++)\u200F' }],
    },
  ],
  [
    'labels of pictures',
    { attachments: [{ labels: ['sea', null, { label: 'Boat' }] }] },
    { attachments: [{ labels: ['sea', { label: 'Boat' }] }] },
  ],
  ["a visitor's page", { navigation: { page: { title: {}, location: 5 } } }, { navigation: { page: {} } }],
  [
    'a poll',
    { poll: { choices: [null, { id: 1, usernames: 5 }], duration: { hours: 'x', minutes: 0 } } },
    { poll: { choices: [{ id: '1' }] } },
  ],
])('a message is repaired: %s', (_, fault, repaired) => {
  // Strict equality also fails on a key that is present but undefined, so a dropped field must
  // really be gone.
  expect(checkMessage({ ...message, ...fault })).toStrictEqual({ ...message, ...repaired })
})

// An unusable `_id` or `ts` can't be repaired, so the whole message is refused.
test.each([null, 'a', { ...message, ts: 'soon' }, { ...message, ts: null }, { ...message, _id: {} }])(
  'this is no message: %j',
  (value) => expect(checkMessage(value)).toBeUndefined(),
)

test('of thousands of attachments, nested or not, a message keeps what can be drawn at once', () => {
  const many = (attachment: object) => Array.from({ length: 100 }, () => attachment)
  const count = (attachments: AttachmentRecord[] = []): number =>
    attachments.reduce((total, { attachments: nested }) => total + 1 + count(nested), 0)
  // The second round would keep fewer if the count carried over from one message to the next.
  for (let round = 0; round < 2; round++) {
    const checked = checkMessage({ ...message, attachments: many({ attachments: many({ text: 'a' }) }) })
    // 100 outer attachments with 100 nested in each make 10,100, of which 100 may stay over all
    // levels together.
    expect(count(checked?.attachments)).toBe(100)
  }
})

test('a record on which a check fails is the only one lost', () => {
  // Messages and attachments both have a `ts` that is read as a date, so this getter throws at
  // either level.
  const broken = {
    get ts() {
      throw new Error('broken')
    },
  }
  expect(passing(checkMessage, [broken, message, { ...message, attachments: [broken, { text: 'a' }] }])).toStrictEqual([
    message,
    { ...message, attachments: [{ text: 'a' }] },
  ])
})

test('rooms and subscriptions keep their valid fields', () => {
  expect(checkRoom({ ...room, sysMes: [null, 'uj'], lastMessage: { msg: 1, ts: 'x' } })).toStrictEqual({
    ...room,
    sysMes: ['uj'],
    lastMessage: { msg: '1' },
  })
  expect(checkRoom({ ...room, streamingOptions: { type: 'livestream', url: {} } })).toStrictEqual({
    ...room,
    streamingOptions: { type: 'livestream' },
  })
  expect(checkRoom({ ...room, announcementDetails: { style: {}, callback: 'a' } })).toStrictEqual({
    ...room,
    announcementDetails: { callback: 'a' },
  })
  expect(checkRoom({ ...room, sysMes: false })?.sysMes).toBe(false)
  // The unusable `unread` and `roles` are dropped without costing the subscription, while the
  // number 7 becomes text.
  expect(checkSubscription({ ...room, rid: 'r', name: 7, unread: 'x', roles: 5 })).toStrictEqual({
    ...room,
    rid: 'r',
    name: '7',
  })
  expect(checkSubscription(room)).toBeUndefined()
})

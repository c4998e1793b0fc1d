/*
 * Checks the sentence about who reacted, the local toggle and the drawn row, without a server. A
 * test first draws message 'one', then `toggle` runs the stub on it as the user 'me' and returns
 * the reactions that are left. So both the record and the page can be compared.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { draw, find } from '../../../testing/messageList'
import { ChatMessage, ChatRoom, Users } from '../../foundation/data/collections'
import type { MessageRecord, RoomRecord } from '../../foundation/data/records'
import type { StubContext, Stubs } from '../../platform/calls'
import { flush } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import '../emoji/standardEmoji'
import './Reactions'
import { registerReactions } from './setReaction'
import { whoReacted } from './whoReacted'

const others = (count: number) => Array.from({ length: count }, (_, at) => `u${at}`)

// In the last row 20 people reacted. The user comes last, beyond the 15 that are named, but still
// leads as "You", and 20 - 15 leaves "5 more".
test.each([
  [{ usernames: ['me'] }, 'You'],
  [{ usernames: ['ben'] }, '@ben'],
  [{ usernames: ['ben', 'me'] }, 'You and @ben'],
  [{ usernames: ['ben', 'cy', 'dee'] }, '@ben, @cy and @dee'],
  [{ usernames: ['twin', 'me'], names: ['Sam', 'Sam'] }, 'You and Sam'],
  [{ usernames: [...others(19), 'me'] }, `You, @${others(15).join(', @')} and 5 more`],
])('%j reads "%s"', (reaction, people) => {
  expect(whoReacted(':smile:', reaction, 'me')).toBe(`${people} reacted with :smile:`)
})

/** Runs the stub alone, as if the server had not answered yet. */
const toggle = (code: string) => {
  // The spy puts what `registerReactions` hands over into this object, so the test can call the
  // stub directly.
  const stubs: Stubs = {}
  const registering = vi.spyOn(realtime, 'stubs').mockImplementation((given) => void Object.assign(stubs, given))
  onTestFinished(() => registering.mockRestore())
  registerReactions()
  stubs.setReaction!.call({} as StubContext, code, 'one')
  flush()
  return ChatMessage.findOne('one')!.reactions
}

test("a namesake's reaction is not the user's own, and a toggle changes both lists", () => {
  Users.update('me', { $set: { name: 'Sam' } })
  draw({ reactions: { ':smile:': { usernames: ['twin'], names: ['Sam'] } } })
  expect(find('.reactions .selected')).toBeNull()
  // Both names are "Sam", so only the position tells them apart. Taking back must remove the
  // second entry of each list and leave the twin's.
  expect(toggle(':smile:')).toEqual({ ':smile:': { usernames: ['twin', 'me'], names: ['Sam', 'Sam'] } })
  expect(find('.selected .reaction-count')?.textContent).toBe('2')
  expect(toggle(':smile:')).toEqual({ ':smile:': { usernames: ['twin'], names: ['Sam'] } })
})

test('taking back the last reaction removes the field and the row', () => {
  draw({ reactions: { ':smile:': { usernames: ['me'] } } })
  // The field is removed and not left as an empty object.
  expect(toggle(':smile:')).toBeUndefined()
  expect(find('.reactions')).toBeNull()
})

// A read-only room takes a reaction if it allows them or has unmuted the user. A muted user, a
// private message and an unknown emoji are each refused in a room that is otherwise open. Refused
// means that the message still has no `reactions`.
test.each<[Partial<RoomRecord>, Partial<MessageRecord>, string, boolean]>([
  [{ ro: true }, {}, ':smile:', false],
  [{ ro: true, reactWhenReadOnly: true }, {}, ':smile:', true],
  [{ ro: true, unmuted: ['me'] }, {}, ':smile:', true],
  [{ muted: ['me'] }, {}, ':smile:', false],
  [{ ro: false }, { private: true }, ':smile:', false],
  [{ ro: false }, {}, ':no_such_emoji:', false],
])('in room %j on message %j, %s is taken: %s', (room, message, code, isTaken) => {
  ChatRoom.update('room', { $set: room })
  draw(message)
  expect(toggle(code) !== undefined).toBe(isTaken)
})

test('a key that is no emoji shows as text', () => {
  // The chip falls back to the escaped code, so the key must come out letter for letter and create
  // no picture.
  draw({ reactions: { '<img src=x>': { usernames: ['ben'] } } })
  return expect.poll(() => find('.reaction-emoji')?.textContent).toBe('<img src=x>')
})

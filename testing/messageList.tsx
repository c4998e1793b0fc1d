/*
 * Draws message records with the client's own list component, for tests that look at the resulting
 * elements. A test hands partial records to draw, which completes them, puts them into the
 * collection and renders what a query finds there. The list element is shared by the tests of a
 * file, while each rendered view ends with its test. Settings, user, room and subscription are set
 * anew before each test.
 */
import { render } from 'solid-js/web'
import { beforeEach, onTestFinished } from 'vitest'
import { registerMessageTypes } from '../client/foundation/chat/messageTypes'
import { checkMessage } from '../client/foundation/data/checks'
import { ChatMessage, ChatRoom, ChatSubscription, Users } from '../client/foundation/data/collections'
import type { MessageRecord } from '../client/foundation/data/records'
import { applyCustomTranslations } from '../client/foundation/language/texts'
import { Messages } from '../client/rooms/list/Messages'
import { messageContext } from '../client/rooms/list/renderContext'
import { setSettings } from './given'
import './messageText'
import '../client/messages/Message'

registerMessageTypes()

export const ben = { _id: 'ben', username: 'ben', name: 'Ben Brook' }

/** A message as the client keeps it after it has arrived. */
export const message = (fields: Partial<MessageRecord>, minute = 0): MessageRecord =>
  checkMessage({ _id: 'one', rid: 'room', msg: 'Hello', u: ben, ts: new Date(2026, 11, 23, 12, minute), ...fields })!

export const list = document.body.appendChild(document.createElement('ul'))

/** Draws what the collection holds of the room. */
export const draw = (...messages: Partial<MessageRecord>[]) => {
  // map passes the index on as the minute, so the first message is from 12:00 and the second from
  // 12:01, and sorting by ts keeps the order of the arguments. The default _id is the same for
  // all, so several messages need their own.
  ChatMessage.replaceAll(messages.map(message))
  const shown = () => ChatMessage.find({ rid: 'room', _hidden: { $ne: true } }, { sort: { ts: 1 } }).fetch()
  const end = render(() => {
    const context = () => messageContext('room')
    return (
      <Messages
        messages={shown()}
        u={context().u}
        room={context().room}
        subscription={context().subscription}
        settings={context().settings}
        shouldCollapseReplies
      />
    )
  }, list)
  onTestFinished(end)
}

export const find = (selector: string) => list.querySelector<HTMLElement>(selector)

beforeEach(() => {
  // The import of messageText has registered its hook earlier, so its clearing of the settings and
  // its false for UI_Use_Real_Name come before these values.
  setSettings({
    UI_Use_Real_Name: true,
    Custom_Translations: '{"en":{"Room_name_changed":"It is <em>__room_name__</em> now"}}',
  })
  applyCustomTranslations()
  Users.replaceAll([{ _id: 'me', username: 'me' }])
  ChatRoom.replaceAll([{ _id: 'room', t: 'c', name: 'room' }])
  ChatSubscription.replaceAll([{ _id: 'sub', rid: 'room', t: 'c', name: 'room', u: { _id: 'me' } }])
})

/*
 * Toggles the user's reaction on a message, at once in the local data and then on the server.
 * `react` makes the call, and `toggleLocally`, registered as its stub, does the local part with
 * the same arguments. `mayReact` is the one rule for the button, the picker and the stub.
 */
import { emoji } from '../../foundation/chat/emoji'
import { isSubscribed } from '../../foundation/chat/roomTypes'
import { ChatMessage, ChatRoom, ownUser } from '../../foundation/data/collections'
import type { MessageRecord, Reaction, RoomRecord, UserRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { realtime } from '../../platform/realtime'
import { MessageAction } from '../actions/MessageAction'
import { EmojiPicker } from '../emoji/EmojiPicker'

/**
 * `muted` outranks the rest: a user listed in both `muted` and `unmuted` may not react. The other
 * two exceptions matter only while `ro` is set.
 */
const takesReactions = ({ ro, reactWhenReadOnly, unmuted, muted }: RoomRecord, { username = '' }: UserRecord) =>
  (!ro || reactWhenReadOnly || unmuted?.includes(username)) && !muted?.includes(username)

/** Reactive. */
export const mayReact = (message: MessageRecord) => {
  const room = ChatRoom.findOne(message.rid, { fields: { ro: 1, reactWhenReadOnly: 1, unmuted: 1, muted: 1 } })
  const user = ownUser()
  return room && user && takesReactions(room, user) && isSubscribed(message.rid) && !message.private
}

/** The call toggles, so it is never repeated. A refusal shows only in the row, which goes back to what it was. */
export const react = (code: string, { _id }: MessageRecord) => realtime.call('setReaction', code, _id).catch(() => {})

export const pickReaction = (source: Element, message: MessageRecord) =>
  mayReact(message) && EmojiPicker.open(source, (name) => react(`:${name}:`, message))

/**
 * `usernames` and `names` run in parallel, so the position found by username is used for both.
 * With usernames twin and me, both called Sam, only the second entry of each list goes. The given
 * lists are left unchanged.
 */
const toggled = ({ usernames, names }: Reaction, { username = '', name = username }: UserRecord): Reaction => {
  const own = usernames.indexOf(username)
  const toggle = (list: string[], entry: string) => (own < 0 ? [...list, entry] : list.filter((_, at) => at !== own))
  return { usernames: toggle(usernames, username), ...(names && { names: toggle(names, name) }) }
}

const toggleLocally = (code: string, id: string) => {
  const message = ChatMessage.findOne(id)
  // `Object.hasOwn` keeps a code like "constructor" from passing as an emoji.
  if (!message || !mayReact(message) || !Object.hasOwn(emoji.list, code)) return
  const reactions = { ...message.reactions }
  reactions[code] = toggled(reactions[code] ?? { usernames: [] }, ownUser()!)
  // A code without users must not stay, or the row would show a chip with 0. If no code is left,
  // the whole field goes.
  if (reactions[code].usernames.length === 0) delete reactions[code]
  const hasAny = Object.keys(reactions).length > 0
  ChatMessage.update(id, hasAny ? { $set: { reactions } } : { $unset: { reactions: 1 } })
  // The hook depends on the whole message: taking back one of two emojis still runs 'setReaction'.
  callbacks.run(hasAny ? 'setReaction' : 'unsetReaction', id, code)
}

export const registerReactions = () => {
  realtime.stubs({ setReaction: toggleLocally })
  MessageAction.addButton({
    id: 'reaction-message',
    icon: 'add-reaction',
    label: 'Reactions',
    context: ['message', 'message-mobile', 'threads'],
    group: 'message',
    order: 22,
    condition: ({ msg }) => mayReact(msg),
    action({ currentTarget }) {
      // An entry of the long-press menu has gone by the time the picker opens.
      const button = (currentTarget as Element | null)?.closest('.message-actions__button')
      // The picker needs an element to open at: the button if there is one, else the message's
      // row, else the page.
      const row = document.getElementById(`${this.templatePrefix ?? ''}${this.msg._id}`)
      pickReaction(button ?? row ?? document.body, this.msg)
    },
  })
}

/*
 * Adds the menu entries to pin, star, jump to and link messages. `pin` and `star` build the look
 * and action for both directions, while `jump` and `link` are fixed. `registerActions` joins each
 * look with an id, the contexts it appears in and a condition made of the small predicates at the
 * top. Pins and stars go to the server as realtime calls, and a failed call ends in `handleError`.
 */
import { settings } from '../foundation/settings'
import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { copyLink } from '../messages/actions/defaultActions'
import { MessageAction, type MessageActionButton } from '../messages/actions/MessageAction'
import { accounts } from '../platform/accounts'
import { realtime } from '../platform/realtime'
import { withCipherText } from '../rooms/confidential'
import { RoomHistoryManager } from '../rooms/history/RoomHistoryManager'
import type { MessageData } from '../rooms/list/Messages'
import { handleError } from '../shell/errors'

type Look = Pick<MessageActionButton, 'icon' | 'label' | 'order' | 'action'>

const isMember = ({ subscription }: MessageData) => subscription
/**
 * A message without `starred` gives undefined, which the conditions below treat as not starred.
 */
const isStarred = ({ msg, u }: MessageData) => msg.starred?.some(({ _id }) => _id === u?._id)
const mayStar = (data: MessageData) => isMember(data) && settings.get('Message_AllowStarring')
const mayUnstar = (data: MessageData) => mayStar(data) && isStarred(data)
/**
 * The permission is asked for the message's own room.
 */
const mayPin = (data: MessageData) =>
  isMember(data) && settings.get('Message_AllowPinning') && hasAtLeastOnePermission('pin-message', data.msg.rid)

/**
 * `pinned` is the state to reach, not the present one: true gives 'Pin' at 7, false gives 'Unpin'
 * at 8.
 */
const pin = (pinned: boolean): Look => ({
  icon: 'pin',
  label: pinned ? 'Pin' : 'Unpin',
  order: pinned ? 7 : 8,
  // The actions are methods and not arrow functions because they find their message in `this.msg`.
  action() {
    realtime.call(pinned ? 'pinMessage' : 'unpinMessage', { ...withCipherText(this.msg), pinned }).catch(handleError)
  },
})

const star = (starred: boolean): Look => ({
  icon: 'star',
  label: starred ? 'Star' : 'Unstar_Message',
  order: 9,
  action() {
    // The `&&` turns true into the user's id and leaves false as it is, the two forms that
    // `starMessage` takes.
    realtime
      .call('starMessage', { ...withCipherText(this.msg), starred: starred && accounts.userId()! })
      .catch(handleError)
  },
})

const jump: Look = {
  icon: 'jump',
  label: 'Jump_to_message',
  order: 100,
  action(_, view) {
    const { _id, rid } = this.msg
    // A panel that covers the room is closed first, or it would hide the message that is jumped
    // to.
    view?.members.tabBar.closeIfCovering()
    RoomHistoryManager.getSurroundingMessages({ _id, rid }, 50)
  },
}

const link: Look = {
  icon: 'permalink',
  label: 'Get_link',
  order: 101,
  action() {
    copyLink(this.msg)
  },
}

export const registerActions = () => {
  const add = (id: string, look: Look, context: string[], condition?: MessageActionButton['condition']) =>
    MessageAction.addButton({ id, ...look, context, condition })
  const forPins = ['pinned', 'message', 'message-mobile']
  const forStars = ['starred', 'message', 'message-mobile', 'threads']

  add('pin-message', pin(true), forPins, (data) => mayPin(data) && !data.msg.pinned)
  add('unpin-message', pin(false), forPins, (data) => mayPin(data) && data.msg.pinned)
  // The same jump is added three times under different ids, so that each can have its own contexts
  // and condition.
  add('jump-to-pin-message', jump, forPins, isMember)
  add('permalink-pinned', link, ['pinned'], isMember)
  add('star-message', star(true), forStars, (data) => mayStar(data) && !isStarred(data))
  add('unstar-message', star(false), forStars, mayUnstar)
  // This asks for more than the link below: with `Message_AllowStarring` off, the jump goes and
  // the link stays.
  add('jump-to-star-message', jump, forStars, mayUnstar)
  add('permalink-star', link, ['starred', 'threads'], (data) => isMember(data) && isStarred(data))
  add('jump-to-message', jump, ['mentions', 'threads'])
}

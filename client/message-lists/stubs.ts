/*
 * Applies pins, stars and snippets to the local `ChatMessage` records when their methods are
 * called. Each stub only picks the change, and `changeIf` decides whether it may be made.
 */
import { isSubscribed } from '../foundation/chat/roomTypes'
import { ChatMessage } from '../foundation/data/collections'
import { type SettingName, settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { realtime } from '../platform/realtime'
import type { Change } from '../platform/store/modifier'

/**
 * Does nothing when nobody is logged in, the setting is off or the user is not subscribed to the
 * room.
 */
const changeIf = (allowed: SettingName, { _id, rid }: { _id: string; rid: string }, change: Change) => {
  if (accounts.userId() && settings.get(allowed) && isSubscribed(rid)) ChatMessage.update(_id, change)
}

/** Pins and stars show at once. A refusal takes them back. */
export const registerStubs = () =>
  realtime.stubs({
    pinMessage: (message) => changeIf('Message_AllowPinning', message, { $set: { pinned: true } }),
    unpinMessage: (message) => changeIf('Message_AllowPinning', message, { $set: { pinned: false } }),
    snippetMessage: (message) => changeIf('Message_AllowSnippeting', message, { $set: { snippeted: true } }),
    starMessage(message) {
      // `$addToSet` keeps a repeated star from adding a second entry, and `$pull` leaves the stars
      // of other users alone.
      const own = { starred: { _id: this.userId } }
      changeIf('Message_AllowStarring', message, message.starred ? { $addToSet: own } : { $pull: own })
    },
  })

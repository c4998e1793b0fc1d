/*
 * Applies the expected result of server methods to the local collections before the server
 * answers. The stubs that touch a room's subscription share one helper, which does nothing without
 * a logged-in user. The message stubs first check authorship and permission, and leave the
 * collection alone if either is lacking.
 */
import { ChatMessage, ChatSubscription, ownUser, Users } from '../foundation/data/collections'
import { callbacks, promises } from '../foundation/hooks'
import { canDeleteMessage } from '../foundation/users/canDeleteMessage'
import { canEditMessage } from '../foundation/users/permissions'
import type { StubContext } from '../platform/calls'
import { realtime } from '../platform/realtime'
import { isDescribed } from './composer/ChatMessages'

const changeSubscription = ({ userId }: StubContext, rid: string, fields: object) => {
  if (userId) ChatSubscription.update({ rid }, { $set: fields })
}

/** Optimistic stubs of server methods. They are rolled back if the server refuses. */
export const registerStubs = () =>
  realtime.stubs({
    deleteMessage({ _id }) {
      const message = ChatMessage.findOne(_id)
      // Other users' messages are removed only when the server confirms it.
      if (!message || message.u._id !== this.userId) return
      if (canDeleteMessage({ ...message, uid: message.u._id })) ChatMessage.remove(_id)
    },

    async updateMessage(changes) {
      const { _id, msg } = changes
      const message = ChatMessage.findOne(_id)
      const user = ownUser()
      // A missing message also ends here, as its author is undefined; so does an edit that keeps
      // the text.
      if (!user || message?.u._id !== user._id || message.msg === msg) return
      if (!canEditMessage({ ...message, uid: user._id }, { sending: true })) return
      const edited = callbacks.run('beforeSaveMessage', {
        ...message,
        ...changes,
        editedAt: new Date(realtime.serverTime()),
        editedBy: { _id: user._id, username: user.username },
      })
      // Changes that carry a type go through the asynchronous hook to get the text to show; others
      // are used as they are.
      const shown = changes.t ? await promises.run('onClientMessageReceived', edited) : edited
      const { editedAt, editedBy, t, cipherText } = shown
      // For a file, the server edits the first attachment's description, not the text.
      const text = !isDescribed(message) && { msg: shown.msg, ...(changes.t && { t, cipherText }) }
      // The server's version may have arrived during decryption.
      const unchanged = { _id, msg: message.msg }
      // The old text is part of the selector: if "helo" has meanwhile become "hello", nothing
      // matches and the newer version stays. For a file, text is false and spreads to nothing, so
      // only the edit marks are set.
      this.changes.run(() => ChatMessage.update(unchanged, { $set: { editedAt, editedBy, ...text } }))
    },

    hideRoom(rid) {
      changeSubscription(this, rid, { alert: false, open: false })
    },

    openRoom(rid) {
      changeSubscription(this, rid, { open: true })
    },

    toggleFavorite(rid, favourite) {
      changeSubscription(this, rid, { f: favourite })
    },

    saveUserPreferences(chosen) {
      // Dotted paths leave the other preferences untouched: { hideFlexTab: true } sets just
      // settings.preferences.hideFlexTab.
      const fields = Object.entries(chosen).map(([name, value]) => [`settings.preferences.${name}`, value])
      Users.update(this.userId, { $set: Object.fromEntries(fields) })
    },

    // The argument names the user to change, who need not be the caller in this.userId.
    setUserActiveStatus(userId, active) {
      Users.update(userId, { $set: { active } })
    },
  })

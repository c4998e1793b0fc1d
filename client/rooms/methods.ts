import { ChatMessage, ChatSubscription, ownUser, Users } from '../foundation/data/collections'
import { callbacks, promises } from '../foundation/hooks'
import { canDeleteMessage, canEditMessage } from '../foundation/users/permissions'
import type { StubContext } from '../platform/calls'
import { realtime } from '../platform/realtime'

const changeSubscription = ({ userId }: StubContext, rid: string, fields: object) => {
  if (userId) ChatSubscription.update({ rid }, { $set: fields })
}

/** What the server is about to do, shown at once. A refusal takes it back. */
export const registerMethods = () =>
  realtime.stubs({
    deleteMessage({ _id }) {
      const message = ChatMessage.findOne(_id)
      // Of others' messages the server tells when they have gone.
      if (message?.u._id !== this.userId) return
      if (canDeleteMessage({ ...message!, uid: message!.u._id })) ChatMessage.remove(_id)
    },

    async updateMessage(changes) {
      const { _id, msg } = changes
      const message = ChatMessage.findOne(_id)
      const user = ownUser()
      if (!user || message?.u._id !== user._id || message.msg === msg) return
      if (!canEditMessage({ ...message, uid: user._id }, { sending: true })) return
      const edited = callbacks.run('beforeSaveMessage', {
        ...message,
        ...changes,
        editedAt: new Date(realtime.serverTime()),
        editedBy: { _id: user._id, username: user.username },
      })
      // A file is described by its first attachment: the server changes that, not the text.
      const describes = message.attachments?.[0]?.description !== undefined
      const shown = changes.t ? await promises.run('onClientMessageReceived', edited) : edited
      const { editedAt, editedBy, t, cipherText } = shown
      const text = !describes && { msg: shown.msg, ...(changes.t && { t, cipherText }) }
      // While it was decrypted the server may have been quicker.
      const unchanged = { _id, msg: message.msg }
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
      const fields = Object.entries(chosen).map(([name, value]) => [`settings.preferences.${name}`, value])
      Users.update(this.userId, { $set: Object.fromEntries(fields) })
    },

    setUserActiveStatus(userId, active) {
      Users.update(userId, { $set: { active } })
    },
  })

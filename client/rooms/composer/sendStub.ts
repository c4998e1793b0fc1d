import { ChatMessage, ownUser } from '../../foundation/data/collections'
import { callbacks, promises } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'

const stored = (id: string) => ChatMessage.findOne(id, { reactive: false }) !== undefined

/** Shows a message optimistically while it is being sent. The server's copy replaces it; a refusal removes it. */
export const registerSendStub = () =>
  realtime.stubs({
    async sendMessage(draft) {
      const user = ownUser()
      // Without an id, the server's copy could not replace this one.
      if (!user || !draft._id || !(draft.msg?.trim() || draft.location)) return
      if (stored(draft._id)) return toast.error(t('Message_Already_Sent'))
      const { _id, username, name } = user
      const message = callbacks.run('beforeSaveMessage', {
        ...draft,
        ts: new Date(realtime.serverTime()),
        u: { _id, username, ...(settings.get('UI_Use_Real_Name') && { name }) },
        temp: true,
        ...(settings.get('Message_Read_Receipt_Enabled') && { unread: true }),
      })
      const ready = (await promises.run('onClientMessageReceived', message)) ?? message
      // The server's copy may have arrived first.
      if (stored(ready._id)) return
      this.changes.run(() => {
        ChatMessage.insert(ready)
        callbacks.run('afterSaveMessage', ready)
      })
    },
  })

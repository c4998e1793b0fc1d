import { ChatMessage, ownUser } from '../../foundation/data/collections'
import { callbacks, promises } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'

const stored = (id: string) => ChatMessage.findOne(id, { reactive: false }) !== undefined

/** Shows a message in its room while it is on its way. The server's copy takes its place, a refusal takes it back. */
export const registerSendStub = () =>
  realtime.stubs({
    async sendMessage(draft) {
      const user = ownUser()
      // Only by its id does the server's copy find this one.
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
      // The server may have been quicker.
      if (stored(ready._id)) return
      this.changes.run(() => {
        ChatMessage.insert(ready)
        callbacks.run('afterSaveMessage', ready)
      })
    },
  })

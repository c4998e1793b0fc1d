import { ChatSubscription } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { afterFlush, autorun, session } from '../../platform/reactivity'
import { CustomSounds } from '../../shell/sounds'

const hasUnopenedChat = () => ChatSubscription.find({ t: 'l', open: true, ls: { $exists: false } }).count() > 0

/** Rings without end while the agent has a chat that they have never opened. */
export const startContinuousSound = () => {
  let ringing: string | undefined
  autorun(() => {
    const isDue = settings.get('Livechat_continuous_sound_notification_new_livechat_room') && hasUnopenedChat()
    const sound = isDue ? getUserPreference(accounts.userId(), 'newRoomNotification') : undefined
    if (sound) {
      // The single ring for a new room uses the same element and ends its loop, so this one comes after it.
      session.get('newRoomSound')
      CustomSounds.dependOnPlayable()
    }
    afterFlush(() => {
      if (ringing && ringing !== sound) CustomSounds.stop(ringing)
      if (sound) CustomSounds.play(sound, { loop: true })
      ringing = sound
    })
  })
}

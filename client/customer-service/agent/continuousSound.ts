import { ChatSubscription } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { afterFlush, autorun, session } from '../../platform/reactivity'
import { RoomManager } from '../../rooms/RoomManager'
import { readMessage } from '../../rooms/unread/readMessage'
import { CustomSounds } from '../../shell/sounds'

const unopened = { t: 'l', open: true, ls: { $exists: false } }

const isWanted = () => settings.get('Livechat_continuous_sound_notification_new_livechat_room') === true

const roomInView = () => (readMessage.isEnable() ? session.get('shownRoom') : undefined)

/** Rings without end while the agent has a chat that they have never opened. */
export const startContinuousSound = () => {
  // A chat that was just taken holds nothing unread, so nothing else tells the server that it has been opened.
  autorun(() => {
    const inView = { ...unopened, rid: roomInView() ?? '' }
    const chat = isWanted() && ChatSubscription.findOne(inView, { fields: { rid: 1, alert: 1, unread: 1 } })
    if (!chat || chat.alert || chat.unread || RoomManager.getOpenedRoomByRid(chat.rid)?.isCovered()) return
    readMessage.readNow(chat.rid)
  })

  let ringing: string | undefined
  autorun(() => {
    const isDue = isWanted() && ChatSubscription.find({ ...unopened, rid: { $ne: roomInView() } }).count() > 0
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

import { ChatSubscription, Users } from '../../foundation/data/collections'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { goToRoomById } from '../../shell/goToRoom'
import { modal } from '../../shell/overlays/modal'
import type { Announcement, Received } from './signals'
import type { WebRTCClass } from './WebRTCClass'

const heading = (rid: string, { from, media, monitor }: Received<Announcement>): { icon: IconName; title: string } => {
  const subscription = ChatSubscription.findOne({ rid })
  const isDirect = subscription?.t === 'd'
  const caller = Users.findOne(from)?.username ?? subscription?.name
  if (monitor) return { icon: 'eye', title: t('WebRTC_monitor_call_from_%s', caller) }
  const key = `WebRTC_${isDirect ? 'direct' : 'group'}_${media?.video ? 'video' : 'audio'}_call_from_%s`
  return { icon: media?.video ? 'videocam' : 'phone', title: t(key, isDirect ? caller : subscription?.name) }
}

/** Asks about an incoming call, over whatever dialog is open. A room rings only once at a time. */
export const askToAccept = (engine: WebRTCClass, call: Received<Announcement>) => {
  engine.ring.get()?.close()
  const question = modal.push(
    {
      ...heading(engine.room, call),
      text: t('Do_you_want_to_accept'),
      confirmButtonText: t('Yes'),
      cancelButtonText: t('No'),
      showCancelButton: true,
      interrupts: true,
      // The user may be typing: the next key must not turn the camera on.
      confirmOnEnter: false,
      onClosed: () => engine.ring.set(undefined),
    },
    () => {
      goToRoomById(engine.room)
      engine.joinCall({ to: call.from, monitor: call.monitor, media: call.media })
    },
    () => engine.stop(),
  )
  engine.ring.set(question)
}

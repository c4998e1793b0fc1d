import { onCleanup } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription, Users } from '../../foundation/data/collections'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { autorun } from '../../platform/reactivity'
import { goToRoomById } from '../../shell/goToRoom'
import { askAboutCall } from '../incomingCall'
import { endOfOther } from '../runningCall'
import type { Announcement, Received } from './signals'
import type { WebRTCClass } from './WebRTCClass'

/**
 * How long the question waits for a status, in ms: if the others just fell silent, and after somebody has hung up, when
 * nobody else can be left in a direct call.
 */
const patience = ({ room: rid, hasBeenLeft }: WebRTCClass) => {
  if (!hasBeenLeft.get()) return 60_000
  return ChatSubscription.findOne({ rid })?.t === 'd' ? 0 : 3000
}

const heading = (rid: string, { from, media, monitor }: Received<Announcement>): { icon: IconName; title: string } => {
  const subscription = ChatSubscription.findOne({ rid })
  const isDirect = subscription?.t === 'd'
  const caller = Users.findOne(from)?.username ?? subscription?.name
  if (monitor) return { icon: 'eye', title: t('WebRTC_monitor_call_from_%s', caller) }
  const key = `WebRTC_${isDirect ? 'direct' : 'group'}_${media?.video ? 'video' : 'audio'}_call_from_%s`
  const place = subscription && roomTypes.getRoomName(subscription.t, subscription)
  return { icon: media?.video ? 'videocam' : 'phone', title: t(key, isDirect ? caller : place) }
}

/** Runs `end` once the user is in the call, or nobody seems to be any more. */
const whenOver = (engine: WebRTCClass, end: () => void) =>
  autorun(() => {
    if (engine.active.get()) return end()
    if (engine.callInProgress.get()) return
    const timer = setTimeout(end, patience(engine))
    onCleanup(() => clearTimeout(timer))
  })

/** Asks about an incoming call. A room rings only once at a time. */
export const askToAccept = (engine: WebRTCClass, call: Received<Announcement>) => {
  if (engine.ring.get() || engine.active.get()) return
  const takeBack = askAboutCall(
    call.from,
    {
      ...heading(engine.room, call),
      text: [t('Do_you_want_to_accept'), endOfOther(engine.stop)].filter(Boolean).join(' '),
      confirmButtonText: t('Yes'),
      cancelButtonText: t('No'),
      showCancelButton: true,
      // The user may be typing: the next key must not turn the camera on.
      confirmOnEnter: false,
      onClosed() {
        watching.stop()
        engine.ring.set(undefined)
      },
    },
    () => {
      goToRoomById(engine.room)
      engine.joinCall({ to: call.from, monitor: call.monitor, media: call.media })
    },
  )
  if (!takeBack) return
  engine.ring.set(takeBack)
  const watching = whenOver(engine, takeBack)
}

import { onCleanup, Show } from 'solid-js'
import { askAboutCall } from '../../calls/incomingCall'
import { endOfWindow } from '../../calls/runningCall'
import { record, title } from '../../foundation/data/checks'
import { ChatRoom } from '../../foundation/data/collections'
import type { RoomRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template, whenDrawn } from '../../platform/templates'
import { accessTo } from '../../rooms/composer/access'
import { whenMembershipEnds } from '../../rooms/whenMembershipEnds'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import type { CallRecord } from '../records'
import './calls.css'
import { callControl } from './callControl'
import { callOf, currentCallRoomId, includesMe, leaveCall } from './currentCall'
import type { CallStarted } from './names'

const RING_FOR = 40_000
const LONGEST_NAME = 20

interface Ring {
  room: RoomRecord
  caller: CallStarted['startedBy']
  callId: string
  /** Closes the dialog without an answer. */
  onClose: () => void
}

const callText = (room: RoomRecord) => {
  if (room.t === 'd') return t('IS_CALLING_YOU')
  const letters = [...(room.fname || room.name || '')]
  return `${t('STARTED_A_CALL_IN')} "${letters.slice(0, LONGEST_NAME).join('')}${letters.length > LONGEST_NAME ? '...' : ''}"`
}

const IncomingCall = template('vyloIncomingCall', {
  setup: ({ room, callId, onClose }: Ring) => {
    const giveUp = () => {
      onClose()
      decline(room._id, callId)
    }
    // Not an Enter in a text, or on a button.
    const dismiss = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || !(event.target instanceof HTMLDialogElement)) return
      // It would press the button that gets the focus back, which may be the one that joins.
      event.preventDefault()
      onClose()
    }
    const timer = setTimeout(giveUp, RING_FOR)
    document.addEventListener('keydown', dismiss)
    onCleanup(() => {
      clearTimeout(timer)
      document.removeEventListener('keydown', dismiss)
    })
    autorun(() => {
      if (!accounts.userId() || currentCallRoomId.get() || isSettled(callOf(room._id), callId)) nonreactive(onClose)
    })
    whenMembershipEnds(room._id, onClose)

    return {
      ending: nonreactive(() => endOfWindow(true)),
      play(tone: HTMLAudioElement) {
        // Browsers refuse to play in a page that nobody has touched yet.
        whenDrawn(() => tone.play().catch(() => {}))
        onCleanup(() => tone.pause())
      },
    }
  },
  view: ({ ending, play }, data) => (
    <div class="vylo-incoming-call">
      <Avatar username={data.caller.username} />
      <h2>
        <bdi>{data.caller.name || data.caller.username}</bdi>
      </h2>
      <p>{callText(data.room)}</p>
      <Show when={ending}>
        <p>{ending}</p>
      </Show>
      <div class="pn-button-group">
        <button type="button" class="pn-button pn-button--danger js-close">
          <Icon name="cvp-phone-hangup" />
          {t('HANGUP')}
        </button>
        <button type="button" class="pn-button pn-button--primary js-confirm">
          <Icon name="cvp-phone" />
          {t('JOIN')}
        </button>
      </div>
      {/* biome-ignore lint/a11y/useMediaCaption: a ring tone has no words */}
      <audio ref={play} id="vyloRing" src="vylo/sounds/ring.mp3" loop />
    </div>
  ),
})

/** Whether the call has ended, or was answered on another device. The room's record may still hold the call before. */
const isSettled = (call: CallRecord | undefined, callId: string) =>
  call?.id === callId && (call.status === 'ENDED' || includesMe(call.activeUsers))

/** Without a line the server hears of it late, when the user may be in the call on another device. */
const decline = async (rid: string, callId: string) => {
  const room = await realtime.call('getRoomById', rid).catch(console.warn)
  if (room && !isSettled(room.cvpCall, callId)) leaveCall(rid, callId)
}

/** Any member of the room may send it. */
const checkCallStarted = record<CallStarted>(
  [
    [title, 'rid', 'callId'],
    [record([[title, '_id', 'username', 'name']], ['_id', 'username']), 'startedBy'],
  ],
  ['rid', 'callId', 'startedBy'],
)

export const ring = (sent: unknown) => {
  const event = checkCallStarted(sent)
  if (!event) return
  const { rid, callId, startedBy: caller } = event
  const room = ChatRoom.findOne(rid)
  const isBusy = currentCallRoomId.get() || document.querySelector('.pn-modal--vylo-incoming-call')
  if (!room || caller._id === accounts.userId() || isBusy || accessTo(rid).isBlocked) return
  if (isSettled(room.cvpCall, callId)) return
  const takeBack = askAboutCall(
    caller._id,
    {
      template: IncomingCall.templateName,
      title: `${caller.name || caller.username} ${callText(room)}`,
      modifier: 'vylo-incoming-call',
      allowOutsideClick: false,
      closeOnEscape: false,
      showConfirmButton: false,
      data: { room, caller, callId, onClose: () => takeBack?.() } satisfies Ring,
    },
    () => callControl.run('answer', rid, callId),
    () => decline(rid, callId),
  )
}

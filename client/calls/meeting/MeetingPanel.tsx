/*
 * Lets users start, join and end a room's video meeting. A meeting runs as long as the room's
 * streaming options have the type 'call'. Joining opens MeetingView in the popout, whereas ending
 * only tells the server: the popout closes when the changed options arrive, for whoever has this
 * panel open.
 */
import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { hasPermission } from '../../foundation/users/permissions'
import { autorun, computed, nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { handleError } from '../../shell/errors'
import { popout } from '../../shell/popout/popout'
import { agreesToReplaceWindow } from '../runningCall'
import { streamingOptionsOf } from '../streamingOptions'
import { MeetingView } from './MeetingView'

const joinMeeting = async (rid: string) => {
  // Asked before the server is, so that a refusal starts no meeting.
  if (!(await agreesToReplaceWindow(true))) return
  const meeting = await realtime.call('bbbJoin', { rid })
  if (!meeting) return
  popout.open({ content: MeetingView.templateName, data: { rid, source: meeting.url, showVideoControls: false } })
}

/**
 * Closes the popout only if it shows this room's meeting. A livestream or the meeting of another
 * room stays open.
 */
const leaveMeeting = (rid: string) => {
  const shown = popout.context?.config
  if (shown?.content === MeetingView.templateName && shown.data?.rid === rid) popout.close()
}

const MeetingPanel = template('videoFlexTabBbb', {
  setup: (data: RoomPanelData) => {
    const live = computed(() => streamingOptionsOf(data.rid).type === 'call')
    autorun(() => {
      // `leaveMeeting` reads the popout context. If the autorun followed it, opening the popout
      // would run this again and could close a new meeting whose 'call' options haven't arrived
      // yet.
      if (!live()) nonreactive(() => leaveMeeting(data.rid))
    })
    return {
      live,
      // Rooms of type 'd' need no permission, so either side can start and end a meeting there.
      callManagement: () => ChatRoom.findOne(data.rid)?.t === 'd' || hasPermission('call-management', data.rid),
      join: oneAtATime(() => joinMeeting(data.rid).catch(handleError)),
      end: oneAtATime(() => realtime.call('bbbEnd', { rid: data.rid }).catch(handleError)),
    }
  },
  // A live meeting can be joined without the permission. Starting one and ending one both need it.
  view: ({ live, callManagement, join, end }) => (
    <div class="pn-empty">
      <Show when={live()}>
        <p>{t('Meeting_running')}</p>
      </Show>
      <Show when={live() || callManagement()} fallback={<p>{t('You have no permission to start a call')}</p>}>
        <div class="pn-button-group">
          <button type="button" class="pn-button pn-button--primary" aria-disabled={join.running()} onClick={join.run}>
            {t(live() ? 'Join Meeting' : 'Start Meeting')}
          </button>
          <Show when={live() && callManagement()}>
            <button type="button" class="pn-button pn-button--danger" aria-disabled={end.running()} onClick={end.run}>
              {t('End Meeting')}
            </button>
          </Show>
        </div>
      </Show>
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    videoFlexTabBbb: typeof MeetingPanel
  }
}

/*
 * Fills the composer's place in a livechat room that the agent is not serving. `setup` loads the
 * room's inquiry, follows its changes, and combines it with the room's record, the routing
 * settings and the progress of `take` into one `state`, which `view` switches on. Taking the chat
 * shows a loading sign until the composer replaces this template. If the chat has gone elsewhere,
 * the agent is told and the room is dropped, unless unsent text is still there to be copied.
 */
import { Match, onCleanup, Show, Switch } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { followRecord } from '../../foundation/data/followRecord'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { Streamer } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { loaded } from '../../platform/loaded'
import { escapeHTML, Markup } from '../../platform/markup'
import { afterFlush, autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { RoomManager } from '../../rooms/RoomManager'
import { handleError } from '../../shell/errors'
import { TextArea } from '../../shell/forms/TextArea'
import { focusedElement, opening } from '../../shell/overlays/keptKeys'
import { toast } from '../../shell/overlays/toasts'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { checkInquiry } from '../checks'
import { routingConfig } from '../routingConfig'
import { LivechatInquiry } from './inquiries'
import './readOnly.css'
import { roomState, unsentText } from './roomType'

const inquiryDataStream = new Streamer('livechat-inquiry-data-observer')

const Closed = template('livechatNotSubscribed', { view: () => <p>{t('This_conversation_is_already_closed')}</p> })

/** Stands in place of the composer: offers to take a waiting chat, or says that the chat is over. */
const ReadOnly = template('livechatReadOnly', {
  setup: ({ rid }: { rid: string }) => {
    const routing = routingConfig()
    const answer = loaded(async () => {
      const { inquiry } = await APIClient.v1.get('livechat/inquiries.getOne', { roomId: rid })
      // Wrapped in an object so that an answer without an inquiry still counts as an answer. Bare,
      // it would look like one that has not arrived, and `state` would stay at 'loading' instead
      // of reaching 'gone'.
      return { inquiry: checkInquiry(inquiry) }
    })
    const inquiry = () => answer.value()?.inquiry
    // Kept apart from the inquiry so that a change to the same inquiry does not make the autorun
    // below follow it anew.
    const inquiryId = computed(() => inquiry()?._id)
    autorun(() => {
      const id = inquiryId()
      const changed = (sent: unknown) => {
        const newer = checkInquiry(sent)
        // Ignores whatever fails the check or belongs to another room.
        if (newer?.rid === rid) answer.set({ inquiry: newer })
      }
      if (id) nonreactive(() => followRecord(inquiryDataStream, id, changed, answer.reload))
    })

    // Plain variables, because they carry what earlier runs saw and must not trigger a run
    // themselves. `wasWaiting` is the last run's value, while `wasGone` stays true once set.
    let wasWaiting = false
    let wasGone = false
    autorun(() => {
      const isWaiting = LivechatInquiry.findOne({ rid }) !== undefined
      // Nobody tells of a chat that is deleted while it waits, but the queue loses it.
      if (wasWaiting && !isWaiting) answer.reload()
      // Nor of what was said before it came back.
      if (wasGone && !wasWaiting && isWaiting) afterFlush(() => RoomManager.reopen(rid))
      // Updated last, since both conditions above compare with the run before. Waiting, then not,
      // reloads the inquiry; not waiting, then waiting again, reopens the room if it had been
      // gone.
      wasWaiting = isWaiting
    })

    const hasTaken = new ReactiveVar(false)
    const take = oneAtATime(async () => {
      // The id exists here, as the button shows only while the state is 'queued', which takes a
      // loaded inquiry.
      await opening(realtime.call('livechat:takeInquiry', inquiryId()!))
      // Reached only if the call succeeds. After a refusal it stays false, and the reload in
      // `explain` decides what to show next.
      hasTaken.set(true)
    })
    const explain = (refusal: RealtimeError) => {
      // Its code says less: a colleague may have been quicker.
      if (refusal.error === 'error-not-allowed' && refusal.reason) toast.error(escapeHTML(t(refusal.reason)))
      else handleError(refusal)
      answer.reload()
    }
    // `hasTaken` bridges the time until the room's record names this user as serving.
    const isMine = () => hasTaken.get() || roomState(rid)?.servedBy?._id === accounts.userId()

    // The order matters. A closed room needs no inquiry, so it is settled first. `hasTaken` comes
    // before 'queued', or the button would return while the inquiry still has its old status. 'no
    // preview' matches no case in the view, which then shows at most the unsent text.
    const state = computed(() => {
      if (!roomState(rid)?.open) return 'closed'
      if (!routing().previewRoom) return 'no preview'
      if (answer.error()) return 'failed'
      if (!answer.value() || hasTaken.get()) return 'loading'
      if (inquiry()?.status === 'queued') return 'queued'
      // The inquiry's change can arrive before the room's, which brings the composer.
      return take.running() || isMine() ? 'loading' : 'gone'
    })
    const leave = () => {
      const isTaken = inquiry() ?? roomState(rid)?.servedBy
      const reason = t(isTaken ? 'Chat_taken_by_colleague' : 'This_conversation_is_already_closed')
      // An agent who is looking at another room is not told, but this room is dropped all the
      // same.
      if (RoomManager.shownRoom() === rid) toast.info(reason, escapeHTML(roomTypes.nameOf(rid) ?? ''))
      RoomManager.lose(rid)
    }
    autorun(() => {
      // Noted before deciding whether to leave, so that a room kept for its unsent text is also
      // reopened if the chat returns to the queue.
      wasGone ||= state() === 'gone'
      if (state() === 'gone' && !unsentText(rid)) nonreactive(leave)
    })

    // The focus went with the button. On a phone, the keyboard would cover the chat.
    onCleanup(() => {
      if (!(hasTaken.get() || take.running()) || !matchMedia('(hover: hover)').matches) return
      afterFlush(() => {
        const focused = focusedElement()
        // Only when the focus is nowhere: a field that the agent has moved to meanwhile keeps it.
        if (!focused?.isConnected || focused === document.body) callbacks.run('focus-composer')
      })
    })

    return { state, answer, take: () => take.run().catch(explain), isTaking: take.running }
  },
  view: ({ state, answer, take, isTaking }, { rid }) => (
    <>
      <Switch>
        <Match when={state() === 'closed'}>
          <Closed />
        </Match>
        <Match when={state() === 'failed'}>
          <LoadFailed error={answer.error()} onRetry={answer.reload} />
        </Match>
        <Match when={state() === 'loading'}>
          <Loading />
        </Match>
        <Match when={state() === 'queued'}>
          <Markup as="p" html={t('you_are_in_preview_mode_of_incoming_livechat')} />
          <button type="button" class="pn-button pn-button--primary" disabled={isTaking()} onClick={take}>
            {t('Take_it')}
          </button>
        </Match>
        <Match when={state() === 'gone'}>{t('room_is_read_only')}</Match>
      </Switch>
      {/* To be copied. */}
      <Show when={unsentText(rid)}>
        {(text) => (
          <div class="livechat-unsent">
            <TextArea readonly aria-label={t('Message')} value={text()} />
          </div>
        )}
      </Show>
    </>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    livechatNotSubscribed: typeof Closed
    livechatReadOnly: typeof ReadOnly
  }
}

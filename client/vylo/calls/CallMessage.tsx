/*
 * Draws the message that stands in a room for a call. The template reads the status from the
 * message's own call record and picks a card: one for a running call, with buttons to join or hang
 * up, and one for an ended call, with its end and length. Another status leaves the wrapper empty.
 * Button presses go through callControl, as those in the room's header do.
 */
import { Match, Show, Switch } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { timeBetween } from '../../foundation/language/timeBetween'
import { template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import type { CallRecord } from '../records'
import { timeSince } from '../relativeTime'
import '../messageCard.css'
import './calls.css'
import { callControl } from './callControl'
import { callOf, currentCallRoomId, includesMe } from './currentCall'

interface Props {
  rid: string
  call: CallRecord
  isDirect: boolean
}

/**
 * Draws nothing when the list is missing or empty; otherwise the count, with the names in the
 * tooltip.
 */
const Participants = (props: { users: CallRecord['activeUsers']; word: string }) => (
  <Show when={props.users?.length}>
    <p class="vylo-call-message__note" title={props.users?.map(({ name }) => name).join(', ')}>
      <Icon name="user" />
      {props.users?.length} {props.word}
    </p>
  </Show>
)

/**
 * Two facts decide the buttons: whether the call lists the user as active, and whether this window
 * holds it. For a user who is active on another device, a group offers both Hang up and Join, a
 * direct chat only Join. Active and here, neither button shows.
 */
const Running = (props: Props) => {
  const isActive = () => includesMe(props.call.activeUsers)
  const isHere = () => currentCallRoomId.get() === props.rid
  const press = (action: 'join' | 'hangup') => {
    // The id is read from the room at the time of the click; without a call there, the press does
    // nothing.
    const current = callOf(props.rid)
    if (current) callControl.run(action, props.rid, current.id)
  }
  return (
    <div class="vylo-message-card vylo-call-message__card" data-state="running">
      <Icon name="cvp-phone-call" />
      <div>
        <strong>{t('CALL_STARTED')}</strong>
        <p class="vylo-call-message__note">
          {t('STARTED')} {timeSince(props.call.startedAt)}
        </p>
        <Show when={!props.isDirect}>
          <Participants users={props.call.activeUsers} word={t('IN_CALL')} />
        </Show>
      </div>
      <div class="pn-button-group">
        <Show when={props.isDirect ? !isActive() : isActive() && !isHere()}>
          <button
            type="button"
            class="pn-button pn-button--small pn-button--danger hangup-call"
            onClick={() => press('hangup')}
          >
            {t('HANGUP')}
          </button>
        </Show>
        <Show when={!isActive() || !isHere()}>
          <button
            type="button"
            class="pn-button pn-button--small pn-button--primary join-call"
            onClick={() => press('join')}
          >
            {t('JOIN')}
          </button>
        </Show>
      </div>
    </div>
  )
}

/**
 * A user who is not among those who joined sees a missed call; in a direct chat its length is left
 * out too.
 */
const Ended = (props: Props) => {
  const hasJoined = () => includesMe(props.call.joinedUsers)
  // Without an end time the start stands in, so the length comes out as zero.
  const end = () => props.call.endedAt ?? props.call.startedAt
  return (
    <div class="vylo-message-card vylo-call-message__card" data-state={hasJoined() ? 'ended' : 'missed'}>
      <Icon name={hasJoined() ? 'cvp-phone-hangup' : 'cvp-phone-missed'} />
      <div>
        <strong>{t(hasJoined() ? 'CALL_ENDED' : 'MISSED_CALL')}</strong>
        <p class="vylo-call-message__note">
          {t('ENDED')} {t('at')} {DateFormat.formatTime(end())}
          {(hasJoined() || !props.isDirect) && ` • ${t('LASTED')} ${timeBetween(props.call.startedAt, end())}`}
        </p>
        <Show when={!props.isDirect}>
          <Participants
            users={props.call.joinedUsers}
            word={t(props.call.joinedUsers?.length === 1 ? 'JOINED' : 'JOINED_PLURAL')}
          />
        </Show>
      </div>
    </div>
  )
}

const CallMessage = template('vyloCallMessage', {
  setup: (data: { msg: MessageRecord }) => ({
    status: () => data.msg.cvpCall?.status,
    isDirect: () => ChatRoom.findOne(data.msg.rid, { fields: { t: 1 } })?.t === 'd',
  }),
  view: ({ status, isDirect }, data) => (
    <div class="vylo-call-message">
      <Switch>
        <Match when={status() === 'STARTED'}>
          {t('STARTED_A_CALL')}
          <Running rid={data.msg.rid} call={data.msg.cvpCall!} isDirect={isDirect()} />
        </Match>
        <Match when={status() === 'ENDED'}>
          {t('STARTED_A_CALL')}
          <Ended rid={data.msg.rid} call={data.msg.cvpCall!} isDirect={isDirect()} />
        </Match>
      </Switch>
    </div>
  ),
})

/**
 * Tells the type checker the template's name and data; it adds nothing at run time.
 */
declare module '../../platform/templates' {
  interface Templates {
    vyloCallMessage: typeof CallMessage
  }
}

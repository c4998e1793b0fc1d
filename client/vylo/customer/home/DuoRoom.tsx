/*
 * Shows the card of the room shared with the serving team: a few faces of its members, a button
 * into the room and the last messages. The members come through fetched, so coming back to the
 * page shows the known ones at once while they are asked for again. Until there is an answer,
 * placeholders keep their place.
 */
import { For, Index, Show } from 'solid-js'
import { passing } from '../../../foundation/data/checks'
import type { SubscriptionRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { checkUser } from '../../../members/checkUser'
import { accounts } from '../../../platform/accounts'
import { realtime } from '../../../platform/realtime'
import { currentOrganization } from '../../currentRole'
import { pictureOf } from '../../organizations'
import { fetched } from '../fetched'
import { Person } from '../Person'
import { Card, RoomButton } from './Card'
import { LastMessageItems } from './LastMessageItems'

const shownMembers = 3

const fetchMembers = async (rid: string) => {
  // Six are asked for though three are shown, as the user may be among them and records that fail
  // the check are dropped. The total is taken from the answer, not counted from these records.
  const { records, total } = await realtime.call('getUsersOfRoom', rid, true, { limit: 6, skip: 0 })
  return { total, others: passing(checkUser, records ?? []).filter(({ _id }) => _id !== accounts.userId()) }
}

/**
 * With a total of 8, three faces are shown and the user is taken off, which leaves "+4". A total
 * of 4 gives 0, and no number appears.
 */
const Members = (props: { rid: string }) => {
  // The answers are remembered under the request function itself, so fetchMembers has to stay one
  // function at module level. One created here would be new for each card and find nothing
  // remembered.
  const members = fetched(() => props.rid, fetchMembers)
  // The user is neither shown nor counted.
  const more = () => (members()?.total ?? 0) - shownMembers - 1

  return (
    <div class="customer-members">
      <Show when={members()} fallback={<Index each={Array(5)}>{() => <span class="customer-placeholder" />}</Index>}>
        <For each={members()?.others.slice(0, shownMembers)}>
          {(user) => <Person username={user.username} userId={user._id} />}
        </For>
        <Show when={more() > 0}>
          <span dir="ltr">+{more()}</span>
        </Show>
      </Show>
    </div>
  )
}

/** The conversation between the customer and the team that serves them. */
export const DuoRoom = (props: { room: SubscriptionRecord }) => (
  <Card
    title={t('START_A_CONVERSATION')}
    text={t('REPLY_TEAM')}
    logo={pictureOf(currentOrganization()?.owner)}
    unread={props.room.unread}
  >
    <Members rid={props.room.rid} />
    <RoomButton room={props.room} label={t('SEND_MESSAGE')} />
    <LastMessageItems rid={props.room.rid} />
  </Card>
)

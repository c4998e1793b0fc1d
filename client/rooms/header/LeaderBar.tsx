import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { RoomRoles, Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { displayName } from '../../foundation/users/people'
import { presenceOf } from '../../foundation/users/presence'
import { accounts } from '../../platform/accounts'
import { Avatar } from '../../shell/look/Avatar'
import { PresenceDot } from '../../shell/widgets/PresenceDot'

const leaderOf = (rid: string) => RoomRoles.findOne({ rid, roles: 'leader', 'u._id': { $ne: accounts.userId() } })?.u

/** Shows the room's leader, with a link to message them. */
export const LeaderBar = (props: { rid: string; hidden: boolean }) => (
  <Show when={leaderOf(props.rid)}>
    {(leader) => {
      const status = () => presenceOf(leader()._id)
      const statusText = () => Users.findOne(leader()._id, { fields: { statusText: 1 } })?.statusText
      return (
        <aside class="room-leader" classList={{ 'animated-hidden': props.hidden }} inert={props.hidden}>
          <button type="button" class="user-card-message" data-username={leader().username}>
            <Avatar username={leader().username} />
          </button>
          <div class="room-leader__data">
            <strong class="pn-line">{displayName(leader())}</strong>
            <span class="room-leader__status">
              <PresenceDot userId={leader()._id} />
              <span class="pn-line">{statusText() || t(status() ?? '')}</span>
            </span>
          </div>
          <a class="pn-button" href={roomTypes.getRouteLink('d', { name: leader().username })}>
            {t('Chat_Now')}
          </a>
        </aside>
      )
    }}
  </Show>
)

/*
 * Draws the bar that presents a room's leader, with avatar, presence, status and a link to the
 * direct conversation. The caller passes the leader and whether the bar is hidden.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { Users } from '../../foundation/data/collections'
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { displayName } from '../../foundation/users/people'
import { presenceOf } from '../../foundation/users/presence'
import { template } from '../../platform/templates'
import { Avatar } from '../../shell/look/Avatar'
import { PresenceDot } from '../../shell/widgets/PresenceDot'

/** Shows the room's leader, with a link to message them. */
const LeaderBar = template('leaderBar', {
  view: (_, data: { leader: UserRef; hidden: boolean }) => {
    // Both are functions, so that the markup reads them again when the presence or the user record
    // changes.
    const status = () => presenceOf(data.leader._id)
    // A status text that the leader has written takes precedence. If it is missing or empty, the
    // translated presence is shown.
    const statusText = () => Users.findOne(data.leader._id, { fields: { statusText: 1 } })?.statusText
    // A hidden bar stays in the document. `inert` keeps its button and link from being focused or
    // clicked meanwhile.
    return (
      <aside class="room-leader" classList={{ 'animated-hidden': data.hidden }} inert={data.hidden}>
        <button type="button" class="user-card-message" data-username={data.leader.username}>
          <Avatar username={data.leader.username} />
        </button>
        <div class="room-leader__data">
          <strong class="pn-line">{displayName(data.leader)}</strong>
          <span class="room-leader__status">
            <PresenceDot userId={data.leader._id} />
            <span class="pn-line">{statusText() || t(status() ?? '')}</span>
          </span>
        </div>
        <a class="pn-button" href={roomTypes.getRouteLink('d', { name: data.leader.username })}>
          {t('Chat_Now')}
        </a>
      </aside>
    )
  },
})

/**
 * Declaration merging adds this template's name and type to the shared `Templates` interface.
 */
declare module '../../platform/templates' {
  interface Templates {
    leaderBar: typeof LeaderBar
  }
}

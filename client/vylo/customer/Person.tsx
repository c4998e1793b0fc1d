import { Users } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { userPresence } from '../../foundation/users/presence'
import { Avatar } from '../../shell/look/Avatar'

export const statusOf = (username = '') => Users.findOne({ username }, { fields: { status: 1 } })?.status ?? 'offline'

/** An avatar with a presence dot. With `userId`, the presence is fetched once it comes into view. */
export const Person = (props: { username?: string; userId?: string }) => (
  <div class="customer-avatar" ref={userPresence(() => props.userId)}>
    <Avatar username={props.username} />
    <span
      class={`pn-bullet pn-bullet--${statusOf(props.username)}`}
      role="img"
      aria-label={t(statusOf(props.username))}
    />
  </div>
)

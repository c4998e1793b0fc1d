import { t } from '../../foundation/language/texts'
import { presenceOf, userPresence } from '../../foundation/users/presence'
import { Avatar } from '../../shell/look/Avatar'

/** An avatar with a presence dot. With `userId`, the presence is fetched once it comes into view. */
export const Person = (props: { username?: string; userId?: string }) => (
  <div class="customer-avatar" ref={userPresence(() => props.userId)}>
    <Avatar username={props.username} />
    <span
      class={`pn-bullet pn-bullet--${presenceOf(props.username)}`}
      role="img"
      aria-label={t(presenceOf(props.username))}
    />
  </div>
)

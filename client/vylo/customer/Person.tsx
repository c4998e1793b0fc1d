import { Avatar } from '../../shell/look/Avatar'
import { PresenceDot } from '../../shell/widgets/PresenceDot'

/** An avatar with a presence dot, which loads once it comes into view. */
export const Person = (props: { username?: string; userId?: string }) => (
  <div class="customer-avatar">
    <Avatar username={props.username} />
    <PresenceDot userId={props.userId} named />
  </div>
)

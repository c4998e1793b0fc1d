import { t } from '../../foundation/language/texts'
import { presenceOf, userPresence } from '../../foundation/users/presence'
import { Avatar } from '../../shell/look/Avatar'

/** An avatar with a presence dot, which loads once it comes into view. */
export const Person = (props: { username?: string; userId?: string }) => {
  const status = () => presenceOf(props.userId)
  return (
    <div class="customer-avatar" ref={userPresence(() => props.userId)}>
      <Avatar username={props.username} />
      <span class={`pn-bullet pn-bullet--${status()}`} role="img" aria-label={t(status() ?? '')} />
    </div>
  )
}

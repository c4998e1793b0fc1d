import { t } from '../../foundation/language/texts'
import { presenceOf, userPresence } from '../../foundation/users/presence'

interface Props {
  /** Whose status to show, and to load once the dot comes into view. */
  userId?: string
  /** By default the user's. */
  status?: string
  /** Tells the status where no text beside the dot does. */
  named?: boolean
  /** Tells it on hover. */
  titled?: boolean
  class?: string
}

/** Whether somebody is online. */
export const PresenceDot = (props: Props) => {
  const status = () => props.status ?? presenceOf(props.userId)
  const text = () => t(status() ?? '')
  return (
    <span
      ref={userPresence(() => props.userId)}
      class={`pn-bullet pn-bullet--${status()} ${props.class ?? ''}`}
      role="img"
      aria-label={text()}
      aria-hidden={!props.named}
      title={props.titled ? text() : undefined}
    />
  )
}

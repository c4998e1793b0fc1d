import { Show } from 'solid-js'
import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { displayName } from '../foundation/users/people'
import { messagePreview } from '../messages/messageBody'
import { accounts } from '../platform/accounts'
import { filledWith } from '../platform/markup'
import { decryptedCopy } from '../rooms/history/decryptedCopy'

interface LastMessageProps {
  message: Partial<MessageRecord>
  /** In a direct conversation, only the user's own messages show an author. */
  isDirect: boolean
}

/** A room's last message and its author, on one line. */
export const LastMessage = (props: LastMessageProps) => {
  const message = decryptedCopy(() => props.message)
  const isOwn = () => props.message.u?._id === accounts.userId()
  const isSystem = () => MessageTypes.isSystemMessage(props.message)
  /** "You: Has joined the channel." would be no sentence. */
  const needsAuthor = () => (isOwn() ? !isSystem() : !props.isDirect)
  const author = () => displayName(props.message.u)
  const who = () => (isOwn() ? t('You') : author())

  /** Describes the message when it has no text to show. */
  const event = () => {
    const { _id, msg, t: type, e2e } = message()
    if (!_id) return msg
    if (type === 'e2e' && e2e !== 'done') return '******'
    if (type === 'otr') return t('Encrypted_message')
    if (type === 'vylo_call') {
      return isOwn() ? t('YOU_STARTED_A_CALL') : t('USER_STARTED_A_CALL', { user: needsAuthor() ? author() : ' ' })
    }
    if (!msg && !isSystem())
      return needsAuthor() ? t('user_sent_an_attachment', { user: who() }) : t('Sent_an_attachment')
    return undefined
  }
  const words = () => messagePreview({ u: { _id: '' }, ...message() } as MessageRecord)

  // Inert, so that a click on a link in it still opens the room.
  return (
    <span class="sidebar-item__message" inert>
      <Show when={event() === undefined} fallback={<span class="pn-line">{event()}</span>}>
        <Show when={needsAuthor()}>
          <span class="pn-line">
            <bdi>{who()}</bdi>:
          </span>
        </Show>
        <span class="pn-line sidebar-item__words" ref={filledWith(words)} />
      </Show>
    </span>
  )
}

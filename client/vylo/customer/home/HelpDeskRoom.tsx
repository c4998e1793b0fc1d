import { roomTypes } from '../../../foundation/chat/roomTypes'
import type { SubscriptionRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { latest } from '../../../platform/requests'
import { postText } from '../../../rooms/composer/delivery'
import { handleError } from '../../../shell/errors'
import { Icon } from '../../../shell/look/Icon'
import { config } from '../../config'
import { Card } from './Card'
import { LastMessageItems } from './LastMessageItems'

export const HelpDeskRoom = (props: { room: SubscriptionRecord }) => {
  const question = new ReactiveVar('')
  const sending = latest(postText)

  const send = async () => {
    try {
      await sending.run(props.room.rid, question.get())
      roomTypes.openRouteLink(props.room.t, props.room)
    } catch (error) {
      handleError(error)
    }
  }

  return (
    <Card
      title={`${t('SUPPORT')} ${config.SUPPORT_BRAND ?? 'Corvanta'}`}
      text={t('POST_QUESTION')}
      logo="vylo/images/support.svg"
      unread={props.room.unread}
    >
      <div class="customer-field">
        <input
          type="text"
          dir={question.get() ? 'auto' : undefined}
          placeholder={`${t('YOUR_QUESTION')}...`}
          aria-label={t('YOUR_QUESTION')}
          readOnly={sending.running()}
          onInput={(event) => question.set(event.currentTarget.value)}
        />
        <button
          type="button"
          class="pn-tool"
          aria-label={t('Send')}
          disabled={sending.running() || !question.get().trim()}
          onClick={send}
        >
          <Icon name="send" />
        </button>
      </div>
      <LastMessageItems rid={props.room.rid} />
    </Card>
  )
}

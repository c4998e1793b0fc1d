import type { SubscriptionRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { draftPrefix, storeDraft } from '../../../foundation/users/drafts'
import { randomId } from '../../../platform/random'
import { Dependency } from '../../../platform/reactivity'
import { oneAtATime } from '../../../platform/requests'
import { localStore } from '../../../platform/storage'
import { postText } from '../../../rooms/composer/delivery'
import { handleError } from '../../../shell/errors'
import { Icon } from '../../../shell/look/Icon'
import { config } from '../../config'
import { enterFrom } from '../rooms'
import { Card } from './Card'
import { LastMessageItems } from './LastMessageItems'

/** Under its id it is stored once, however often it is sent. */
interface Question {
  _id: string
  text: string
}

// Both outlive the card, which is built anew whenever the user comes back from a room.
const sending = oneAtATime(postText)
const changed = new Dependency()

/** Kept like a room's draft, until the server has it. */
const keep = (rid: string, text: string) => {
  storeDraft(`${draftPrefix}question_${rid}`, text && JSON.stringify({ _id: randomId(), text }))
  changed.changed()
}

const questionTo = (rid: string) => {
  changed.depend()
  return localStore.parsed<Question>(`${draftPrefix}question_${rid}`) ?? { _id: '', text: '' }
}

export const HelpDeskRoom = (props: { room: SubscriptionRecord }) => {
  let input!: HTMLInputElement
  const text = () => questionTo(props.room.rid).text

  const send = async () => {
    const { room } = props
    const { _id, text } = questionTo(room.rid)
    try {
      await sending.run(room.rid, text, { _id })
      keep(room.rid, '')
      enterFrom(input, room)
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
          ref={input}
          type="text"
          dir={text() ? 'auto' : undefined}
          placeholder={`${t('YOUR_QUESTION')}...`}
          aria-label={t('YOUR_QUESTION')}
          value={text()}
          readOnly={sending.running()}
          onInput={() => keep(props.room.rid, input.value)}
        />
        <button
          type="button"
          class="pn-tool"
          aria-label={t('Send')}
          disabled={sending.running() || !text().trim()}
          onClick={send}
        >
          <Icon name="send" />
        </button>
      </div>
      <LastMessageItems rid={props.room.rid} />
    </Card>
  )
}

/*
 * Lets the user write a question to support right on the card. Each input goes through keep() into
 * a map and the local store, and from there back into the field by way of questionTo(). Sending
 * posts the question under its id; only when that succeeds does forget() clear it and the user
 * enter the room. State lives at module level, by room id, so a half-written question survives
 * leaving the page.
 */
import type { SubscriptionRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { draftPrefix, storeDraft } from '../../../foundation/users/drafts'
import { accounts } from '../../../platform/accounts'
import { randomId } from '../../../platform/random'
import { Dependency } from '../../../platform/reactivity'
import { oneAtATime } from '../../../platform/requests'
import { localStore } from '../../../platform/storage'
import { describeUnsent } from '../../../rooms/composer/composers'
import { postText } from '../../../rooms/composer/delivery'
import { handleError } from '../../../shell/errors'
import { lostByLogout } from '../../../shell/login/logOut'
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

/**
 * Shared by the rooms that have no question, so it must not be altered in place; keep() puts a new
 * object into the map instead.
 */
const blank: Question = { _id: '', text: '' }

// All outlive the card, which is built anew whenever the user comes back from a room.
const sending = oneAtATime(postText)
/** What this page shows, by room: another tab may have stored a question of its own since. */
const questions = new Map<string, Question>()
/**
 * Makes the plain map reactive: questionTo() depends on it, and keep() and forget() signal it
 * after they have written.
 */
const changed = new Dependency()
accounts.onLogout(() => questions.clear())
// Names the rooms whose question still has text; an emptied one gives an empty array, which
// flatMap drops.
lostByLogout.add(() => describeUnsent([...questions].flatMap(([rid, { text }]) => (text ? rid : []))))

const keyOf = (rid: string) => `${draftPrefix}question_${rid}`
const storedQuestion = (rid: string) => localStore.parsed<Question>(keyOf(rid))

const questionTo = (rid: string) => {
  changed.depend()
  // What this page already shows comes first, then the stored question, then the blank one. The
  // result is put into the map, so a question stored later by another tab doesn't replace the text
  // under the user's hands.
  const question = questions.get(rid) ?? storedQuestion(rid) ?? blank
  questions.set(rid, question)
  return question
}

/** Kept like a room's draft, until the server has it. */
const keep = (rid: string, text: string) => {
  // Each input gets a new id, since a changed text is another question. If sending "Hi" fails and
  // is tried again, the id is the same and the server can tell the repeat; after typing "Hi!" it
  // is a new one.
  const question = { _id: randomId(), text }
  questions.set(rid, question)
  storeDraft(keyOf(rid), text && JSON.stringify(question))
  changed.changed()
}

const forget = (rid: string, { _id }: Question) => {
  questions.set(rid, blank)
  // Another tab may have stored its own question meanwhile. That one has a different id and stays.
  if (storedQuestion(rid)?._id === _id) storeDraft(keyOf(rid), '')
  changed.changed()
}

export const HelpDeskRoom = (props: { room: SubscriptionRecord }) => {
  let input!: HTMLInputElement
  const text = () => questionTo(props.room.rid).text

  const send = async () => {
    const { room } = props
    // Taken before the wait, so the text, the id and the later clean-up all belong to the same
    // question.
    const question = questionTo(room.rid)
    try {
      await sending.run(room.rid, question.text, { _id: question._id })
      // Reached only once the post has succeeded. After an error the question stays in the field
      // and in the store, ready to be sent again.
      forget(room.rid, question)
      enterFrom(input, room)
    } catch (error) {
      handleError(error)
    }
  }

  // The field is read-only while sending, because forget() would wipe out whatever was typed in
  // the meantime.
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

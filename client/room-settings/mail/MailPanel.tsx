/*
 * Mails the selected messages of a room to users, to typed addresses or to both. The form holds
 * receivers and subject, while the selection is kept apart from it. Saving the form is what sends:
 * it checks the receivers, turns a finished address in the input into a tag, checks the selection
 * and then calls the server. A failed check leaves its text in a warning above the buttons. After
 * a success, reset clears receivers, warning and selection but keeps the subject.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom, ownUser } from '../../foundation/data/collections'
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { isEmail } from '../../foundation/network/isEmail'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { localStore } from '../../platform/storage'
import { template } from '../../platform/templates'
import { createMessageSelection } from '../../rooms/list/selection'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { createForm, type FormState } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { Notice } from '../../shell/widgets/Notice'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { UsersField, usernames } from '../UsersField'
import { type Addresses, AddressesField } from './AddressesField'
import './mail.css'

interface Mail {
  users: UserRef[]
  emails: Addresses
  subject: string
}

/**
 * The subject is filled in from the room's name. Without a record or a name, the text is built
 * with an empty name instead of failing.
 */
const emptyMail = (rid: string): Mail => {
  const room = ChatRoom.findOne(rid)
  const subject = t('Mail_Messages_Subject', (room && roomTypes.getRoomName(room.t, room)) ?? '')
  return { users: [], emails: { entered: [], typed: '' }, subject }
}

const MailPanel = template('mailMessagesInstructions', {
  setup: (data: RoomPanelData) => {
    // The count in the view and the messages that are sent come from this one selection.
    const { getSelectedMessages, resetSelection } = createMessageSelection(data.rid)
    const warning = new ReactiveVar('')

    // Returns false so that a check can set the warning and end the save in one statement.
    const refuse = (text: string) => {
      warning.set(text)
      return false
    }

    // Also serves the button that clears the selection, so that click empties the receivers as
    // well. Text still in the address input stays, because the spread carries typed over. The form
    // is declared further down, which is fine as long as this does not run during setup.
    const reset = () => {
      const emails = { ...form.values().emails, entered: [] }
      // After a mail, its receivers count as stored, and their absence would as an edit.
      form.markSaved({ users: [], emails })
      form.set('users', [])
      form.set('emails', emails)
      warning.set('')
      resetSelection()
    }

    const form: FormState<Mail> = createForm({
      keptAs: () => ['Mail_Messages', data.rid, roomTypes.nameOf(data.rid)],
      // Read without tracking, so a later change of the room's name does not load the form again
      // over a subject being edited.
      load: () => nonreactive(() => emptyMail(data.rid)),
      async save({ users, emails: { entered, typed }, subject }) {
        // Text in the input is enough to go on, since it may be a whole address. Blanks alone
        // count as no receiver; beside an entered address they reach the next check and are
        // refused there as invalid.
        if (users.length + entered.length === 0 && !typed.trim()) return refuse(t('Mail_Message_Missing_to'))
        if (typed && !isEmail(typed)) return refuse(t('Mail_Message_Invalid_emails', typed))
        const emails = typed ? [...entered, typed] : entered
        // One entered address and a valid typed one become two tags and an empty input. This
        // happens before the selection is checked, so the tag stays even if the mail is then
        // refused.
        form.set('emails', { entered: emails, typed: '' })
        const messages = getSelectedMessages()
        // An empty selection is refused here, before any request goes out.
        if (messages.length === 0) return refuse(t('Mail_Message_No_messages_selected_select_all'))
        // Users go out as names and addresses as one text joined by commas. If the call is
        // rejected, the save ends here and the message of success is not shown.
        await realtime.call('mailMessages', {
          rid: data.rid,
          to_users: usernames(users),
          to_emails: emails.join(','),
          subject,
          messages,
          language: localStore.get('userLanguage'),
        })
        toast.success(t('Your_email_has_been_queued_for_sending'))
      },
      onSaved: reset,
    })

    return {
      form,
      reset,
      count: () => getSelectedMessages().length,
      warning: () => warning.get(),
      // Handed to the field for users as its exceptions, in the form of a list of names.
      self: () => [ownUser()?.username ?? ''],
    }
  },
  // The footer's buttons stand outside the Form element, so they are tied to it by the form object
  // and not by nesting.
  view: (mail) => (
    <Panel>
      <PanelBody>
        <Show
          when={mail.count() > 0}
          fallback={
            <p class="pn-selection">
              <Icon name="hand-pointer" />
              {t('Click_the_messages_you_would_like_to_send_by_email')}
            </p>
          }
        >
          <button type="button" class="pn-selection pn-selection--some mail-selection" onClick={mail.reset}>
            <Icon name="checkmark-circled" />
            <span>
              {t('n_Messages_selected', mail.count())}
              <span class="pn-row__note">{t('Click_here_to_clear_the_selection')}</span>
            </span>
          </button>
        </Show>
        <Form form={mail.form} onlyByButton>
          <UsersField label={t('To_users')} exceptions={mail.self()} {...mail.form.field('users')} />
          <AddressesField label={t('To_additional_emails')} {...mail.form.field('emails')} />
          <TextField label={t('Subject')} {...mail.form.field('subject')} />
        </Form>
      </PanelBody>
      <PanelFooter class="mail-actions">
        <Show when={mail.warning()}>
          <Notice error>{mail.warning()}</Notice>
        </Show>
        <button type="button" class="pn-button js-close" onClick={mail.form.reset}>
          {t('Cancel')}
        </button>
        <SubmitButton form={mail.form} text={t('Send')} />
      </PanelFooter>
    </Panel>
  ),
})

/**
 * Merges this template's name and type into the shared interface, so that TypeScript knows it
 * wherever templates are named.
 */
declare module '../../platform/templates' {
  interface Templates {
    mailMessagesInstructions: typeof MailPanel
  }
}

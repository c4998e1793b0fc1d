/*
 * Makes a help desk ticket from a subject, an optional note and the messages selected in the room.
 * The selection is taken at the moment of sending, and after a success only what was sent is
 * removed, so the next ticket can be prepared during the call. The outcome shows as a notice, and
 * onCreated lets the owner reload its list. If the connection has expired, the error stays for two
 * seconds before onConfigInvalid replaces the form.
 */
import { onCleanup, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createMessageSelection } from '../../rooms/list/selection'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextArea } from '../../shell/forms/TextArea'
import { Icon } from '../../shell/look/Icon'
import { Notice } from '../../shell/widgets/Notice'
import { primaryLanguage } from '../language'
import { codeOf, isExpired } from './errors'

/** Time to read why the form is about to go. */
const EXPIRY_SHOWN_FOR = 2000

const blank = { subject: '', note: '' }

export const NewTicket = template('vyloZendeskNewTicket', {
  setup: (data: { roomId: string; onCreated: () => void; onConfigInvalid: () => void }) => {
    const selection = createMessageSelection(data.roomId)
    /** The key of its text. */
    const error = new ReactiveVar('')
    const created = new ReactiveVar(false)
    /** The messages of the last ticket. */
    let sent: string[] = []
    let expiry: ReturnType<typeof setTimeout> | undefined
    // Without this, a panel closed within those two seconds would still report the invalid
    // connection to its owner.
    onCleanup(() => clearTimeout(expiry))

    // Cancelling drops everything, unlike a successful save: both notices, the written text and
    // the whole selection.
    const clear = () => {
      error.set('')
      created.set(false)
      form.reset()
      selection.resetSelection()
    }

    const form = createForm({
      keptAs: () => ['ZENDESK_CREATE_NEW_TICKET', data.roomId, roomTypes.nameOf(data.roomId)],
      load: () => blank,
      // Gives false for a usable subject and the text of the fault otherwise. A subject of two
      // spaces is trimmed to nothing and so is refused.
      validate: ({ subject }) => ({ subject: !subject.trim() && t('ZENDESK_SUBJECT_REQUIRED') }),
      async save({ subject, note }): Promise<boolean> {
        error.set('')
        created.set(false)
        // Taken before the call, because the selection can change while it runs. If three messages
        // are sent and a fourth is selected meanwhile, the ticket has three, and the fourth stays
        // selected afterwards.
        const messages = selection.getSelectedMessages()
        try {
          await realtime.call('createZendeskTicket', {
            subject: subject.trim(),
            note: note.trim(),
            roomId: data.roomId,
            messages,
            language: primaryLanguage(),
          })
          // Set only after a success, so a failed attempt leaves nothing to deselect and the user
          // can send again.
          sent = messages
          return true
        } catch (failure) {
          error.set(codeOf(failure))
          // The first expiry starts the only timer: a second failed attempt within the two seconds
          // doesn't put off the change to the connection form.
          if (isExpired(failure)) expiry ??= setTimeout(data.onConfigInvalid, EXPIRY_SHOWN_FOR)
          return false
        }
      },
      onSaved(): void {
        // What has been written and selected since belongs to the next ticket.
        form.markSaved(blank)
        selection.deselect(sent)
        created.set(true)
        data.onCreated()
      },
    })

    return {
      form,
      clear,
      error: () => error.get(),
      created: () => created.get(),
      count: () => selection.getSelectedMessages().length,
    }
  },
  view: ({ form, clear, error, created, count }) => (
    <Form form={form}>
      <h3>{t('ZENDESK_CREATE_NEW_TICKET')}</h3>
      <TextArea rows={2} label={t('ZENDESK_TICKET_SUBJECT')} {...form.field('subject')} />
      <TextArea rows={2} label={t('ZENDESK_TICKET_INTERNAL_NOTE_OPTIONAL')} {...form.field('note')} />
      <div class="pn-input">
        <span class="pn-input__label">{t('ZENDESK_TICKET_SELECTED_MESSAGES_OPTIONAL')}</span>
        <p class="pn-selection" classList={{ 'pn-selection--some': count() > 0 }} aria-live="polite">
          <Icon name={count() > 0 ? 'checkmark-circled' : 'hand-pointer'} />
          <Show when={count() > 0} fallback={t('ZENDESK_TICKET_SELECTED_MESSAGES_HELP')}>
            {count()} {t(count() === 1 ? 'ZENDESK_TICKET_SELECTED_MESSAGE' : 'ZENDESK_TICKET_SELECTED_MESSAGES')}
          </Show>
        </p>
      </div>
      <Show when={created()}>
        <Notice success>{t('ZENDESK_TICKET_SUCCESSFULLY_CREATED')}</Notice>
      </Show>
      <Show when={error()}>
        <Notice error>{t(error())}</Notice>
      </Show>
      <FormButtons form={form} text={t('Send')} onCancel={clear} />
    </Form>
  ),
})

/*
 * Lets users change their status type and status text together. Setup takes a snapshot of the
 * present values, builds the form on it and hands the form and its handlers to the view. The type
 * is picked in a popover but kept in the form beside the text, so a single save sends both.
 */
import { Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { nonreactive } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { AccountBox } from '../../shell/drawer/accountBox'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import { PresenceDot } from '../../shell/widgets/PresenceDot'
import './status.css'
import { presentStatus, userStatus } from './userStatus'

/** The form for the user's status and status text. */
const EditStatus = template('editStatus', {
  setup: (data: { onSave?: (saved: true) => void }) => {
    // Read once and without tracking, so a change to the user while the form is open can't replace
    // what is being edited.
    const present = nonreactive(() => ({ type: presentStatus(), status: ownUser()?.statusText ?? '' }))
    const form = createForm({
      load: () => present,
      // Counts the text as it will be sent, without outer spaces: 120 characters pass, 121 don't.
      // The field's own limit restrains typing only, so a longer text that was loaded can still
      // get here.
      validate: ({ status }) => ({ status: status.trim().length > 120 && t('StatusMessage_Too_Long') }),
      withToasts: true,
      save: ({ type, status }) => AccountBox.setStatus(type, status.trim()),
      onSaved: () => data.onSave?.(true),
    })

    return {
      form,
      // Anything but true, including a setting that has no value yet, shows the notice in place of
      // the form.
      mayWrite: () => settings.get('Accounts_AllowUserStatusMessageChange') === true,
      type: () => form.values().type,

      chooseType({ currentTarget }: { currentTarget: HTMLElement }) {
        // Entries without localizeName are left out; the names of the others serve as keys for the
        // translated labels.
        const items = [...userStatus.list.values()]
          .filter(({ localizeName }) => localizeName)
          .map(
            ({ name, statusType }): MenuItem => ({
              name: t(name),
              icon: 'circle',
              modifier: statusType,
              // Changes only the form. Nothing reaches the server until the form is saved.
              action: () => form.set('type', statusType!),
            }),
          )
        popover.open({
          popoverClass: 'edit-status-type',
          columns: [{ groups: [{ items }] }],
          currentTarget,
          offsetVertical: currentTarget.offsetHeight,
        })
      },
    }
  },
  // The type button shows the form's choice, not the user's current status. The type "offline" is
  // labelled as invisible, because choosing it hides a user who is in fact connected.
  view: ({ form, mayWrite, type, chooseType }) => (
    <Show when={mayWrite()} fallback={<p>{t('StatusMessage_Change_Disabled')}</p>}>
      <Form form={form} class="edit-status">
        <TextField
          label={t('StatusMessage')}
          placeholder={t('StatusMessage_Placeholder')}
          maxLength={120}
          autocomplete="off"
          autofocus
          before={
            <button
              type="button"
              class={`edit-status-type-icon edit-status-type-icon--${type()}`}
              aria-haspopup="menu"
              aria-label={t(type() === 'offline' ? 'invisible' : type())}
              onClick={chooseType}
            >
              <PresenceDot status={type()} />
              <Icon name="arrow-down" />
            </button>
          }
          {...form.field('status')}
        />
        <FormButtons form={form} />
      </Form>
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    editStatus: typeof EditStatus
  }
}

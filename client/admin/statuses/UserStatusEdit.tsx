/*
 * Shows a form with a name and a presence, and sends both to the server in a single call that
 * serves for adding and for changing. After a success it shows a notice, tells the page through
 * onSuccess, and closes the panel.
 */
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SaveBar } from '../../shell/forms/SaveBar'
import { Select } from '../../shell/forms/Select'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import type { CustomStatus, StatusPanelData } from './customStatus'

/**
 * The first of each pair is the value saved, the second the key of its text. The empty value
 * stands for no presence.
 */
const presences = [
  ['', 'None'],
  ['online', 'Online'],
  ['away', 'Away'],
  ['busy', 'Busy'],
  ['offline', 'Invisible'],
] as const

/** Edits `userStatus`, or without one adds a status. */
export const UserStatusEdit = template('adminUserStatusEdit', {
  setup: (data: StatusPanelData & { userStatus?: CustomStatus }) => {
    const { userStatus, onSuccess, tabBar } = data
    const close = () => tabBar.close()
    const form = createForm({
      // The id keeps the edits of different statuses apart; a new status has none.
      keptAs: () => ['Custom_User_Status', userStatus?._id],
      load: () => ({ name: userStatus?.name ?? '', statusType: userStatus?.statusType ?? ('' as const) }),
      // A name of spaces alone is refused too, as it would be empty once trimmed for saving.
      validate: ({ name }) => ({ name: !name.trim() && t('error-the-field-is-required', { field: t('Name') }) }),
      async save({ name, statusType }) {
        const fields = { name: name.trim(), statusType }
        // Undefined when adding, and spreading undefined adds no fields, so the call then carries
        // no id.
        const existing = userStatus && { _id: userStatus._id, previousName: userStatus.name }
        // A falsy answer ends here, before the notice and the report to the page.
        if (!(await realtime.call('insertOrUpdateUserStatus', { ...existing, ...fields }))) return false
        toast.success(
          existing ? t('Custom_User_Status_Updated_Successfully') : t('Custom_User_Status_Added_Successfully'),
        )
        onSuccess(existing?._id, fields)
      },
      onSaved: close,
    })
    return { form, close }
  },
  view: ({ form, close }) => (
    <Form form={form}>
      <TextField label={t('Name')} autocomplete="off" {...form.field('name')} />
      <Select
        label={t('Presence')}
        options={presences.map(([value, label]) => ({ value, label: t(label) }))}
        {...form.field('statusType')}
      />
      <SaveBar form={form} onCancel={close} />
    </Form>
  ),
})

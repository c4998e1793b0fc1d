/*
 * Edits the look and texts of the livechat widget as one form over a fixed set of settings. The
 * keys of blanks decide which settings are read, what type each has and in what order they go
 * back. Loading lays the server's values over the blanks, the fields bind to the result by setting
 * id, and saving turns the values into a list of id and value pairs for a single realtime call. A
 * further setting needs both an entry in blanks and a field in the view.
 */
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { FormSection } from '../../../shell/forms/FormSection'
import { TrueOrFalse } from '../../../shell/forms/RadioGroup'
import { SwitchField } from '../../../shell/forms/SwitchField'
import { TextArea } from '../../../shell/forms/TextArea'
import { TextField } from '../../../shell/forms/TextField'
import { toast } from '../../../shell/overlays/toasts'
import { FormPage } from '../formParts'
import type { Screen } from '../screen'
import { settingValues, trimmed } from '../settingValues'
import './widget.css'

/** In the order in which they are sent. */
const blanks = {
  Livechat_title: '',
  Livechat_title_color: '',
  Livechat_show_agent_info: false,
  Livechat_show_agent_email: false,
  Livechat_display_offline_form: false,
  Livechat_offline_form_unavailable: '',
  Livechat_offline_message: '',
  Livechat_offline_success_message: '',
  Livechat_offline_title: '',
  Livechat_offline_title_color: '',
  Livechat_offline_email: '',
  Livechat_conversation_finished_message: '',
  Livechat_conversation_finished_text: '',
  Livechat_registration_form: false,
  Livechat_name_field_registration_form: false,
  Livechat_email_field_registration_form: false,
  Livechat_registration_form_message: '',
}

export const Appearance = template('livechatAppearance', {
  setup: (_: Screen) => ({
    form: createForm({
      // A constant key is enough because there is just one set of these settings. The trigger
      // form, which edits many records, adds the record's id.
      keptAs: () => ['Appearance'],
      // Settings in the reply that blanks doesn't name are dropped. One without a stored value
      // gets its blank, but a stored false or empty text is kept, because only null and undefined
      // fall back.
      load: async () => settingValues(blanks, (await APIClient.v1.get('livechat/appearance')).appearance),
      async save(values) {
        // Texts lose their outer spaces, except the email address, which is put back as typed: a
        // title " Help " is sent as "Help", while " a, b" in the address field keeps its space.
        // Overwriting a key that already exists doesn't move it, so the order of blanks survives.
        const sent = { ...trimmed(values), Livechat_offline_email: values.Livechat_offline_email }
        // All settings go in one call, the unchanged ones too. Booleans pass through trimmed
        // untouched and are sent as booleans, not as texts.
        await realtime.call(
          'livechat:saveAppearance',
          Object.entries(sent).map(([_id, value]) => ({ _id, value })),
        )
        // Not reached if the call rejects; the rejection leaves save and is left to the form.
        toast.success(t('Settings_updated'))
      },
    }),
  }),
  view: ({ form }, data) => (
    <FormPage title={data.title} form={form} withReset>
      <FormSection title={t('Livechat_online')}>
        <TextField label={t('Title')} {...form.field('Livechat_title')} />
        <TextField label={t('Title_bar_color')} type="color" {...form.field('Livechat_title_color')} />
        <TrueOrFalse label={t('Show_agent_info')} {...form.field('Livechat_show_agent_info')} />
        <TrueOrFalse label={t('Show_agent_email')} {...form.field('Livechat_show_agent_email')} />
      </FormSection>
      <FormSection title={t('Livechat_offline')}>
        <TrueOrFalse label={t('Display_offline_form')} {...form.field('Livechat_display_offline_form')} />
        <TextArea label={t('Offline_form_unavailable_message')} {...form.field('Livechat_offline_form_unavailable')} />
        <TextArea label={t('Offline_message')} {...form.field('Livechat_offline_message')} />
        <TextField label={t('Title_offline')} {...form.field('Livechat_offline_title')} />
        <TextField label={t('Title_bar_color_offline')} type="color" {...form.field('Livechat_offline_title_color')} />
        <TextField
          label={t('Email_address_to_send_offline_messages')}
          verbatim
          {...form.field('Livechat_offline_email')}
        />
        <TextArea label={t('Offline_success_message')} {...form.field('Livechat_offline_success_message')} />
      </FormSection>
      <FormSection title={t('Livechat_registration_form')}>
        <SwitchField label={t('Enabled')} {...form.field('Livechat_registration_form')} />
        <SwitchField label={t('Show_name_field')} {...form.field('Livechat_name_field_registration_form')} />
        <SwitchField label={t('Show_email_field')} {...form.field('Livechat_email_field_registration_form')} />
        <TextArea
          label={t('Livechat_registration_form_message')}
          {...form.field('Livechat_registration_form_message')}
        />
      </FormSection>
      <FormSection title={t('Conversation_finished')}>
        <TextArea
          label={t('Conversation_finished_message')}
          {...form.field('Livechat_conversation_finished_message')}
        />
        <TextArea label={t('Conversation_finished_text')} {...form.field('Livechat_conversation_finished_text')} />
      </FormSection>
    </FormPage>
  ),
})

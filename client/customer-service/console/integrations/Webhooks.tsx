/*
 * A form for the webhook's address, its secret token and the events that trigger a request, with a
 * button that sends a test. The form loads the stored settings over a set of blanks and saves them
 * in one call. The test takes no values from the form, so it is blocked while the address is empty
 * or edited, or while another test runs.
 */
import { t } from '../../../foundation/language/texts'
import { isURL } from '../../../foundation/network/addresses'
import { APIClient } from '../../../foundation/network/rest'
import { realtime } from '../../../platform/realtime'
import { oneAtATime } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { handleError } from '../../../shell/errors'
import { Checkbox } from '../../../shell/forms/Checkbox'
import { createForm } from '../../../shell/forms/createForm'
import { PasswordField } from '../../../shell/forms/PasswordField'
import { TextField } from '../../../shell/forms/TextField'
import { showSuccess } from '../../../shell/overlays/confirmAction'
import { toast } from '../../../shell/overlays/toasts'
import { FormPage } from '../formParts'
import type { Screen } from '../screen'
import { settingValues, trimmed } from '../settingValues'

const documentation = 'https://parlonet.example/docs/livechat-integrations'

/**
 * The keys are the names of the settings, and serve as field names in the form and in the saved
 * values alike. A new setting needs an entry here and a field in the view.
 */
const blanks = {
  Livechat_webhookUrl: '',
  Livechat_secret_token: '',
  Livechat_webhook_on_close: false,
  Livechat_webhook_on_offline_msg: false,
  Livechat_webhook_on_visitor_message: false,
  Livechat_webhook_on_agent_message: false,
}

export const Webhooks = template('livechatIntegrationWebhook', {
  setup: (_: Screen) => {
    const form = createForm({
      keptAs: () => ['Webhooks'],
      load: async () => settingValues(blanks, (await APIClient.v1.get('livechat/integrations.settings')).settings),
      // An empty address is allowed, and so is one of spaces only. Anything else must be a URL
      // once trimmed: " abc " gets the error. The trimming matches what is done before saving.
      validate: ({ Livechat_webhookUrl: url }) => ({
        Livechat_webhookUrl: url.trim() !== '' && !isURL(url.trim()) && t('Please_enter_a_valid_URL'),
      }),
      async save(values) {
        // The success message waits for the server, so a rejected save never reports "Saved".
        await realtime.call('livechat:saveIntegration', trimmed(values))
        toast.success(t('Saved'))
      },
    })
    const url = form.field('Livechat_webhookUrl')
    // Only one test runs at a time, and `running` blocks the button meanwhile. Success is shown
    // only if the call resolves.
    const testing = oneAtATime(async () => {
      await realtime.call('livechat:webhookTest')
      showSuccess({ title: t('It_works') })
    })
    return {
      form,
      // The server tests the stored address, not the one in the field.
      disableTest: () => !url.value.trim() || url.changed || testing.running(),
      // The click handler ignores the promise, so a failed test has to be reported here or it
      // would end as an unhandled rejection.
      test: () => testing.run().catch(handleError),
    }
  },
  // The test button uses `aria-disabled`, which leaves it focusable but doesn't stop clicks. That
  // is why its handler asks `disableTest` again before it calls `test`.
  view: ({ form, disableTest, test }, data) => (
    <FormPage
      title={data.title}
      form={form}
      withReset
      buttons={
        <button type="button" class="pn-button" aria-disabled={disableTest()} onClick={() => disableTest() || test()}>
          {t('Send_Test')}
        </button>
      }
    >
      <p>
        {t('You_can_use_webhooks_to_easily_integrate_livechat_with_your_CRM')}{' '}
        <a href={documentation} target="_blank" rel="noopener noreferrer">
          {t('Click_here')}
        </a>{' '}
        {t('to_see_more_details_on_how_to_integrate')}
      </p>
      <TextField
        label={t('Webhook_URL')}
        type="url"
        verbatim
        placeholder="https://example.com/webhook/entrypoint"
        {...form.field('Livechat_webhookUrl')}
      />
      <PasswordField label={t('Secret_token')} autocomplete="new-password" {...form.field('Livechat_secret_token')} />
      <Checkbox label={t('Send_request_on_chat_close')} {...form.field('Livechat_webhook_on_close')} />
      <Checkbox label={t('Send_request_on_offline_messages')} {...form.field('Livechat_webhook_on_offline_msg')} />
      <Checkbox label={t('Send_request_on_visitor_message')} {...form.field('Livechat_webhook_on_visitor_message')} />
      <Checkbox label={t('Send_request_on_agent_message')} {...form.field('Livechat_webhook_on_agent_message')} />
    </FormPage>
  ),
})

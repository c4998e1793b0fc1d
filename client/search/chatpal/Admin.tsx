/*
 * Lets an admin request a Chatpal API key for an e-mail address. Opening the form fetches the
 * terms. Submitting it checks the values, has the server create the key and puts it into `apiKey`,
 * which makes the box with the key appear below the form. A mistake in the values and an answer
 * without a key both end in `refuse`, which shows a translated toast.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { absoluteURL } from '../../platform/host'
import { Markup } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { Checkbox } from '../../shell/forms/Checkbox'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import './chatpal.css'
import { findMistake } from './keyRequest'

export const ChatpalAdmin = () => (
  <Page title={t('Chatpal_AdminPage')}>
    <PageContent>
      <KeyForm />
    </PageContent>
  </Page>
)

/**
 * Returns false so that `save` can report the reason and stop in one statement.
 */
const refuse = (reason: string) => {
  toast.error(t(reason))
  return false
}

/** Obtains an API key of the service and shows it once. Nothing is stored. */
const KeyForm = () => {
  const terms = new ReactiveVar('')
  const apiKey = new ReactiveVar('')
  // Asked for once, when the form is created. German is requested for exactly `de`; any other
  // language setting, or none, asks for `en`.
  realtime.call('chatpalUtilsGetTaC', settings.get('Language') === 'de' ? 'de' : 'en').then(
    (text) => terms.set(text),
    // A key can be requested without them.
    () => {},
  )

  const form = createForm({
    load: () => ({ email: '', readtac: false }),
    // Checks first, so that values with a mistake never reach the server. A rejected call is not
    // caught here and goes on to the caller.
    async save(values) {
      const mistake = findMistake(values)
      if (mistake) return refuse(mistake)
      const key = await realtime.call('chatpalUtilsCreateKey', values.email)
      // An answer without a key is reported as a name already in use.
      if (!key) return refuse('Chatpal_ERROR_username_already_exists')
      toast.info(t('Chatpal_created_key_successfully'))
      // A later key replaces the one on show.
      apiKey.set(key)
      // The form has no stored values to replace: what was typed stays.
      return false
    },
  })

  return (
    <div class="pn-column chatpal-admin">
      <Markup as="p" html={t('Chatpal_Get_more_information_about_chatpal_on_our_website')} />
      <Form form={form}>
        <TextField label={t('Chatpal_Email_Address')} autocomplete="off" verbatim {...form.field('email')} />
        <div class="pn-input">
          <span id="chatpal-tac-label" class="pn-input__label">
            {t('Chatpal_Terms_and_Conditions')}
          </span>
          <Markup
            as="section"
            id="chatpal-tac"
            class="pn-box chatpal-admin__box"
            aria-labelledby="chatpal-tac-label"
            tabIndex={0}
            html={terms.get()}
          />
        </div>
        <Checkbox label={t('Chatpal_TAC_read')} {...form.field('readtac')} />
        <FormButtons form={form} text={t('Chatpal_create_key')} />
      </Form>
      <Show when={apiKey.get()}>
        <div class="pn-box chatpal-admin__box" role="status">
          <h2>Here is your Chatpal Api Key</h2>
          <code>{apiKey.get()}</code>
          <p>
            Please copy the key and insert it in the key field of the Chatpal Provider in the{' '}
            <a href={absoluteURL('admin/Search')}>Search Admin Page</a>.
          </p>
        </div>
      </Show>
    </div>
  )
}

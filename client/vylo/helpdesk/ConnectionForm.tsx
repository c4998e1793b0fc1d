/*
 * Lets the user connect a room to Zendesk. Sending trims the fields, checks them here and only
 * then calls the server. A fault from either side ends up as a text key in the same error value,
 * which the view shows as a notice, and makes save return false. After a success, the owner is
 * told through onConfigSaved and decides what to show next.
 */
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { isURL } from '../../foundation/network/addresses'
import { isEmail } from '../../foundation/network/isEmail'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextField } from '../../shell/forms/TextField'
import { Notice } from '../../shell/widgets/Notice'
import { codeOf } from './errors'

const blank = { email: '', token: '', url: '' }

/**
 * Returns the key of the first fault only, or '' if there is none. Missing fields come first: with
 * the email "ann" and no token, the answer is that all fields are required, not that the email is
 * invalid.
 */
const faultOf = ({ email, token, url }: typeof blank) => {
  if (!email || !token || !url) return 'ZENDESK_CONFIG_ALL_FIELDS_REQUIRED'
  if (!isEmail(email)) return 'ZENDESK_CONFIG_INVALID_EMAIL'
  return isURL(url) ? '' : 'ZENDESK_CONFIG_INVALID_URL'
}

export const ConnectionForm = template('vyloZendeskConfig', {
  setup: (data: { roomId: string; onConfigSaved: () => void }) => {
    /** The key of its text. */
    const error = new ReactiveVar('')
    const form = createForm({
      keptAs: () => ['Zendesk Support', data.roomId, roomTypes.nameOf(data.roomId)],
      load: () => blank,
      async save({ email, token, url }) {
        // Trimming comes before the check, so a field of mere spaces counts as missing, and the
        // server gets exactly the values that were checked.
        const account = { email: email.trim(), token: token.trim(), url: url.trim() }
        // Also wipes the error of the attempt before, since a faultless account sets ''.
        error.set(faultOf(account))
        if (error.get()) return false
        try {
          await realtime.call('configureZendesk', { ...account, roomId: data.roomId })
        } catch (failure) {
          error.set(codeOf(failure))
          return false
        }
      },
      onSaved: () => data.onConfigSaved(),
    })
    return { form, error: () => error.get(), cancel: () => error.set('') }
  },
  view: ({ form, error, cancel }) => (
    <Form form={form} autocomplete="off">
      <p>{t('ZENDESK_CONFIG_INSTRUCTIONS')}</p>
      <Show when={error()}>
        <Notice error>{t(error())}</Notice>
      </Show>
      <TextField verbatim inputmode="email" label={t('ZENDESK_ADMINISTRATOR_EMAIL_ADDRESS')} {...form.field('email')} />
      {/* Browsers ignore "off" on a masked field, and would fill in the user's own password. */}
      <TextField type="password" autocomplete="new-password" label={t('ZENDESK_API_TOKEN')} {...form.field('token')} />
      <TextField
        verbatim
        inputmode="url"
        label={t('ZENDESK_APP_URL')}
        placeholder="https://example.zendesk.com"
        {...form.field('url')}
      />
      <FormButtons form={form} text={t('Send')} onCancel={cancel} />
    </Form>
  ),
})

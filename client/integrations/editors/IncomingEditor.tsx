/*
 * Edits one incoming webhook, or writes a new one when the route carries no id. `createEditor`
 * owns the loading, saving, deletion and preview state; what is given to it here are the starting
 * values, the check and the three server calls. The view draws the form from that state and adds
 * what an outside system needs to post: the address, the token, a sample payload and a curl
 * command. These three show only once the form holds a token, which a new webhook lacks until it
 * has been stored and loaded.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { absoluteURL } from '../../platform/host'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { CopyField } from '../../shell/forms/CopyField'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextField } from '../../shell/forms/TextField'
import { Page, PageContent } from '../../shell/pages/Page'
import { DeleteButton } from '../../shell/widgets/RecordButtons'
import { BackToIntegrations, Json, Labelled } from '../parts'
import { mayManage } from '../permissions'
import { createEditor } from './createEditor'
import { curlCommand, ExampleMessage, examplePayload } from './examples'
import { destinationHint, EnabledAndName, hints, ScriptFields, SenderFields } from './fields'
import { incomingErrors, incomingFields, incomingValues } from './values'

export const IncomingEditor = template('integrationsIncoming', {
  setup: (data: { id?: string }) => {
    // `kind` and `route` have to name the same sort of webhook as the calls below: the first
    // decides what is fetched and the second where the user lands after adding one.
    const editor = createEditor(data, {
      kind: 'incoming',
      title: 'Integration_Incoming_WebHook',
      route: 'admin-integrations-incoming',
      valuesOf: incomingValues,
      validate: incomingErrors,
      // The answer must be the stored record, since `createEditor` takes its `_id` for the route
      // it opens after the first save.
      add: (values) => call('addIncomingIntegration', incomingFields(values)),
      // The id travels beside the fields because `incomingFields` leaves `_id` out, as it does the
      // token.
      update: (id, values) => call('updateIncomingIntegration', id, incomingFields(values)),
      // Called only after the user has confirmed; the form is reset once this resolves.
      remove: (id) => call('deleteIncomingIntegration', id),
    })
    // Id and token together name the webhook: id "x1" with token "abc" gives "x1/abc". It is a
    // function so that it follows the form, and the view reads it only when there is a token, so a
    // missing id is not shown.
    const completeToken = () => `${data.id}/${editor.form.values().token}`
    return { ...editor, completeToken, url: () => absoluteURL(`hooks/${completeToken()}`) }
  },
  // `data.id!` holds because the delete button is disabled without an id. Focusout bubbles, so the
  // one handler on the form hears every field being left, and the payload, curl command and
  // preview change then rather than at each key.
  view: ({ form, sender, updateExamples, remove, completeToken, url }, data) => (
    <Page
      title={t('Integration_Incoming_WebHook')}
      actions={
        <>
          <DeleteButton disabled={!data.id} onClick={() => remove(data.id!)} />
          <SubmitButton form={form} class="save" text={t('Save_changes')} />
        </>
      }
    >
      <BackToIntegrations />
      <Show when={mayManage('incoming')} fallback={<p class="pn-empty">{t('Not_authorized')}</p>}>
        <PageContent>
          <Form form={form} class="integration-form" onFocusOut={updateExamples}>
            <EnabledAndName form={form} />
            <TextField
              label={t('Post_to_Channel')}
              placeholder={t('User_or_channel_name')}
              verbatim
              description={hints(
                t('Messages_that_are_sent_to_the_Incoming_WebHook_will_be_posted_here'),
                destinationHint(),
              )}
              {...form.field('channel')}
            />
            <SenderFields form={form} />
            <ScriptFields form={form} />
            <Show when={form.values().token}>
              <CopyField
                name="webhookurl"
                label="Webhook URL"
                value={url()}
                description={t('Send_your_JSON_payloads_to_this_URL')}
              />
              <CopyField name="completeToken" label="Token" value={completeToken()} />
            </Show>
            <Labelled label={t('Example')}>
              <Json value={examplePayload(sender())} />
            </Labelled>
            <Show when={form.values().token}>
              <CopyField name="curl" label="curl" value={curlCommand(sender(), url())} />
            </Show>
            <ExampleMessage sender={sender()} />
          </Form>
        </PageContent>
      </Show>
    </Page>
  ),
})

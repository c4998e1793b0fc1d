/*
 * Edits one registered OAuth application, or adds one when the route carries no id. `load` turns
 * the stored record into form values, `findErrors` checks them, and `save` sends them back through
 * a server method. After adding, the page moves to the new record's own address, where the client
 * id and secret can be copied. Deletion runs through a confirmation and leads back to the list.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { absoluteURL } from '../../platform/host'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { call } from '../../shell/call'
import { CopyField } from '../../shell/forms/CopyField'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TrueOrFalse } from '../../shell/forms/RadioGroup'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { toast } from '../../shell/overlays/toasts'
import { BackLink } from '../../shell/pages/BackLink'
import { Page, PageContent } from '../../shell/pages/Page'
import { DeleteButton } from '../../shell/widgets/RecordButtons'
import type { OAuthAppFields, OAuthAppRecord } from './names'

/**
 * The last three fields are optional because the server assigns them: a blank form has none, a
 * loaded one has them all.
 */
type Values = OAuthAppFields & Partial<Pick<OAuthAppRecord, '_id' | 'clientId' | 'clientSecret'>>

/**
 * The record holds one address or a list, while the text area needs one string. Wrapping and
 * flattening treats both alike: 'a' stays 'a', and ['a', 'b'] becomes 'a\nb'. The spread also
 * carries `_id` into the values, which `save` relies on.
 */
const valuesOf = (app?: OAuthAppRecord): Values =>
  app ? { ...app, redirectUri: [app.redirectUri].flat().join('\n') } : { name: '', active: true, redirectUri: '' }

const load = async (appId: string) => {
  const { oauthApp } = await APIClient.v1.get('oauth-apps.get', { appId })
  // Somebody else may have deleted it, and an empty form would add a new one.
  if (!oauthApp) throw new Error('404')
  return valuesOf(oauthApp)
}

const findErrors = ({ name, redirectUri }: Values) => {
  // Returns at once, so a form with both fields blank reports only the name first. The address is
  // complained of once the name is filled.
  if (!name.trim()) return { name: t('The_application_name_is_required') }
  // A filled address makes this `false`, which stands for no error.
  return { redirectUri: !redirectUri.trim() && t('The_redirectUri_is_required') }
}

export const OAuthApp = template('oauthApp', {
  setup: (data: { id?: string }) => {
    // Carries the new record from `save` to `onSaved`, which needs its id for the address.
    let added: OAuthAppRecord | undefined
    const form = createForm({
      keptAs: () => ['OAuth_Application', data.id],
      load: () => (data.id ? load(data.id) : valuesOf()),
      validate: findErrors,
      withToasts: true,
      // Whether it updates or adds hangs on the `_id` among the loaded values. Only the three
      // editable fields are sent, never the client id or secret.
      async save({ _id, name, active, redirectUri }) {
        // Trims the ends only: ' Planner ' is sent as 'Planner', while line breaks between
        // addresses stay.
        const application = { name: name.trim(), active, redirectUri: redirectUri.trim() }
        if (_id) await call('updateOAuthApp', _id, application)
        else added = await call('addOAuthApp', application)
        toast.success(t(_id ? 'Application_updated' : 'Application_added'))
      },
      // An existing application is already at its own address, so nothing happens. For a new one,
      // `replace` asks the router to put the record's address in place of the blank form's.
      onSaved: () => data.id || router.go('admin-oauth-app', { id: added?._id }, {}, { replace: true }),
    })
    const remove = (id: string) =>
      confirmDeletion({
        name: form.stored().name,
        // The form is reset only after the server has agreed, so a refused deletion leaves unsaved
        // input alone. The name above comes from the stored values, so the question names the
        // application as saved, not as half edited.
        remove: () => call('deleteOAuthApp', id).then(form.reset),
        leadsTo: 'admin-oauth-apps',
        done: t('Your_entry_has_been_deleted'),
        timer: 1000,
      })
    return { form, remove }
  },
  // The client fields and the delete button hang on `clientId`. Blank values lack it, so a new
  // application shows neither, and `data.id!` is used only where a record was loaded by its id.
  view: ({ form, remove }, data) => (
    <Page title={t('OAuth_Application')}>
      <BackLink route="admin-oauth-apps" text={t('Back_to_applications')} />
      <PageContent>
        <Form form={form}>
          <TrueOrFalse label={t('Active')} {...form.field('active')} />
          <TextField
            label={t('Application_Name')}
            description={t('Give_the_application_a_name_This_will_be_seen_by_your_users')}
            {...form.field('name')}
          />
          <TextArea
            label={t('Redirect_URI')}
            description={t('After_OAuth2_authentication_users_will_be_redirected_to_this_URL')}
            rows={4}
            spellcheck={false}
            {...form.field('redirectUri')}
          />
          <Show when={form.values().clientId}>
            <CopyField label={t('Client_ID')} value={form.values().clientId} />
            <CopyField label={t('Client_Secret')} value={form.values().clientSecret} />
            <CopyField label={t('Authorization_URL')} value={absoluteURL('oauth/authorize')} />
            <CopyField label={t('Access_Token_URL')} value={absoluteURL('oauth/token')} />
          </Show>
          <FormButtons form={form} text={t('Save_changes')}>
            <Show when={form.values().clientId}>
              <DeleteButton onClick={() => remove(data.id!)} />
            </Show>
          </FormButtons>
        </Form>
      </PageContent>
    </Page>
  ),
})

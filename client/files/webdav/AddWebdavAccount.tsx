/*
 * Asks for the details of a WebDAV account in a dialog and sends them to the server. askForAccount
 * opens the dialog and hands its template a close function; the template builds a form from it,
 * which checks the fields, calls save and has that function as its onSaved. The outcome of the
 * save is told in a toast.
 */
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextField } from '../../shell/forms/TextField'
import { modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import type { NewWebdavAccount } from './names'

/**
 * Gives the error text for an empty value and false for a filled one. Spaces count as filled,
 * since nothing is trimmed.
 */
const required = (value: string) => !value && t('Field_required')

/**
 * A falsy answer shows the error toast and returns false. A rejected call is not caught here, so
 * it passes on to the form.
 */
const save = async (account: NewWebdavAccount) => {
  const isSaved = await realtime.call('addWebdavAccount', account)
  if (isSaved) toast.success(t('webdav-account-saved'))
  else toast.error(t('Error'))
  return Boolean(isSaved)
}

/**
 * The same text serves as label and placeholder of a field.
 */
const named = (key: string) => ({ label: t(key), placeholder: t(key), verbatim: true })

const AddWebdavAccount = template('addWebdavAccount', {
  setup: (data: { close(): void }) => ({
    form: createForm<NewWebdavAccount>({
      id: 'add-webdav',
      load: () => ({ name: '', serverURL: '', username: '', pass: '' }),
      // The name is left out because it is optional; the other three must not be empty.
      validate: ({ serverURL, username, pass }) => ({
        serverURL: required(serverURL),
        username: required(username),
        pass: required(pass),
      }),
      save,
      onSaved: data.close,
    }),
  }),
  view: ({ form }) => (
    <Form form={form}>
      <TextField {...named('Name_optional')} autofocus {...form.field('name')} />
      <TextField {...named('Webdav_Server_URL')} inputmode="url" {...form.field('serverURL')} />
      <TextField {...named('Username')} autocomplete="off" {...form.field('username')} />
      {/* The browser must not fill in the chat's own password. */}
      <TextField {...named('Password')} type="password" autocomplete="new-password" {...form.field('pass')} />
      <FormButtons form={form} text={t('Webdav_add_new_account')} />
    </Form>
  ),
})

export const askForAccount = () => {
  // The close callback reads dialog when it is called, not when it is built, so it may refer to
  // the constant that this very statement sets.
  const dialog = modal.open({
    title: t('Webdav_add_new_account'),
    content: AddWebdavAccount.templateName,
    // Its own dialog, which may by then lie under the question of an incoming call.
    data: { close: () => dialog.close() },
    showConfirmButton: false,
    confirmOnEnter: false,
  })
}

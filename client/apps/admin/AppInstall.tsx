/*
 * Installs an app from an address or an uploaded zip file, or updates an installed one if the
 * query names it in isUpdatingId. The form checks the input and hands it to Apps.installPackage,
 * then either opens the installed app's page or shows why the server refused. An address wins if
 * both are given.
 */
import { t } from '../../foundation/language/texts'
import type { RequestError } from '../../foundation/network/rest'
import { escapeHTML } from '../../platform/markup'
import { router } from '../../platform/router'
import { whenDrawn } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { FileField } from '../../shell/forms/FileField'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import { Apps } from './Apps'
import { errorText } from './appActions'
import { needsEngine } from './EngineGate'

/** Browsers disagree on the type of a zip file. */
const isZip = ({ name, type }: File) => type === 'application/zip' || /\.zip$/i.test(name)

/**
 * Status 0 means that no answer came, so there is no reply to read a reason from. Otherwise the
 * reply's status chooses the text.
 */
const refusalText = (failure: RequestError): string => {
  if (failure.xhr?.status === 0) return errorText(failure)
  const { status, messages, error, payload } = failure.xhr?.responseJSON ?? {}
  if (status === 'compiler_error') return 'There has been compiler errors. App cannot be installed'
  if (status === 'app_user_error' && payload?.username)
    return t('Apps_User_Already_Exists', { username: payload.username })
  // Messages may be one text or a list: "a" gives "a", and ["a", "b"] gives "ab". If there are
  // none, the result is empty and the general text below is used.
  const reason = status === 'storage_error' || status === 'app_user_error' ? [messages].flat().join('') : error
  return String(reason || 'There has been an error installing the app')
}

export const AppInstall = needsEngine(() => {
  const { url: givenUrl = '', isUpdatingId } = router.queryParams()
  // The form has already taken the address, so it can leave the query; reloading the page then
  // doesn't fill it in again.
  if (givenUrl) whenDrawn(() => router.setQuery({ url: undefined }, { replace: true }))
  let showDetails = () => {}

  const form = createForm<{ url: string; file?: File }>({
    load: () => ({ url: givenUrl }),
    // The file is checked only if the address is blank. With an address, even a file of another
    // type doesn't matter.
    validate: ({ url, file }) => ({ file: !url.trim() && !(file && isZip(file)) && t('App_package_must_be_zip') }),
    save: ({ url, file }) =>
      Apps.installPackage(url.trim() || file!, isUpdatingId).then(
        ({ id, version }) => {
          // Kept for onSaved, because the id is known only from the server's answer.
          showDetails = () => router.go('app-manage', { appId: id }, url.trim() ? {} : { version })
        },
        (error) => {
          // The text can come from the server's reply, so its markup is escaped before it is
          // shown.
          toast.error(escapeHTML(refusalText(error)))
          // The rejection has been dealt with here, which leaves this value as the sign that
          // nothing was installed.
          return false
        },
      ),
    onSaved: () => showDetails(),
  })

  return (
    <Page title={t('App_Installation')}>
      <PageContent>
        <Form form={form}>
          <TextField
            label={t('App_Url_to_Install_From')}
            icon="clip"
            verbatim
            placeholder="https://example.com/apps/package.zip"
            {...form.field('url')}
          />
          <FileField
            label={t('App_Url_to_Install_From_File')}
            buttonText={t('Browse_Files')}
            accept=".zip"
            {...form.field('file')}
          />
          <FormButtons
            form={form}
            text={t(isUpdatingId ? 'Update' : 'Install')}
            disabled={!form.values().url && !form.values().file}
            onCancel={() => router.go('apps')}
          />
        </Form>
      </PageContent>
    </Page>
  )
})

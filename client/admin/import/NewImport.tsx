/*
 * Starts an import by handing a file to the server, and then moves on to its preparation. The
 * importer is chosen first, which reveals the choice of source. Choosing a file uploads it at
 * once, while an address or a path on the server is sent by submitting the form. Both ways go
 * through `handOver`, and the form is hidden while `request` runs. After a failure the form
 * returns with its values, as they are held outside the view.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { settings } from '../../foundation/settings'
import { readAsDataURL } from '../../platform/files'
import { ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { ButtonBar } from '../../shell/forms/ButtonBar'
import { FileField } from '../../shell/forms/FileField'
import { BackLink } from '../../shell/pages/BackLink'
import '../../shell/forms/form.css'
import { Select } from '../../shell/forms/Select'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { Importers } from './importers'
import { sendOn, showImporterException } from './importFlow'

/**
 * Keeps what follows the marker of the data URL: `data:text/csv;base64,QUJD` gives `QUJD`. A URL
 * without the marker gives an empty string.
 */
const base64 = async (file: File) => (await readAsDataURL(file)).split(';base64,')[1] ?? ''

const sizeLimit = () => {
  // A missing setting counts as 0, and 0 or less is told as unlimited.
  const bytes = settings.get('FileUpload_MaxFileSize') ?? 0
  if (bytes <= 0) return t('Importer_Upload_Unlimited_FileSize')
  // Below 1048576 bytes the size is given in KB, from there on in MB: 1536 becomes 1.50 KB, and
  // 5242880 becomes 5.00 MB.
  const [unit, size] = bytes < 1024 ** 2 ? ['FileSize_KB', bytes / 1024] : ['FileSize_MB', bytes / 1024 ** 2]
  return t('Importer_Upload_FileSize_Message', { maxFileSize: t(unit, { fileSize: size.toFixed(2) }) })
}

export const NewImport = template('adminImportNew', {
  setup: () => {
    const importType = new ReactiveVar('')
    const fileType = new ReactiveVar('upload')
    const fileUrl = new ReactiveVar('')
    const request = latest((send: () => Promise<unknown>) => send())

    // The failure handler is the second argument of `then`, so it answers for the request alone
    // and not for an error in the steps after a success.
    const handOver = (send: () => Promise<unknown>, success: string) =>
      request.run(send).then(() => {
        toast.success(success)
        sendOn('admin-import-prepare')
      }, showImporterException)

    const upload = (file: File) => {
      const fields = { contentType: file.type, fileName: file.name, importerKey: importType.get() }
      // The file is read within the request, so that the loading sign covers the reading too and a
      // failure to read is reported like a failed upload.
      const send = async () => APIClient.v1.post('uploadImportFile', { binaryContent: await base64(file), ...fields })
      handOver(send, t('File_uploaded_successfully'))
    }

    const download = (event: Event) => {
      // Keeps the browser from submitting the form itself, which would load the page anew.
      event.preventDefault()
      // `fileUrl` holds a server path as well, so text typed for one stays on switching to the
      // other.
      const fields = { fileUrl: fileUrl.get(), importerKey: importType.get() }
      handOver(() => APIClient.v1.post('downloadPublicImportFile', fields), t('Import_requested_successfully'))
    }

    const title = () => {
      const importer = Importers.find(({ key }) => key === importType.get())
      return importer ? t('Importer_From_Description', { from: t(importer.name) }) : t('Import_New_File')
    }

    return { importType, fileType, fileUrl, preparing: request.running, upload, download, title }
  },
  view: ({ importType, fileType, fileUrl, preparing, upload, download, title }) => (
    <Page title={title()}>
      <BackLink route="admin-import" text={t('Back_to_imports')} />
      <PageContent>
        <Show when={!preparing()} fallback={<Loading />}>
          <form class="pn-form" onSubmit={download}>
            <Select
              label={t('Import_Type')}
              value={importType.get()}
              onChange={(key) => importType.set(key)}
              options={[
                { value: '', label: t('Select_an_option') },
                ...Importers.map(({ key, name }) => ({ value: key, label: t(name) })),
              ]}
            />
            <Show when={importType.get()}>
              <Select
                label={t('File_Type')}
                value={fileType.get()}
                onChange={(type) => fileType.set(type)}
                options={[
                  { value: 'upload', label: t('Upload') },
                  { value: 'url', label: t('Public_URL') },
                  { value: 'path', label: t('Server_File_Path') },
                ]}
              />
              <Show
                when={fileType.get() !== 'upload'}
                fallback={
                  <FileField
                    label={t('Importer_Source_File')}
                    description={sizeLimit()}
                    onChange={(file) => file && upload(file)}
                  />
                }
              >
                <TextField
                  label={fileType.get() === 'url' ? t('File_URL') : t('File_Path')}
                  verbatim
                  value={fileUrl.get()}
                  onChange={(text) => fileUrl.set(text)}
                />
                <ButtonBar>
                  <button type="submit" class="pn-button pn-button--primary">
                    {t('Import')}
                  </button>
                </ButtonBar>
              </Show>
            </Show>
          </form>
        </Show>
      </PageContent>
    </Page>
  ),
})

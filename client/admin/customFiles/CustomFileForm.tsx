/*
 * The form that adds or edits a custom sound or emoji, with all that differs between the two taken
 * from `kind`. Saving has two steps: `kind.save` stores the details and returns a function, which
 * then sends the content of a chosen file. The form does not wait for the second step, so it can
 * close while the upload is still running.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { createForm } from '../../shell/forms/createForm'
import { FileField } from '../../shell/forms/FileField'
import { Form } from '../../shell/forms/Form'
import { SaveBar } from '../../shell/forms/SaveBar'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { byteString } from '../byteString'
import type { CustomFile, Kind, PanelData } from './kind'
import type { FileData } from './names'

interface Values {
  name: string
  aliases: string
  file: File | undefined
}

/**
 * Without a record something is being added, and only then is a file required. A file of the wrong
 * type is refused in both cases.
 */
const findErrors = (kind: Kind, { name, file }: Values, record?: CustomFile) => {
  const required = (label: string) => t('error-the-field-is-required', { field: t(label) })
  const isWrongType = file && !kind.fileType.test(file.type)
  return {
    name: !name.trim() && required('Name'),
    file: isWrongType ? t('error-invalid-file-type') : !record && !file && required(kind.texts.file),
  }
}

/**
 * The order of the spreads matters: a chosen file's extension replaces the one of the record,
 * while `previousExtension` keeps the old one. `my.party.png` gives `png`. Renaming `party` to
 * `fiesta` without a file keeps the extension and sends `newFile: false`.
 */
const toFileData = ({ name, file }: Values, record?: CustomFile): FileData => ({
  ...(record && {
    _id: record._id,
    previousName: record.name,
    extension: record.extension,
    previousExtension: record.extension,
  }),
  ...(file && { extension: file.name.split('.').at(-1) }),
  name: name.trim(),
  newFile: Boolean(file),
})

export const CustomFileForm = (props: PanelData) => {
  const save = async (values: Values) => {
    // Taken before the first `await`, as the props may belong to another record by the time the
    // server answers.
    const { kind, record, reload } = props
    const { file } = values
    const entered = { aliases: values.aliases.trim(), file }
    const upload = await kind.save(toFileData(values, record), entered)
    // Nothing was stored, so the list is not reloaded and no success is announced.
    if (!upload) return false
    reload()
    if (file) {
      toast.info(t('Uploading_file'))
      // Deliberately not awaited. Success is announced only after the upload has resolved, and a
      // failure to read or send the file goes to `handleError`.
      byteString(file)
        .then((content) => upload(content, file.type))
        .then(() => toast.success(t('File_uploaded')), handleError)
    }
    toast.success(t(record ? kind.texts.updated : kind.texts.added))
  }
  const close = () => props.tabBar.close()
  const form = createForm<Values>({
    // Differs by kind and by record, so the input for one record is not mistaken for that of
    // another. The id is undefined when adding.
    keptAs: () => [props.kind.texts.title, props.record?._id],
    // The file starts out undefined even for an existing record, which means that the stored file
    // stays.
    load: () => ({ name: props.record?.name ?? '', aliases: props.record?.aliases?.join(',') ?? '', file: undefined }),
    validate: (values) => findErrors(props.kind, values, props.record),
    withToasts: true,
    save,
    onSaved: close,
  })

  return (
    <Form form={form}>
      <Show when={props.record}>{(record) => <h3 class="pn-line">{record().name}</h3>}</Show>
      <TextField id="name" label={t('Name')} autocomplete="off" verbatim {...form.field('name')} />
      <Show when={props.kind.hasAliases}>
        <TextField id="aliases" label={t('Aliases')} autocomplete="off" verbatim {...form.field('aliases')} />
      </Show>
      <FileField id="image" label={t(props.kind.texts.file)} accept={props.kind.accept} {...form.field('file')} />
      <SaveBar form={form} isNew={!props.record} onCancel={close} />
    </Form>
  )
}

/**
 * Passes no record on, even if a row is chosen, and so the form adds instead of editing.
 */
export const AddCustomFile = template('addCustomFile', {
  view: (_, data: PanelData) => <CustomFileForm kind={data.kind} tabBar={data.tabBar} reload={data.reload} />,
})

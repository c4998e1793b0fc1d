import { type JSX, splitProps } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Icon } from '../look/Icon'
import { Field, type FieldProps } from './Field'
import './fileField.css'

interface ButtonProps extends JSX.ButtonHTMLAttributes<HTMLButtonElement> {
  accept?: string
  onChoose: (file: File) => void
}

/** A button of any look that opens the file chooser. */
export const FileButton = (props: ButtonProps) => {
  const [own, attributes] = splitProps(props, ['accept', 'onChoose'])
  let input!: HTMLInputElement
  const choose = () => {
    const file = input.files?.[0]
    // Otherwise choosing the same file again would go unreported.
    input.value = ''
    if (file) own.onChoose(file)
  }
  return (
    <>
      <button type="button" onClick={() => input.click()} {...attributes} />
      <input ref={input} type="file" accept={own.accept} hidden onChange={choose} />
    </>
  )
}

/** One file, shown by its name. `accept` only guides the chooser: check the type in `validate`. */
export const FileField = (props: FieldProps<File | undefined> & { accept?: string; buttonText?: string }) => (
  <Field of={props}>
    {(control) => (
      <div class="pn-file-field">
        <FileButton
          class="pn-button"
          accept={props.accept}
          disabled={props.disabled}
          onChoose={(file) => props.onChange?.(file)}
          {...control}
        >
          <Icon name="upload" />
          {props.buttonText ?? t('Select_file')}
        </FileButton>
        <span class="pn-line" role="status">
          {props.value?.name}
        </span>
      </div>
    )}
  </Field>
)

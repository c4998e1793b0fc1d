import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { copyText } from '../clipboard'
import { handleError } from '../errors'
import { Icon } from '../look/Icon'
import { toast } from '../overlays/toasts'
import './copyField.css'
import { TextField } from './TextField'

/** A value that is to be pasted elsewhere, such as a token, with a button that copies it. */
export const CopyField = (props: { label: string; value?: string; name?: string; description?: JSX.Element }) => (
  <TextField
    {...props}
    class="pn-copy-field"
    readonly
    after={
      <button
        type="button"
        class="pn-tool pn-copy-field__button"
        title={t('COPY_TO_CLIPBOARD')}
        aria-label={`${t('COPY_TO_CLIPBOARD')}: ${props.label}`}
        disabled={!props.value}
        onClick={() => copyText(props.value ?? '').then(() => toast.success(t('Copied')), handleError)}
      >
        <Icon name="copy" />
      </button>
    }
  />
)

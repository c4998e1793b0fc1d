/*
 * Adapts the kit's multiple choice to the editor: keys with text ids become pairs of key and
 * translated label, and the chosen keys go back to the caller, which holds the value.
 */
import { MultiSelect } from '@parlonet/quenra'
import { t } from '../../foundation/language/texts'

// @texts Message_HideType_*

interface Props {
  label: string
  values: { key: string; i18nLabel: string }[]
  value: string[]
  disabled?: boolean
  onChangeValue: (keys: string[]) => void
}

export const Multiselect = (props: Props) => (
  <div class="room-editor__kinds">
    <MultiSelect
      aria-label={props.label}
      options={props.values.map(({ key, i18nLabel }) => [key, t(i18nLabel)] as [string, string])}
      value={props.value}
      disabled={props.disabled}
      onChange={props.onChangeValue}
    />
  </div>
)

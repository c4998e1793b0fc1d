/*
 * Draws a code editor under a row with the label and the reset button. A disabled setting and a
 * read-only one both make the editor read-only, and what it reports becomes the new value as it
 * is.
 */
import { CodeBox } from '../../../shell/forms/CodeBox'
import { type InputProps, isLocked, LabelRow, textOf } from './common'

export const CodeSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <div class="setting-code" data-qa-setting-id={props.setting._id}>
      <CodeBox
        id={props.setting._id}
        label={props.label}
        mode={props.setting.code}
        value={textOf(props)}
        placeholder={props.setting.placeholder}
        readOnly={isLocked(props)}
        onChange={props.onChangeValue}
      />
    </div>
  </>
)

/*
 * Edits a colour with the browser's picker or as a typed expression, whichever the setting's
 * `editor` names. The select beside it reports only a new editor, through onChangeEditor, and
 * leaves the value alone.
 */
import { Field, InputBox, SelectInput, TextInput } from '@parlonet/quenra'
import { For, Match, Switch } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { type InputProps, isLocked, LabelRow, textControl } from './common'

export const ColorSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <Field.Row className="setting__color">
      <Switch>
        <Match when={props.setting.editor === 'color'}>
          <InputBox {...textControl(props)} type="color" disabled={isLocked(props)} />
        </Match>
        <Match when={props.setting.editor === 'expression'}>
          <TextInput {...textControl(props)} />
        </Match>
      </Switch>
      <SelectInput
        id={`${props.setting._id}_editor`}
        data-qa-setting-id={`${props.setting._id}_editor`}
        aria-label={t('Kind_of_value')}
        value={props.setting.editor}
        disabled={isLocked(props)}
        onChange={(event) => props.onChangeEditor(event.currentTarget.value.trim())}
      >
        <For each={props.setting.allowedTypes}>
          {(type) => <SelectInput.Option value={type}>{t(type)}</SelectInput.Option>}
        </For>
      </SelectInput>
    </Field.Row>
    <Field.Hint>Variable name: {props.setting._id.replace('theme-color-', '@')}</Field.Hint>
  </>
)

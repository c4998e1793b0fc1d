import { Button } from '@parlonet/quenra'
import { createSignal } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { CodeEditor } from '../../../shell/forms/CodeEditor'
import { type InputProps, isLocked, LabelRow, textOf } from './common'

export const CodeSettingInput = (props: InputProps) => {
  const [fullScreen, setFullScreen] = createSignal(false)
  return (
    <>
      <LabelRow {...props} />
      <div
        class="setting-code"
        classList={{ 'setting-code--full-screen': fullScreen() }}
        data-qa-setting-id={props.setting._id}
      >
        <div class="setting-code__title">{props.label}</div>
        <CodeEditor
          id={props.setting._id}
          label={props.label}
          mode={props.setting.code}
          value={textOf(props)}
          placeholder={props.setting.placeholder}
          readOnly={isLocked(props)}
          onChange={props.onChangeValue}
        />
        <Button small primary={fullScreen()} onClick={() => setFullScreen(!fullScreen())}>
          {fullScreen() ? t('Exit_Full_Screen') : t('Full_Screen')}
        </Button>
      </div>
    </>
  )
}

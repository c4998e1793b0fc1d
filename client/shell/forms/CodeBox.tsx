import { createSignal } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { CodeEditor } from './CodeEditor'
import type { CodeEditorProps } from './codeView'

/** A code editor that can fill the window. The caller puts a label above it; in full screen it shows its own. */
export const CodeBox = (props: CodeEditorProps) => {
  const [fullScreen, setFullScreen] = createSignal(false)
  return (
    <div class="code-box" classList={{ 'code-box--full-screen': fullScreen() }}>
      <div class="code-box__title" hidden={!fullScreen()}>
        {props.label}
      </div>
      <CodeEditor {...props} />
      <button
        type="button"
        class="pn-button pn-button--small"
        classList={{ 'pn-button--primary': fullScreen() }}
        onClick={() => setFullScreen(!fullScreen())}
      >
        {fullScreen() ? t('Exit_Full_Screen') : t('Full_Screen')}
      </button>
    </div>
  )
}

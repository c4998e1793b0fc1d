import { createEffect, onCleanup } from 'solid-js'
import { onDemand } from '../../platform/onDemand'
import { nonreactive } from '../../platform/reactivity'
import './codeEditor.css'
import type { CodeEditorProps } from './codeView'

const library = onDemand(() => import('./codeView'))

/**
 * A field for source code, with highlighting, line numbers, folding and search. The editor loads with the first one.
 */
export const CodeEditor = (props: CodeEditorProps) => {
  let place!: HTMLDivElement
  createEffect(() => {
    const loaded = library()
    if (!loaded) return
    const editor = nonreactive(() => loaded.createCodeView(place, props))
    createEffect(() => editor.setText(props.value ?? ''))
    createEffect(() => editor.setReadOnly(props.readOnly === true))
    onCleanup(editor.destroy)
  })
  return <div ref={place} class="code-editor" classList={{ 'code-editor--read-only': props.readOnly }} dir="ltr" />
}

import { createEffect, on, onMount, Show } from 'solid-js'
import { isComposing } from '../../../client/platform/composing'
import { isOwnDrag } from '../../../client/platform/ownDrag'
import { IconButton } from '../../controls/Button'
import { draft, sendDraft, setDraft, uploadFiles } from '../../conversation/sending'
import { startTyping } from '../../conversation/typing'
import { isClosed } from '../../host/popout'
import { t } from '../../languages/translate'
import { state } from '../../state/store'

/** Uploads the pictures among what was pasted or dropped. Anything else is left to the browser or the drop area. */
const takePictures = (event: Event, data: DataTransfer | null) => {
  if (isOwnDrag()) return
  const pictures = [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'))
  if (pictures.length === 0) return
  event.preventDefault()
  uploadFiles(pictures)
}

export const Composer = () => {
  let field!: HTMLTextAreaElement
  let chooser!: HTMLInputElement

  // Not on a phone, where the keyboard would cover the chat, and never while the visitor is busy with the host page.
  const focus = () => !isClosed() && !state.expanded && document.hasFocus() && field.focus()
  onMount(() => createEffect(on(isClosed, focus)))

  const send = () => {
    sendDraft()
    field.focus()
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isComposing(event)) return
    event.preventDefault()
    send()
  }

  const paste = (event: ClipboardEvent) => {
    const data = event.clipboardData
    const text = data?.getData('text/plain') ?? ''
    // Spreadsheets add a picture to the text that they copy, and a Mac adds its name to a copied picture.
    if ([...(data?.files ?? [])].every(({ name }) => !text || text.includes(name))) takePictures(event, data)
  }

  const uploadChosen = () => {
    uploadFiles([...chooser.files!])
    // Or choosing the same file again would go unnoticed.
    chooser.value = ''
  }

  return (
    <div class="composer">
      <div class="composer__field" data-text={draft().slice(0, 5000)}>
        <textarea
          ref={field}
          rows={1}
          enterkeyhint="send"
          aria-label={t('Type your message here')}
          placeholder={t('Type your message here')}
          value={draft()}
          onInput={() => {
            setDraft(field.value)
            startTyping()
          }}
          onKeyDown={onKeyDown}
          onPaste={paste}
          onDrop={(event) => takePictures(event, event.dataTransfer)}
        />
      </div>
      <input ref={chooser} type="file" hidden onChange={uploadChosen} />
      <Show when={draft()}>
        <IconButton icon="send" label={t('Send')} onClick={send} />
      </Show>
      <Show when={!draft() && state.config.settings.fileUpload}>
        <IconButton icon="plus" label={t('Drop here to upload a file')} onClick={() => chooser.click()} />
      </Show>
    </div>
  )
}

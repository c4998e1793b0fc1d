import { createSignal, type JSX } from 'solid-js'
import { isOwnDrag } from '../../../client/platform/ownDrag'
import { t } from '../../languages/translate'

const carriesFiles = (event: DragEvent) => !isOwnDrag() && !!event.dataTransfer?.types.includes('Files')

/** Takes the first file of what is dropped on it. */
export const FilesDropTarget = (props: { onUpload: (files: File[]) => void; children: JSX.Element }) => {
  // Every child that the pointer crosses reports an entering and a leaving of its own.
  const [dragLevel, setDragLevel] = createSignal(0)

  const onDrop = (event: DragEvent) => {
    setDragLevel(0)
    // The composer has taken the pictures that were dropped on it.
    if (event.defaultPrevented || !carriesFiles(event)) return
    event.preventDefault()
    props.onUpload([...event.dataTransfer!.files].slice(0, 1))
  }

  return (
    <div
      class="drop"
      classList={{ 'drop--dragover': dragLevel() > 0 }}
      data-overlay-text={t('Drop here to upload a file')}
      onDragEnter={(event) => carriesFiles(event) && setDragLevel(dragLevel() + 1)}
      onDragLeave={() => setDragLevel(Math.max(0, dragLevel() - 1))}
      onDragOver={(event) => carriesFiles(event) && event.preventDefault()}
      onDrop={onDrop}
    >
      {props.children}
    </div>
  )
}

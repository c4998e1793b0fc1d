/*
 * Connects the file features to the rest of the client. `registerFiles` sets up the templates, the
 * upload hook, the document's listeners and the message box's actions. Much of the code behind
 * them sits in dynamic imports, which run only when a feature is used or its setting is on.
 */
import { promises } from '../foundation/hooks'
import { settings } from '../foundation/settings'
import { session, until } from '../platform/reactivity'
import { templatesFrom } from '../platform/templates'
import { messageBox } from '../rooms/composer/composerActions'
import { registerFilesPanel } from './panel/register'
import './recording/AudioMessage'
import { canRecordVideo } from './recording/support'
import { chooseFiles, listenForFiles } from './upload/listeners'

const openPicture = (event: MouseEvent) => {
  const target = event.target as Element
  // From the keyboard, the click comes on the link around the picture.
  const picture =
    target.closest<HTMLElement>('.gallery-item, .room-files-image') ??
    target.closest('a')?.querySelector<HTMLElement>('.gallery-item')
  // Other clicks must pass untouched, so this comes before anything is prevented.
  if (!picture) return
  // Has to happen before the import: by the time that resolves, the browser would already have
  // followed the link.
  event.preventDefault()
  event.stopPropagation()
  import('./lightbox').then(({ openLightbox }) => openLightbox(picture))
}

const registerActions = () => {
  messageBox.actions.add('Create_new', 'Video_message', {
    id: 'video-message',
    icon: 'video',
    condition: canRecordVideo,
    action: async (context) => (await import('./recording/VideoDialog')).recordVideoMessage(context),
  })
  messageBox.actions.add('Add_files_from', 'Computer', {
    id: 'file-upload',
    icon: 'computer',
    // A function, so that the setting is read whenever the condition is asked and not once at
    // registration.
    condition: () => settings.get('FileUpload_Enabled'),
    action: chooseFiles,
  })
  messageBox.actions.add('Share', 'My_location', {
    id: 'share-location',
    icon: 'map-pin',
    condition: () => session.get('devicePosition'),
    action: async (context) => (await import('./location')).shareLocation(context),
  })
}

export const registerFiles = () => {
  templatesFrom(() => import('./upload/UploadProgress'), ['uploadProgress'])
  templatesFrom(() => import('./recording/AudioRecording'), ['audioRecording'])
  templatesFrom(() => import('./PdfPreview'), ['pdfPreview'])
  promises.add('upload-files', async (items, target) => (await import('./upload/offerFiles')).offerFiles(items, target))
  // Listens while the event is still on its way down, so that `openPicture` can keep a picture's
  // click from the handlers on the elements below.
  document.addEventListener('click', openPicture, true)
  listenForFiles()
  registerActions()
  registerFilesPanel()
  // A promise resolves only once, so switching the setting off and on again does not start a
  // second watch from here.
  until(() => settings.get('MapView_Enabled')).then(async () => (await import('./location')).watchPosition())
  until(() => settings.get('Webdav_Integration_Enabled')).then(async () =>
    (await import('./webdav/register')).registerWebdav(),
  )
}

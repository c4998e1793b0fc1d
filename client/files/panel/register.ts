/*
 * Puts the uploaded files button into the tab bar of channels, groups and direct rooms, its
 * template coming through a dynamic import.
 */
import { templatesFrom } from '../../platform/templates'
import { TabBar } from '../../shell/TabBar'

export const registerFilesPanel = () => {
  templatesFrom(() => import('./UploadedFilesList'), ['uploadedFilesList'])
  TabBar.addButton({
    id: 'uploaded-files-list',
    groups: ['channel', 'group', 'direct'],
    i18nTitle: 'Room_uploaded_file_list',
    icon: 'clip',
    template: 'uploadedFilesList',
    order: 3,
  })
}

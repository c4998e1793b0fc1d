/*
 * Shows the uploads of a room as a paged list that can be narrowed by name and by kind. The
 * toolbar writes two reactive values, roomFiles reads them as its filter, and the view draws
 * whatever rows its collection then holds. A confirmed deletion takes the row out of that same
 * collection.
 */
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { Select } from '../../shell/forms/Select'
import { PagedList } from '../../shell/lists/PagedList'
import { SearchField } from '../../shell/lists/SearchField'
import { FileRow } from './FileRow'
import './panel.css'
import { roomFiles } from './roomFiles'

/**
 * Each key but "all" goes to the server as the typeGroup to look for. The values are text keys for
 * t.
 */
const kinds = { all: 'All', image: 'Images', video: 'Videos', audio: 'Audios', text: 'Texts', application: 'Files' }

const UploadedFilesList = template('uploadedFilesList', {
  setup: ({ rid }: RoomPanelData) => {
    const text = new ReactiveVar('')
    const kind = new ReactiveVar('all')
    // Passed as a function, so that roomFiles can track both values and react when one changes.
    const files = roomFiles(rid, () => ({ text: text.get(), kind: kind.get() }))
    // Sorted here because rows also arrive from new messages, in no fixed place.
    return { text, kind, files, rows: () => files.rows.find({}, { sort: { uploadedAt: -1 } }).fetch() }
  },
  view: ({ text, kind, files, rows }) => (
    <PagedList
      label={t('Room_uploaded_file_list')}
      pager={files}
      rows={rows()}
      empty={t('Room_uploaded_file_list_empty')}
      toolbar={
        <>
          <SearchField
            label={t('Search_by_file_name')}
            placeholder={t('File_name_Placeholder')}
            onSearch={(typed) => text.set(typed.trim())}
          />
          <Select
            aria-label={t('Type')}
            options={Object.entries(kinds).map(([value, label]) => ({ value, label: t(label) }))}
            value={kind.get()}
            onChange={(chosen) => kind.set(chosen)}
          />
        </>
      }
    >
      {(file) => <FileRow file={file()} onDeleted={(id) => files.rows.remove(id)} />}
    </PagedList>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    uploadedFilesList: typeof UploadedFilesList
  }
}

import type { IconName } from '../foundation/icons'

const looks: [type: RegExp, icon: IconName, kind: string][] = [
  [/application\/pdf/, 'file-pdf', 'pdf'],
  [/^application\/vnd\.oasis\.opendocument\.(text|presentation)$/, 'file-document', 'document'],
  [
    /^application\/vnd\.(ms-excel|oasis\.opendocument\.spreadsheet|openxml.*\.spreadsheetml\.sheet)$/,
    'file-sheets',
    'sheets',
  ],
  [/^application\/vnd\.ms-powerpoint$/, 'file-sheets', 'ppt'],
]

/** The icon for a media type, and the kind of file that gives it its colour. */
export const fileLook = (type = '') => {
  const [, icon = 'clip', kind = 'generic'] = looks.find(([pattern]) => pattern.test(type)) ?? []
  return { icon, kind }
}

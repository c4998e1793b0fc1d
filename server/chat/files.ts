import type { MessageRecord } from '../../client/foundation/data/records'

type FileRef = NonNullable<MessageRecord['file']>

/** Where an uploaded file is kept in `server.files`. */
export const uploadPath = ({ _id, name }: Pick<FileRef, '_id' | 'name'>) => `/file-upload/${_id}/${name}`

export const uploadAddress = ({ _id, name }: FileRef) => uploadPath({ _id, name: encodeURIComponent(name) })

/** `list` holds media types such as "image/*", separated by commas. An empty one accepts all. */
export const isAccepted = (type: string, list: string) =>
  ['', '*'].includes(list) || list.split(',').some((entry) => [type, type.replace(/\/.*/, '/*')].includes(entry.trim()))

export const fileAttachment = (file: FileRef, size: number) => {
  const url = uploadAddress(file)
  const [kind] = /^(image|audio|video)(?=\/)/.exec(file.type) ?? []
  return {
    type: 'file',
    title: file.name,
    title_link: url,
    title_link_download: true,
    ...(kind && { [`${kind}_url`]: url, [`${kind}_type`]: file.type, [`${kind}_size`]: size }),
  }
}

import { readAsDataURL } from '../../platform/files'

export interface AvatarChoice {
  /** "initials", "url", "upload", or the service that has suggested the picture. */
  service: string
  /** The address of the picture; for an upload, a data address. */
  blob: string
  contentType?: string
}

/** Ignores a file that is no picture. */
export const readAvatar = (file: File | undefined, onRead: (choice: AvatarChoice) => void) => {
  if (!file || !/^image\/./.test(file.type)) return
  readAsDataURL(file).then((blob) => onRead({ service: 'upload', contentType: file.type, blob }), console.warn)
}

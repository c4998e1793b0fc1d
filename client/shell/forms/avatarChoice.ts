import { readAsDataURL } from '../../platform/files'

export interface AvatarChoice {
  /** "initials", "url", "upload", or the service that has suggested the picture. */
  service: string
  /** The picture's URL. For an upload, a data URL. */
  blob: string
  contentType?: string
}

/** Ignores files that aren't images. */
export const readAvatar = (file: File | undefined, onRead: (choice: AvatarChoice) => void) => {
  if (!file || !/^image\/./.test(file.type)) return
  readAsDataURL(file).then((blob) => onRead({ service: 'upload', contentType: file.type, blob }), console.warn)
}

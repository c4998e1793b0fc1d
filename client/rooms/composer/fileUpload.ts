import { promises } from '../../foundation/hooks'

export interface UploadItem {
  file: Blob
  /** The name to propose, if it is not the file's own. */
  name?: string
}

export interface UploadTarget {
  rid: string
  tmid?: string
  /** The text of the message. Without one, the message quotes what the composer quotes. */
  msg?: string
}

declare module '../../foundation/hooks' {
  interface Hooks {
    'upload-files'(items: UploadItem[], target: UploadTarget): Promise<unknown>
  }
}

/**
 * Asks about each file, uploads it and posts it. Resolves after the user's last answer, with one promise for each
 * confirmed file that tells whether it was posted.
 */
export const fileUpload = async (items: UploadItem | UploadItem[], target: UploadTarget) =>
  (await promises.run('upload-files', [items].flat(), target)) as unknown as Promise<boolean>[]

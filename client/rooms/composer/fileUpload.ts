import { promises } from '../../foundation/hooks'

export interface UploadItem {
  file: Blob
  /** The name to propose, if it is not the file's own. */
  name?: string
  withoutPreview?: boolean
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
 * Shows the upload dialog for each file, then uploads and posts it. Resolves after the last dialog with one promise per
 * confirmed file, which resolves to whether it was posted.
 */
export const fileUpload = async (items: UploadItem | UploadItem[], target: UploadTarget) =>
  (await promises.run('upload-files', [items].flat(), target)) as unknown as Promise<boolean>[]

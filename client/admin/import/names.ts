import type {} from '../../foundation/settings'

declare module '../../foundation/settings' {
  interface Settings {
    FileUpload_MaxFileSize: number
  }
}

import type {} from '../../foundation/settings'
import type { Progress } from './records'

declare module '../../foundation/settings' {
  interface Settings {
    FileUpload_MaxFileSize: number
  }
}

declare module '../../foundation/network/streams' {
  interface Streams {
    importers: { progress(progress: Progress): void }
  }
}

/*
 * Adds the events and endpoints of the import screens to the shared `Streams` and `Endpoints`
 * interfaces by declaration merging, so that calls by these names are typed. It holds only types
 * and does nothing at run time.
 */
import type { FileReply } from './PrepareImport'
import type { ImportOperation, Progress } from './records'

declare module '../../foundation/network/streams' {
  interface Streams {
    importers: { progress(progress: Progress): void }
  }
}

declare module '../../foundation/network/rest' {
  interface Endpoints {
    'GET v1/getCurrentImportOperation': { operation?: ImportOperation }
    'GET v1/getImportFileData': FileReply | undefined
    'GET v1/getImportProgress': Progress | undefined
    'GET v1/getLatestImportOperations': ImportOperation[]
    'POST v1/downloadPendingFiles': { count?: number }
    'POST v1/downloadPublicImportFile': unknown
    'POST v1/startImport': unknown
    'POST v1/uploadImportFile': unknown
  }
}

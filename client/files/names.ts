import type { RoomFile } from './panel/roomFiles'

export type StoreName = 'Uploads' | 'Avatars'

/** What the server is told about a file before its bytes. */
export interface FileMeta {
  name: string
  size?: number
  type?: string
  rid?: string
  description?: string
}

export interface UploadedFile extends Omit<FileMeta, 'rid'> {
  _id: string
  url: string
  /** What the server has found out about a picture. */
  identify?: { format?: string; size?: { width: number; height: number } }
}

/** Where the chunks of a file go, and what proves that it is ours. */
interface UploadTicket {
  fileId: string
  token: string
  url: string
}

declare module '../platform/methods' {
  interface Methods {
    sendFileMessage(rid: string, store: StoreName, file: UploadedFile, message?: { msg?: string; tmid?: string }): void
    ufsComplete(fileId: string, store: StoreName, token: string): UploadedFile
    ufsCreate(file: FileMeta & { store: StoreName }): UploadTicket
    ufsDelete(fileId: string, store: StoreName, token: string): void
    ufsStop(fileId: string, store: StoreName, token: string): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    /** In bytes. There is no limit if it is 0 or less. */
    FileUpload_MaxFileSize: number
    MapView_Enabled: boolean
    Message_Audio_bitRate: number
    Message_AudioRecorderEnabled: boolean
    Message_VideoRecorderEnabled: boolean
  }
}

declare module '../platform/reactivity' {
  interface Session {
    devicePosition: { latitude: number; longitude: number }
  }
}

declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/files.list': { files?: RoomFile[] }
  }
}

/*
 * Holds only types: the shapes of accounts and folder entries that pass between client and server,
 * and the additions to three shared interfaces that make the WebDAV methods, the user event and
 * the REST endpoint known to the type checker.
 */
import type { WebdavAccount } from './accounts'

/** An entry of a folder on a WebDAV server. */
export interface WebdavNode {
  basename: string
  /** The full path. */
  filename: string
  type: 'file' | 'directory'
  /** Folders may have none. */
  size?: number
  /**
   * Has to be text that `Date.parse` understands, since sorting by date relies on it.
   */
  lastmod: string
  mime?: string
}

export interface NewWebdavAccount {
  name: string
  serverURL: string
  username: string
  pass: string
}

type Bytes = Uint8Array<ArrayBuffer>

/**
 * Merges into the interface of that module and adds nothing at run time.
 */
declare module '../../platform/methods' {
  interface Methods {
    addWebdavAccount(account: NewWebdavAccount): boolean
    getFileFromWebdav(accountId: string, node: WebdavNode): { success: boolean; data?: Bytes; type?: string }
    getWebdavFileList(accountId: string, folder: string): { success: boolean; data?: WebdavNode[] }
    getWebdavFilePreview(accountId: string, filename: string): { data: Bytes }
    uploadFileToWebdav(accountId: string, content: Bytes, name: string): { success: boolean; message?: string }
  }
}

declare module '../../foundation/network/streams' {
  interface UserEvents {
    webdav(change: { type: string; account: WebdavAccount }): void
  }
}

declare module '../../foundation/network/rest' {
  interface Endpoints {
    'GET v1/webdav.getMyAccounts': { accounts: WebdavAccount[] }
  }
}

/*
 * Answers the WebDAV file methods from memory: each account id has a map from full path to entry,
 * and no remote server is contacted. Requests for files pass through `ownFiles`, which checks the
 * sign-in, the setting and the ownership before it hands out the map. Listings, previews and
 * downloads read that map, and uploads write to it.
 */
import type { WebdavNode } from '../../client/files/webdav/names'
import { perServer } from '../core/area'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { invalid, notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { ago, day } from '../sample/time'
import { webdavAccounts } from './webdav'

/** A folder has no content. */
interface Entry {
  modified: Date
  mime?: string
  content?: Uint8Array<ArrayBuffer>
}

const folder = (days: number): Entry => ({ modified: ago(days * day) })
const text = (days: number, mime: string, content: string): Entry => ({
  ...folder(days),
  mime,
  content: new TextEncoder().encode(content),
})
/**
 * `atob` yields one character per byte, so the character codes are the bytes of the image.
 */
const picture = (days: number, base64: string): Entry => ({
  ...folder(days),
  mime: 'image/png',
  content: Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0)),
})

/**
 * A function rather than a constant, so that each account gets a map of its own and an upload to
 * one does not show in another. Folders need their own entries, because listing looks the folder's
 * path up.
 */
const sampleTree = () =>
  new Map<string, Entry>([
    ['/Documents', folder(1)],
    ['/Documents/Archive', folder(200)],
    ['/Documents/Budget.csv', text(12, 'text/csv', 'item,amount\nTravel,4200\nHardware,9800\n')],
    [
      '/Documents/Meeting notes.txt',
      text(1, 'text/plain', 'The release moves to Thursday.\nBen writes the announcement.\n'),
    ],
    ['/Photos', folder(30)],
    [
      '/Photos/Harbour.png',
      picture(
        30,
        'iVBORw0KGgoAAAANSUhEUgAAAAEAAAADCAIAAADdv/LVAAAAFElEQVR4nGOYduIDg03TPgYRmzwAIEYEiaApjnoAAAAASUVORK5CYII=',
      ),
    ],
    [
      '/Photos/Sunset from the roof of the new office.png',
      picture(
        41,
        'iVBORw0KGgoAAAANSUhEUgAAAAEAAAADCAIAAADdv/LVAAAAFElEQVR4nGNws2li+NAUxfDrUgUAGmAFFXsbX14AAAAASUVORK5CYII=',
      ),
    ],
    ['/Read me.txt', text(0, 'text/plain', 'Files of the whole team. Keep drafts in your own folder.\n')],
  ])

const trees = perServer(() => new Map<string, Map<string, Entry>>())

/** What an account's WebDAV server holds, by path. Every account starts with the same sample. */
export const webdavFiles = (server: Server, accountId: string) => {
  // The tree is made on first use. Later calls return the same map, so changes to it last.
  if (!trees(server).has(accountId)) trees(server).set(accountId, sampleTree())
  return trees(server).get(accountId)!
}

/**
 * For "/Photos/Harbour.png" the basename is "Harbour.png". A file of zero bytes still counts as a
 * file, since an empty array is truthy; only an entry without content is a directory.
 */
const nodeOf = ([filename, { modified, mime, content }]: [string, Entry]): WebdavNode => ({
  filename,
  basename: filename.slice(filename.lastIndexOf('/') + 1),
  type: content ? 'file' : 'directory',
  size: content?.length,
  lastmod: modified.toUTCString(),
  mime,
})

const unreachable = () => new ServerError('could-not-access-webdav', 'Could not access WebDAV')

export const register = (server: Server) => {
  const requireEnabled = (caller: Caller) => {
    const userId = caller.requireUser()._id
    if (!server.data.setting('Webdav_Integration_Enabled')) throw notAllowed()
    return userId
  }

  // The id must be a string before it goes into the selector, and the ownership test must precede
  // `webdavFiles`, which would create a tree for any id.
  const ownFiles = (caller: Caller, _id: unknown) => {
    check(_id, 'string')
    const userId = requireEnabled(caller)
    if (!webdavAccounts(server).findOne({ _id, userId })) throw invalid('account')
    return webdavFiles(server, _id)
  }

  server.method('addWebdavAccount', function (account) {
    const userId = requireEnabled(this)
    check(account, 'object')
    const { name, serverURL, username, pass } = account
    check(name, 'string')
    check(serverURL, 'string')
    check(username, 'string')
    check(pass, 'string')
    // Tests only the form of the address: http or https, in any case, with at least one character
    // after the slashes.
    if (!/^https?:\/\/./i.test(serverURL)) throw unreachable()
    webdavAccounts(server).insert({ userId, name, username, server_url: serverURL })
    return true
  })

  server.method('getWebdavFileList', function (accountId, path) {
    check(path, 'string')
    const files = ownFiles(this, accountId)
    // "/Documents/" becomes "/Documents", and "/" becomes the empty string. The root has no entry
    // in the map, so the next line skips the lookup for it.
    const parent = path.replace(/\/$/, '')
    if (parent && !files.has(parent)) throw unreachable()
    const nodes = [...files].map(nodeOf)
    // Keeps direct children only. For "/Documents", "/Documents/Budget.csv" equals parent plus
    // basename and stays. For the root, the same file would have to be "/Budget.csv", so it drops
    // out.
    return { success: true, data: nodes.filter(({ filename, basename }) => filename === `${parent}/${basename}`) }
  })

  server.method('getWebdavFilePreview', function (accountId, filename) {
    check(filename, 'string')
    // The empty object lets an unknown path end in the same error as a folder or a file of another
    // type.
    const { mime, content } = ownFiles(this, accountId).get(filename) ?? {}
    if (mime !== 'image/png' || !content) throw unreachable()
    return { data: content }
  })

  server.method('getFileFromWebdav', function (accountId, node) {
    check(node, 'object')
    check(node.filename, 'string')
    const { mime, content } = ownFiles(this, accountId).get(node.filename) ?? {}
    // A folder or an unknown path is reported in the result, not thrown as in the preview.
    return content ? { success: true, data: content, type: mime } : { success: false }
  })

  server.method('uploadFileToWebdav', function (accountId, content, name) {
    check(name, 'string')
    const files = ownFiles(this, accountId)
    if (!(content instanceof Uint8Array)) throw new ServerError(400, 'Match failed: expected bytes')
    // Uploads go to the root, so a slash in the name would place the file below some folder path
    // instead.
    if (!name || name.includes('/')) return { success: false, message: 'could-not-access-webdav' }
    // An existing entry of that name is replaced. `slice` copies the bytes, so later changes to
    // the caller's array do not reach the stored file.
    files.set(`/${name}`, { modified: new Date(), mime: 'application/octet-stream', content: content.slice() })
    return { success: true }
  })
}

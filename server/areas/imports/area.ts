import { Importers } from '../../../client/admin/import/importers'
import { isImporting, isPreparing, isWaiting, ProgressStep } from '../../../client/admin/import/steps'
import { check, checkArrayOf } from '../../core/check'
import { ServerError } from '../../core/errors'
import { json } from '../../core/replies'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'
import { ago, day } from '../../sample/time'
import { sampleId } from '../../sample/users'
import {
  importOperations,
  importScript,
  type Operation,
  playDownload,
  playImport,
  playPendingFiles,
  playReading,
  progressOf,
} from './script'

export const permissions = {
  'run-import': ['admin'],
}

export const register = (server: Server) => {
  const operations = importOperations(server)
  const current = () => operations.findOne({ valid: true })

  const endpoint: Server['rest'] = (verb, name, run) =>
    server.rest(verb, name, (request) => {
      request.requirePermission('run-import')
      return run(request)
    })

  const replaceCurrent = (fields: Pick<Operation, 'importerKey' | 'type' | 'user' | 'file'>) => {
    operations.update({ valid: true }, { $set: { valid: false } })
    return operations.insert({ valid: true, status: ProgressStep.NEW, ...fields })._id
  }

  const begin = ({ body, userId }: HttpRequest, fileName: string) => {
    const importer = Importers.find(({ key }) => key === body.importerKey)
    if (!importer) throw new ServerError('error-importer-not-defined', 'The importer is not defined')
    return replaceCurrent({
      importerKey: importer.key,
      type: importer.name,
      user: userId,
      file: `${Date.now()}_${userId}_${fileName}`,
    })
  }

  /** The entries of the export that the client has ticked. */
  const ticked = <Entry>(entries: Entry[], sent: unknown, id: keyof Entry & string) => {
    checkArrayOf(sent, 'object')
    for (const entry of sent) check(entry.do_import, 'boolean')
    const ids = new Set(sent.filter((entry) => entry.do_import).map((entry) => entry[id]))
    return entries.filter((entry) => ids.has(entry[id]))
  }

  server.stream('importers', { listen: (caller) => caller.requirePermission('run-import') })

  endpoint('GET', 'getCurrentImportOperation', () => ({ operation: current() ?? operations.find().at(-1) }))

  server.route('GET', '/api/v1/getLatestImportOperations', (request) => {
    request.requirePermission('run-import')
    return json(operations.find().reverse().slice(0, 20))
  })

  endpoint('POST', 'uploadImportFile', (request) => {
    const { binaryContent, contentType, fileName } = request.body
    check(binaryContent, 'string')
    check(contentType, 'string')
    check(fileName, 'string')
    if (!binaryContent) throw new ServerError('error-import-file-is-empty', 'The file is empty')
    operations.update(begin(request, fileName), { $set: { status: ProgressStep.FILE_LOADED } })
  })

  // Nothing is fetched or opened: the stand-in only takes the time for it.
  endpoint('POST', 'downloadPublicImportFile', (request) => {
    const { fileUrl } = request.body
    check(fileUrl, 'string')
    const fileName = fileUrl.split('/').at(-1)
    if (!fileName) throw new ServerError('error-import-file-missing', 'The file was not found')
    playDownload(server, begin(request, fileName))
  })

  endpoint('GET', 'getImportFileData', () => {
    const { _id, status } = current() ?? {}
    if (status === ProgressStep.USER_SELECTION) return importScript(server).content
    if (status === ProgressStep.FILE_LOADED) playReading(server, _id!)
    return isWaiting(status) || isPreparing(status) ? { waiting: true } : undefined
  })

  endpoint('POST', 'startImport', ({ body: { input } }) => {
    check(input, 'object')
    const operation = current()
    if (operation?.status !== ProgressStep.USER_SELECTION)
      throw new ServerError('error-operation-not-found', 'Nothing to import')
    const { users, channels } = importScript(server).content
    playImport(server, operation, ticked(users, input.users, 'user_id'), ticked(channels, input.channels, 'channel_id'))
  })

  endpoint('GET', 'getImportProgress', () => {
    const operation = current()
    return operation && (isImporting(operation.status) || operation.status === ProgressStep.DONE)
      ? progressOf(operation)
      : undefined
  })

  endpoint('POST', 'downloadPendingFiles', ({ userId }) => {
    const count = importScript(server).pendingFiles
    importScript(server).pendingFiles = 0
    if (count > 0) {
      const id = replaceCurrent({ importerKey: 'pending-files', type: 'Pending Files', user: userId })
      playPendingFiles(server, id, count)
    }
    return { count }
  })
}

export const sample = (server: Server) => {
  const user = sampleId('admin')
  importOperations(server).insert({
    _updatedAt: ago(90 * day),
    valid: false,
    status: ProgressStep.DONE,
    importerKey: 'slack',
    type: 'Slack',
    user,
    file: `${ago(90 * day).getTime()}_${user}_workspace-export.zip`,
    count: { users: 12, channels: 4, messages: 1830, total: 1846, completed: 1845 },
    fileData: { users: [{ user_id: 'U7', username: 'benb', email: 'ben@parlonet.example', is_email_taken: true }] },
    errors: [
      {
        msg: { id: 'M1042', userId: 'U9', ts: ago(200 * day).toISOString() },
        error: { error: 'error-invalid-user', message: 'Invalid user', details: { method: 'sendMessage' } },
      },
    ],
  })
}

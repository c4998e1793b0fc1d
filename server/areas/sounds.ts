import type { SoundRecord } from '../../client/shell/sounds'
import { perServer } from '../core/area'
import { ServerError } from '../core/errors'
import { fileReply } from '../core/replies'
import type { Server } from '../core/server'
import { Table } from '../core/table'

export const permissions = {
  'manage-sounds': ['admin'],
}

/** Their files are in `server.files`, under "/custom-sounds/<id>.<extension>". */
export const customSounds = perServer(() => new Table<SoundRecord>())

export const register = (server: Server) => {
  const sounds = customSounds(server)

  sounds.onChange((action, soundData) =>
    server.notifyAll(action === 'removed' ? 'deleteCustomSound' : 'updateCustomSound', { soundData }),
  )

  server.method('listCustomSounds', () => sounds.find())

  server.route('GET', '/custom-sounds/:file', (request) => {
    const file = server.files.get(request.path)
    if (!file) throw new ServerError(404, 'Not found')
    return fileReply(file, request)
  })
}

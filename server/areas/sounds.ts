/*
 * Keeps custom sounds as records in a table and their audio in server.files, under a path made
 * from id and extension. A new sound takes two calls: insertOrUpdateSound stores the record and
 * returns its id, then uploadCustomSound stores the bytes for that id. Table changes are announced
 * to all clients, so the file is written or deleted before the record changes.
 */
import type { SoundRecord } from '../../client/shell/sounds'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { invalid, ServerError, unavailable } from '../core/errors'
import { paged } from '../core/paging'
import type { Server } from '../core/server'
import { Table } from '../core/table'
import { chime } from '../sample/chime'

export const permissions = {
  'manage-sounds': ['admin'],
}

export const customSounds = perServer(() => new Table<SoundRecord>())

/** Where its file is kept in `server.files`. */
const soundPath = ({ _id, extension }: SoundRecord) => `/custom-sounds/${_id}.${extension}`

export const register = (server: Server) => {
  const sounds = customSounds(server)

  // A new sound is announced before its file is there, and once more when it is.
  sounds.onChange((action, soundData) =>
    server.notifyAll(action === 'removed' ? 'deleteCustomSound' : 'updateCustomSound', { soundData }),
  )

  server.method('listCustomSounds', () => sounds.find())

  server.serveFiles('/custom-sounds/:file')

  const requireSound = (id: unknown) => sounds.require('sound', id)

  server.rest('GET', 'custom-sounds.list', (request) => {
    request.requireUser()
    return paged(request, 'sounds', sounds.find(), { name: 1 })
  })

  server.method('insertOrUpdateSound', function (sound) {
    this.requirePermission('manage-sounds')
    check(sound, 'object')
    const { name, extension } = sound
    check(name, 'string')
    check(extension, 'string')
    // Without an id this is a new sound. An id that is sent must exist, so an unknown one fails
    // and does not create a sound.
    const before = sound._id === undefined ? undefined : requireSound(sound._id)
    if (!name.trim()) throw new ServerError('error-the-field-is-required', 'No name', { field: 'Name' })
    // The sound being edited is left out of the comparison, so it can be saved again under its own
    // name.
    if (sounds.find({ name }).some(({ _id }) => _id !== before?._id)) {
      throw unavailable(name)
    }
    if (!before) return sounds.insert({ name, extension })._id
    // The extension is part of the path, so after a change from "wav" to "mp3" the old file would
    // no longer be found. It is deleted by the old record's path, and the sound has no file until
    // the next upload.
    if (before.extension !== extension) server.files.delete(soundPath(before))
    sounds.update(before._id, { $set: { name, extension } })
    return before._id
  })

  server.method('uploadCustomSound', function (content, type, data) {
    this.requirePermission('manage-sounds')
    check(content, 'string')
    check(type, 'string')
    check(data, 'object')
    check(data.random, 'number')
    const sound = requireSound(data._id)
    if (!type.startsWith('audio/')) throw invalid('file-type')
    server.files.set(soundPath(sound), { name: sound._id, type, bytes: Buffer.from(content, 'latin1') })
    // Comes after the file, because this update sends the announcement that makes clients fetch
    // it.
    sounds.update(sound._id, { $set: { random: data.random } })
  })

  server.method('deleteCustomSound', function (id) {
    this.requirePermission('manage-sounds')
    const sound = requireSound(id)
    // The path is built from the record, so the file goes while the record is at hand.
    server.files.delete(soundPath(sound))
    sounds.remove(sound._id)
  })
}

export const sample = (server: Server) => {
  // Inserted first, since the file's path needs the new id.
  const sound = customSounds(server).insert({ name: 'Shop bell', extension: 'wav' })
  server.files.set(soundPath(sound), { name: sound._id, type: 'audio/wav', bytes: chime() })
}

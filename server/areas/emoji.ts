/*
 * Keeps custom emoji: their records in a table for each server, their pictures in server.files
 * under a path made of name and extension. Administrators change both through methods, and the
 * table's change listener tells logged-in clients. A new emoji takes two calls,
 * insertOrUpdateEmoji for the record and then uploadEmojiCustom for the picture. The sticker
 * command offers the same records as previews and sends the chosen one as a message.
 */
import { randomUUID } from 'node:crypto'
import type { CustomEmoji } from '../../client/messages/emoji/customEmoji'
import { slashCommands } from '../chat/commands'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { invalid, ServerError, unavailable } from '../core/errors'
import { paged } from '../core/paging'
import type { Server } from '../core/server'
import { Table } from '../core/table'

export const permissions = {
  'manage-emoji': ['admin'],
}

const customEmoji = perServer(() => new Table<CustomEmoji & { _id: string }>())

/** Where its picture is kept in `server.files`. */
const emojiPath = ({ name, extension }: CustomEmoji) => `/emoji-custom/${name}.${extension}`

const registerAdministration = (server: Server) => {
  const emojis = customEmoji(server)

  server.rest('GET', 'emoji-custom.all', (request) => {
    request.requireUser()
    return paged(request, 'emojis', emojis.find(), { name: 1 })
  })

  server.method('insertOrUpdateEmoji', function (data) {
    this.requirePermission('manage-emoji')
    check(data, 'object')
    const { name, extension } = data
    check(name, 'string')
    check(extension, 'string')
    check(data.aliases, 'string')
    // A call without _id inserts; with one, the record has to exist and is updated.
    const before = data._id === undefined ? undefined : emojis.require('emoji', data._id)
    // For the name yes, the text "ok, yes ok" splits into ok, yes, ok; the set drops the repeat
    // and the filter drops the name, which leaves ok. An empty text splits into one empty string,
    // which the filter removes.
    const aliases = [...new Set(data.aliases.split(/[\s,]+/))].filter((alias) => alias && alias !== name)
    for (const code of [name, ...aliases]) {
      // The name becomes part of the picture's path and of the :name: code in messages, so colons,
      // dots, slashes and spaces are refused.
      if (!/^[\w+-]+$/.test(code)) throw invalid('name')
      // A code may not be the name or an alias of another emoji. The record being edited is
      // exempt, or saving it unchanged would fail; on insert there is no such record, so any match
      // counts.
      if (emojis.find({ $or: [{ name: code }, { aliases: code }] }).some(({ _id }) => _id !== before?._id)) {
        throw unavailable(code)
      }
    }
    const fields = { name, aliases, extension }
    if (!before) return emojis.insert(fields)._id
    // The picture is read before the delete and stored after it. When neither name nor extension
    // changes, both paths are equal, and deleting last would lose the picture.
    const picture = server.files.get(emojiPath(before))
    server.files.delete(emojiPath(before))
    if (picture) server.files.set(emojiPath(fields), picture)
    emojis.update(before._id, { $set: fields })
    return true
  })

  server.method('uploadEmojiCustom', function (content, type, data) {
    this.requirePermission('manage-emoji')
    check(content, 'string')
    check(type, 'string')
    check(data, 'object')
    // The lookup goes by name, not by _id, so the record must be there before its picture.
    const emoji = emojis.require('emoji', data.name, 'name')
    if (!type.startsWith('image/')) throw invalid('file-type')
    // The content arrives as a string with one character for each byte, and latin1 turns the codes
    // 0 to 255 back into those bytes.
    server.files.set(emojiPath(emoji), { name: emoji.name, type, bytes: Buffer.from(content, 'latin1') })
    // The event makes clients fetch the picture anew.
    emojis.update(emoji._id, {})
  })

  server.method('deleteEmojiCustom', function (id) {
    this.requirePermission('manage-emoji')
    const emoji = emojis.require('emoji', id)
    server.files.delete(emojiPath(emoji))
    emojis.remove(emoji._id)
  })
}

export const register = (server: Server) => {
  const emojis = customEmoji(server)
  registerAdministration(server)

  emojis.onChange((action, emoji, before) => {
    // Inserts and updates share the other event. Its previousName is undefined for a new emoji and
    // lets clients replace the old code after a renaming.
    if (action === 'removed') server.notifyLogged('deleteEmojiCustom', { emojiData: emoji })
    else server.notifyLogged('updateEmojiCustom', { emojiData: { ...emoji, previousName: before?.name } })
  })

  server.rest('GET', 'emoji-custom.list', (request) => {
    request.requireUser()
    // The whole table goes out as updates, so remove is always empty.
    return { emojis: { update: emojis.find(), remove: [] } }
  })

  server.serveFiles('/emoji-custom/:file')

  // A real server has commands with previews only through apps. This one lets people try them.
  slashCommands(server).add('sticker', {
    description: 'Sends a custom emoji',
    params: 'name',
    run: () => {
      throw new ServerError('error-invalid-preview', 'Choose one of the previews')
    },
    previews(params) {
      // Without params the search text is empty, which every name includes, so the previews show
      // the whole table.
      const found = emojis.find().filter(({ name }) => name.includes(params.trim()))
      const items = found.map((emoji) => ({ id: emoji.name, type: 'image', value: server.url + emojiPath(emoji) }))
      return items.length > 0 ? { i18nTitle: 'Emoji', items } : undefined
    },
    // The preview's id is the emoji's name, so choosing approved sends :approved:. The fresh _id
    // and the text override those of the message passed in.
    runPreview: (caller, { id }, message) =>
      server.call(caller, 'sendMessage', [{ ...message, _id: randomUUID(), msg: `:${id}:` }]),
  })
}

const badge = (colour: string, drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 24 24">` +
  `<rect width="24" height="24" rx="6" fill="${colour}"/>` +
  `<path d="${drawing}" fill="none" stroke="#fff" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round"/></svg>`

export const sample = (server: Server) => {
  const samples = [
    { name: 'approved', aliases: ['lgtm'], picture: badge('#0b7f59', 'm6 12.5 4 4 8-9') },
    { name: 'shipped', aliases: ['shipit'], picture: badge('#1d74f5', 'M12 18V6m-5 5 5-5 5 5') },
  ]
  for (const { picture, ...names } of samples) {
    // The rest pattern keeps the picture out of the record; the bytes go straight to the path that
    // the inserted record yields.
    const emoji = customEmoji(server).insert({ ...names, extension: 'svg' })
    server.files.set(emojiPath(emoji), {
      name: `${emoji.name}.svg`,
      type: 'image/svg+xml',
      bytes: Buffer.from(picture),
    })
  }
}

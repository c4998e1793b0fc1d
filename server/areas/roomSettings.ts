/*
 * Changes the settings of existing rooms, one setting per call. The method saveRoomSettings finds
 * the room, checks the rights and passes a Change to the saver registered under the setting's
 * name; the saver validates the value and stores it. Some savers also post a system message, and
 * those for fields copied to subscriptions update the copies too. Archiving has its own pair of
 * methods but uses the same helpers.
 */
import type { RoomRecord, UserRecord } from '../../client/foundation/data/records'
import { postSystemMessage } from '../chat/messages'
import { slugOf } from '../chat/rooms'
import { isValidName } from '../chat/users'
import type { Caller, GrantedPermission } from '../core/caller'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { invalid, notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { joinCodes } from './rooms'
import { toRequirement } from './tokenpass'

/**
 * What a saver works with. The value comes straight from the client, so each saver has to check or
 * convert it.
 */
interface Change {
  caller: Caller
  user: UserRecord
  room: RoomRecord
  value: unknown
}

/** What a setting needs besides "edit-room". */
const extraPermissions: Record<string, GrantedPermission> = {
  default: 'view-room-administration',
  readOnly: 'set-readonly',
  reactWhenReadOnly: 'set-react-when-readonly',
  retentionEnabled: 'edit-room-retention-policy',
  retentionOverrideGlobal: 'edit-privileged-setting',
  retentionMaxAge: 'edit-room-retention-policy',
  retentionExcludePinned: 'edit-room-retention-policy',
  retentionFilesOnly: 'edit-room-retention-policy',
}

export const register = (server: Server) => {
  const { data, files } = server

  /** Administrators edit rooms that they may not read. */
  const findRoom = (rid: unknown) => data.rooms.require('room', rid)

  // Null and undefined remove the field, while false, 0 and an empty text are stored as values.
  // The field may be a dotted path such as 'retention.maxAge', which changes one entry and leaves
  // its neighbours.
  const store = ({ _id }: RoomRecord, field: string, value: unknown) =>
    data.rooms.update(
      _id,
      value === null || value === undefined ? { $unset: { [field]: 1 } } : { $set: { [field]: value } },
    )

  /** For the fields of which each subscription holds a copy. */
  const storeWithCopies = ({ _id }: RoomRecord, fields: Partial<RoomRecord>) => {
    data.rooms.update(_id, { $set: fields })
    data.subscriptions.update({ rid: _id }, { $set: fields })
  }

  // Makes a saver for a text field. The field name also forms the type of the system message:
  // 'topic' gives 'room_changed_topic'.
  const text =
    (field: string) =>
    ({ room, user, value }: Change) => {
      check(value, 'string')
      store(room, field, value)
      postSystemMessage(server, room._id, `room_changed_${field}`, value, user)
    }

  // Makes a saver for a yes-or-no field. It posts no system message.
  const flag =
    (field: string) =>
    ({ room, value }: Change) => {
      check(value, 'boolean')
      store(room, field, value)
    }

  /** The stand-in downloads nothing: an address must name one of its own files. */
  const pictureOf = (service: unknown, blob: string) => {
    // From "data:image/png;base64,AAAA" this takes the type "image/png" and the data "AAAA". If
    // the service is not 'upload' or the pattern fails, the empty array leaves type undefined and
    // the next branch decides.
    const [, type, base64] = (service === 'upload' && /^data:(image\/[\w.+-]+);base64,(.*)$/.exec(blob)) || []
    if (type) return { name: 'avatar', type, bytes: Buffer.from(base64, 'base64') }
    // Scheme and host are cut off and the remaining path is looked up among the stored files, so
    // the host given makes no difference.
    const file = service === 'url' ? files.get(blob.replace(/^https?:\/\/[^/]+/, '')) : undefined
    if (file?.type.startsWith('image/')) return file
    // Shortened because the text may be a complete picture in base64.
    throw new ServerError('error-avatar-invalid-url', 'Invalid avatar URL', { url: blob.slice(0, 100) })
  }

  // The keys are the setting names that clients send. A new entry can be called at once with the
  // right to edit the room, unless extraPermissions lists a further one for it.
  const savers: Record<string, (change: Change) => void> = {
    roomTopic: text('topic'),
    roomDescription: text('description'),
    readOnly: flag('ro'),
    tokenpass: ({ room, value }) => store(room, 'tokenpass', toRequirement(value)),
    reactWhenReadOnly: flag('reactWhenReadOnly'),
    retentionOverrideGlobal: flag('retention.overrideGlobal'),
    retentionExcludePinned: flag('retention.excludePinned'),
    retentionFilesOnly: flag('retention.filesOnly'),

    /** A plain text, or a record that also says how it looks and what a click on it does. */
    roomAnnouncement(change) {
      // A plain text is wrapped so that both forms take the same path.
      const given = typeof change.value === 'string' ? { message: change.value } : change.value
      check(given, 'object')
      const { message, callback, style } = given
      checkOptional(callback, 'string')
      checkOptional(style, 'string')
      // Validates and stores the message first, so an announcement that is not a text fails before
      // the details are touched.
      text('announcement')({ ...change, value: message ?? '' })
      // The details are replaced as a whole. A later plain text leaves an empty record, and thus
      // drops the earlier callback and style.
      store(change.room, 'announcementDetails', { ...(callback && { callback }), ...(style && { style }) })
    },

    streamingOptions({ room, value }) {
      check(value, 'object')
      store(room, 'streamingOptions', value)
    },

    roomAvatar({ room, user, value }) {
      check(value, 'object')
      check(value.blob, 'string')
      const path = `/avatar/room/${room._id}`
      // Initials mean having no picture of its own, so the stored one is deleted. Otherwise
      // pictureOf throws on an unusable picture before the old one is overwritten.
      if (value.service === 'initials') files.delete(path)
      else files.set(path, pictureOf(value.service, value.blob))
      server.notifyLogged('updateRoomAvatar', { roomId: room._id })
      postSystemMessage(server, room._id, 'room_changed_avatar', '', user)
    },

    roomName({ room, user, value: fname }) {
      check(fname, 'string')
      if (room.t === 'd') throw notAllowed()
      // Discussions, which have a prid, may carry any title. So may other rooms when the setting
      // permits it.
      const isFree = room.prid || data.setting('UI_Allow_room_names_with_special_chars')
      // When no slug can be made of the title, the room id stands in for it. Without free naming
      // the title is itself the name and must be valid as such.
      const name = isFree ? (slugOf(fname) ?? room._id) : fname
      if (!fname.trim() || !isValidName(server, name)) {
        throw invalid('room-name', { room_name: fname })
      }
      // Leaves out the room itself, so saving an unchanged name is no conflict. Discussions skip
      // the test because their name is not rewritten.
      if (!room.prid && data.rooms.findOne({ name, t: { $ne: 'd' }, _id: { $ne: room._id } })) {
        throw new ServerError('error-duplicate-channel-name', 'The name is taken', { channel_name: name })
      }
      // A discussion keeps its address.
      storeWithCopies(room, room.prid ? { fname } : { name, fname })
      postSystemMessage(server, room._id, 'r', fname, user)
    },

    roomType({ caller, room, user, value: t }) {
      // Only a channel and a private group can turn into each other. Direct and customer-service
      // rooms are refused, both as source and as target.
      if ((t !== 'c' && t !== 'p') || !['c', 'p'].includes(room.t)) {
        throw invalid('room-type', { type: String(t) })
      }
      // Needs the right to create a room of the new type, so a conversion is no way around that
      // right.
      caller.requirePermission(`create-${t}`)
      if (room.default && !user.roles?.includes('admin')) throw notAllowed()
      // First, so that those who only look into the channel still receive it.
      postSystemMessage(server, room._id, 'room_changed_privacy', t === 'c' ? 'Channel' : 'Private_Group', user)
      // A private group cannot stay a default room, so the mark is cleared along with the change.
      if (t === 'p' && room.default) store(room, 'default', false)
      storeWithCopies(room, { t })
    },

    systemMessages({ room, value }) {
      // Null passes unchecked and makes store remove the field.
      if (value !== null) checkArrayOf(value, 'string')
      store(room, 'sysMes', value)
    },

    joinCode({ room, value }) {
      check(value, 'string')
      // The code itself stays in the separate map, and the room record only says that one is
      // required. An empty code lifts the requirement, after which joinRoom no longer looks at the
      // map.
      joinCodes(server).set(room._id, value)
      store(room, 'joinCodeRequired', value !== '')
    },

    encrypted(change) {
      // Only switching on is restricted. Switching off remains possible in a channel or after
      // encryption was disabled for the server.
      if (change.value && (change.room.t === 'c' || !data.setting('E2E_Enable'))) throw notAllowed()
      flag('encrypted')(change)
    },

    // Accepts the boolean as well as the text 'true'; everything else is stored as false.
    default: ({ room, value }) => store(room, 'default', String(value) === 'true'),

    retentionEnabled({ room, value }) {
      checkOptional(value, 'boolean')
      store(room, 'retention.enabled', value)
    },

    retentionMaxAge: ({ room, value }) => store(room, 'retention.maxAge', Number(value)),
  }

  server.method('saveRoomSettings', function (rid, setting, value) {
    const room = findRoom(rid)
    const user = this.requirePermission('edit-room', room._id)
    check(setting, 'string')
    // Looks at own keys only, so an inherited name such as 'constructor' is not taken for a saver.
    if (!Object.hasOwn(savers, setting)) throw new ServerError('error-invalid-settings', 'Invalid settings provided')
    if (extraPermissions[setting]) this.requirePermission(extraPermissions[setting], room._id)
    // A broadcast room is created read-only, and these two settings could undo that.
    if (room.broadcast && ['readOnly', 'reactWhenReadOnly'].includes(setting)) throw notAllowed()
    savers[setting]({ caller: this, user, room, value })
  })

  // Registers archiveRoom and unarchiveRoom. The appended letter makes the message types
  // 'room-archived' and 'room-unarchived'.
  for (const action of ['archive', 'unarchive'] as const) {
    server.method(`${action}Room`, function (rid) {
      const room = findRoom(rid)
      const user = this.requirePermission(`${action}-room`, room._id)
      if (room.t === 'd') throw notAllowed()
      storeWithCopies(room, { archived: action === 'archive' })
      postSystemMessage(server, room._id, `room-${action}d`, '', user)
    })
  }
}

import type {
  ImportedChannel,
  ImportedUser,
  ImportFileData,
  ImportOperation,
} from '../../../client/admin/import/records'
import { ProgressStep, type Step } from '../../../client/admin/import/steps'
import { postMessage } from '../../chat/messages'
import { createRoom } from '../../chat/rooms'
import { createUser, findUserByEmail, isUsernameTaken } from '../../chat/users'
import { perServer } from '../../core/area'
import type { Server } from '../../core/server'
import { Table } from '../../core/table'

export type Operation = Omit<ImportOperation, '_updatedAt'> & { _updatedAt?: Date }

export const importOperations = perServer(() => new Table<Operation>())

/** Tests may change the pace, in ms for each step, and the export. */
export const importScript = perServer(() => ({
  pace: 250,
  /** Files of the sample's import that wait to be downloaded. */
  pendingFiles: 8,
  /** The stand-in reads no file: whatever it is given holds this. */
  content: {
    users: [
      { user_id: 'U1', username: 'ida', email: 'ida@oldchat.example' },
      { user_id: 'U2', username: 'jon', email: 'jon@oldchat.example' },
      { user_id: 'U3', username: 'kim', email: 'kim@oldchat.example', is_deleted: true },
      { user_id: 'U4', username: 'ann.adams', email: 'ann@parlonet.example', is_email_taken: true },
      { user_id: 'U5', username: 'reminders', email: 'bot@oldchat.example', is_bot: true },
    ],
    channels: [
      { channel_id: 'C1', name: 'old-announcements' },
      { channel_id: 'C2', name: 'old-board', is_private: true },
      { channel_id: 'C3', name: 'old-summer-party', is_archived: true },
    ],
    message_count: 3,
  } as ImportFileData,
}))

type Scene = { step: Step; rate?: number; work?: () => void }

/** Takes an operation through the scenes, one at each beat, unless a newer operation replaces it. */
const play = (server: Server, id: string, [scene, ...rest]: Scene[]) => {
  const operations = importOperations(server)
  if (!operations.findOne(id)?.valid) return
  const { step, rate, work } = scene
  work?.()
  operations.update(id, { $set: { status: step }, ...(work && { $inc: { 'count.completed': 1 } }) })
  server.emit('importers', 'progress', rate === undefined ? progressOf(operations.findOne(id)!) : { rate })
  if (rest.length > 0) setTimeout(play, importScript(server).pace, server, id, rest).unref()
}

export const progressOf = ({ importerKey, status, count }: Operation) => ({
  key: importerKey,
  step: status,
  count: { completed: count?.completed ?? 0, total: count?.total ?? 0 },
})

export const playDownload = (server: Server, id: string) =>
  play(server, id, [{ step: ProgressStep.DOWNLOADING_FILE }, { step: ProgressStep.FILE_LOADED }])

export const playReading = (server: Server, id: string) =>
  play(server, id, [
    { step: ProgressStep.PREPARING_STARTED, rate: 0 },
    { step: ProgressStep.PREPARING_USERS, rate: 25 },
    { step: ProgressStep.PREPARING_CHANNELS, rate: 62.5 },
    { step: ProgressStep.USER_SELECTION, rate: 100 },
  ])

export const playPendingFiles = (server: Server, id: string, total: number) => {
  importOperations(server).update(id, { $set: { count: { total, completed: 0 } } })
  const files = Array.from({ length: total }, () => ({ step: ProgressStep.IMPORTING_FILES, work() {} }))
  play(server, id, [{ step: ProgressStep.IMPORTING_STARTED }, ...files, { step: ProgressStep.DONE }])
}

/** Creates the users and channels, and a message in each channel. What exists already is left alone. */
export const playImport = (
  server: Server,
  { _id, user }: Operation,
  users: ImportedUser[],
  channels: ImportedChannel[],
) => {
  const { data } = server
  const owner = data.users.findOne(user!)!
  const addUser = ({ username, email = '' }: ImportedUser) => {
    if (isUsernameTaken(server, username) || findUserByEmail(server, email)) return
    createUser(server, { username, name: username, emails: [{ address: email, verified: false }] })
  }
  const addChannel = ({ name, is_private }: ImportedChannel) => {
    if (!data.rooms.findOne({ name })) createRoom(server, { t: is_private ? 'p' : 'c', name }, owner)
  }
  const addMessage = ({ name }: ImportedChannel) => {
    const room = data.rooms.findOne({ name })
    if (room) postMessage(server, { rid: room._id, msg: 'This message comes from the old chat.', u: owner })
  }

  const counted = { users: users.length, channels: channels.length, messages: channels.length }
  const count = { ...counted, total: users.length + 2 * channels.length, completed: 0 }
  importOperations(server).update(_id, { $set: { count, fileData: { users } } })
  play(server, _id, [
    { step: ProgressStep.IMPORTING_STARTED },
    ...users.map((entry) => ({ step: ProgressStep.IMPORTING_USERS, work: () => addUser(entry) })),
    ...channels.map((entry) => ({ step: ProgressStep.IMPORTING_CHANNELS, work: () => addChannel(entry) })),
    ...channels.map((entry) => ({ step: ProgressStep.IMPORTING_MESSAGES, work: () => addMessage(entry) })),
    { step: ProgressStep.FINISHING },
    { step: ProgressStep.DONE },
  ])
}

/*
 * Builds the form behind a room's settings and saves the changed ones by separate requests.
 * createRoomForm loads the values once and checks the age. On saving, saversOf turns the values at
 * hand into a table with one saver for each key, and saveEach gets a function that runs the saver
 * of a given key, along with form.markSaved. Some savers ask the user or check the value first and
 * can decline without sending anything.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import { nonreactive } from '../../platform/reactivity'
import { setEncrypted } from '../../rooms/confidential'
import { setRoomType } from '../../rooms/setRoomType'
import { call } from '../../shell/call'
import { createForm, type FormState } from '../../shell/forms/createForm'
import { confirm } from '../../shell/overlays/confirm'
import { confirmAction } from '../../shell/overlays/confirmAction'
import { toast } from '../../shell/overlays/toasts'
import { isValidRoomName } from '../../shell/widgets/cleanName'
import { saveEach } from '../saveEach'
import { type RoomKey, type RoomValues, valuesOf } from './roomValues'

type RoomForm = FormState<RoomValues>

/**
 * Expands to four names, such as roomTopicChanged. These hooks take the room record, unlike the
 * one for the name.
 */
type ChangeHook = `room${'Announcement' | 'Avatar' | 'Code' | 'Topic'}Changed`

/** An empty or negative age could prune everything. */
export const isAge = (days: number | string) => days !== '' && Number(days) >= 0

/** Resolves to false if the user backs out. After a failure the question stays. */
const archive = (room: RoomRecord, archived: boolean) =>
  new Promise<boolean>((resolve) => {
    // The constant tuples keep the method's name a literal type, so the same value serves for the
    // request and for the callbacks.
    const [method, yes, title, text] = archived
      ? (['archiveRoom', 'Yes_archive_it', 'Room_archived', 'Room_has_been_archived'] as const)
      : (['unarchiveRoom', 'Yes_unarchive_it', 'Room_unarchived', 'Room_has_been_unarchived'] as const)
    confirmAction({
      question: {
        text: roomTypes.getRoomName(room.t, room),
        confirmButtonText: t(yes),
        // A promise settles once. If closing also follows a success, this false comes too late,
        // because run has resolved to true by then.
        onClosed: () => resolve(false),
      },
      // Resolving comes after the request, so a rejected one leaves the promise pending until the
      // user tries again or closes the question. The callbacks likewise run after the server has
      // agreed.
      async run() {
        await call(method, room._id)
        resolve(true)
        callbacks.run(method, room)
      },
      success: { title: t(title), text: t(text) },
    })
  })

/** How each key is saved. One that returns false was not. */
const saversOf = (room: RoomRecord, values: RoomValues): Record<RoomKey, () => Promise<unknown>> => {
  // A rejected request skips both the message and the hook. The hook receives the record with
  // which the form was made, not the new value.
  const send = async (setting: string, value: unknown, success: string, hook?: ChangeHook) => {
    await call('saveRoomSettings', room._id, setting, value)
    toast.success(t(success))
    if (hook) callbacks.run(hook, room)
  }
  // Returns a saver rather than running it, so that it fits into the table below.
  const retention = (key: RoomKey) => () => send(key, values[key], 'Retention_setting_changed_successfully')
  // The time of choice matters to the form's comparison alone, so it is taken off before the
  // avatar is sent.
  const { chosenAt: _, ...avatar } = values.avatar

  return {
    avatar: () => send('roomAvatar', avatar, 'Room_avatar_changed_successfully', 'roomAvatarChanged'),
    async name() {
      const { name } = values
      if (!isValidRoomName(name, room)) {
        // The message repeats what the user typed, so its markup is escaped first.
        toast.error(t('error-invalid-room-name', { room_name: escapeHTML(name) }))
        return false
      }
      await send('roomName', name, 'Room_name_changed_successfully')
      // Run here and not through send, since this hook takes the id with the new name instead of
      // the record.
      callbacks.run('roomNameChanged', { _id: room._id, name })
    },
    topic: () => send('roomTopic', values.topic, 'Room_topic_changed_successfully', 'roomTopicChanged'),
    announcement: () =>
      send(
        'roomAnnouncement',
        values.announcement,
        'Room_announcement_changed_successfully',
        'roomAnnouncementChanged',
      ),
    description: () => send('roomDescription', values.description, 'Room_description_changed_successfully'),
    async t() {
      const title = t('Room_default_change_to_private_will_be_default_no_more')
      // The question is asked for a default room alone, and declining it ends the saver before the
      // hook or the change of type has run.
      if (room.default && !(await confirm({ title }))) return false
      callbacks.run('roomTypeChanged', room)
      await setRoomType(room, values.t ? 'p' : 'c')
    },
    ro: () => send('readOnly', values.ro, 'Read_only_changed_successfully'),
    reactWhenReadOnly: () =>
      send('reactWhenReadOnly', values.reactWhenReadOnly, 'React_when_read_only_changed_successfully'),
    sysMes: () => send('systemMessages', values.sysMes, 'System_messages_setting_changed_successfully'),
    archived: () => archive(room, values.archived),
    joinCode: () => send('joinCode', values.joinCode, 'Room_password_changed_successfully', 'roomCodeChanged'),
    retentionEnabled: retention('retentionEnabled'),
    retentionOverrideGlobal: retention('retentionOverrideGlobal'),
    // The form's validation lets a bad age pass while the override is off, so it is checked again
    // here. An empty text and -1 give false without a request, while 0 and '30' are sent. The last
    // pair of brackets runs the saver that retention returns.
    retentionMaxAge: async () => isAge(values.retentionMaxAge) && retention('retentionMaxAge')(),
    retentionExcludePinned: retention('retentionExcludePinned'),
    retentionFilesOnly: retention('retentionFilesOnly'),
    async encrypted() {
      await setEncrypted(room._id, values.encrypted)
      toast.success(t('Encrypted_setting_changed_successfully'))
    },
  }
}

/** The editable settings of a room as it is now. The form does not follow later changes. */
export const createRoomForm = (room: RoomRecord) => {
  // The function save refers to form inside its own initialiser, which works because it runs
  // later. The written type spares TypeScript a circular inference.
  const form: RoomForm = createForm({
    // With the room's id in the key, what is kept for one room is not taken for another's.
    keptAs: () => ['Room_Info', room._id],
    load: () => nonreactive(() => valuesOf(room)),
    // An empty age is an error with the override on and passes with it off, when the field for it
    // is not shown either.
    validate: ({ retentionOverrideGlobal, retentionMaxAge }) => ({
      retentionMaxAge: retentionOverrideGlobal && !isAge(retentionMaxAge) && t('Enter_a_number_of_days'),
    }),
    save(values, changes) {
      // Made anew for each save, because the savers hold on to the values that they are given.
      const savers = saversOf(room, values)
      return saveEach(values, changes, (key) => savers[key](), form.markSaved)
    },
  })
  return form
}

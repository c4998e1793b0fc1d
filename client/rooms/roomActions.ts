/*
 * Hides, leaves or deletes a room, each behind a dialog that receives the server call as a
 * callback. Hiding and leaving take their warning from the room's type, while deletion has a
 * dialog of its own. Leaving and deleting hand the pending call to RoomManager.leftByUser; hiding
 * calls the server directly and carries on if that fails.
 */
import { type RoomData, roomTypes, UiTextContext } from '../foundation/chat/roomTypes'
import { t } from '../foundation/language/texts'
import { session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { call } from '../shell/call'
import { handleError } from '../shell/errors'
import { goHome } from '../shell/layoutSwitch'
import { warningDialog } from '../shell/overlays/confirm'
import { showOutcome } from '../shell/overlays/confirmAction'
import { confirmDeletion } from '../shell/overlays/confirmDeletion'
import { type Modal, modal } from '../shell/overlays/modal'
import { RoomManager } from './RoomManager'

// @texts error-*

const question = (type: string, name: string, context: 'HIDE_WARNING' | 'LEAVE_WARNING') => {
  // A type without a configuration or a warning yields an empty text, and the dialog opens all the
  // same.
  const warning = roomTypes.getConfig(type)?.getUiText(UiTextContext[context])
  return warningDialog({ text: warning ? t(warning, name) : '' })
}

/** Asks for confirmation, then hides a room from the sidebar until its next message. */
export const hide = (type: string, rid: string, name: string) =>
  modal.open(
    {
      ...question(type, name, 'HIDE_WARNING'),
      confirmButtonText: t('Yes_hide_it'),
      dontAskAgain: { action: 'hideRoom', label: t('Hide_room') },
    },
    async () => {
      if (RoomManager.shownRoom() === rid) goHome()
      await call('hideRoom', rid).catch(() => {})
      // Another room may have been opened during the call, so the entry goes only while it still
      // names this one.
      if (session.equals('openedRoom', rid)) session.delete('openedRoom')
    },
  )

/** Asks for confirmation, then leaves the room. */
export const leave = (type: string, rid: string, name: string) =>
  modal.open(
    { ...question(type, name, 'LEAVE_WARNING'), confirmButtonText: t('Yes_leave_it'), closeOnConfirm: false },
    async function (this: Modal) {
      try {
        await RoomManager.leftByUser(rid, realtime.call('leaveRoom', rid))
      } catch (error) {
        // With closeOnConfirm off the dialog is still open, so the error is shown through it and
        // the room is kept.
        return showOutcome({ type: 'error', title: t('Warning'), text: handleError(error, false), html: true }, this)
      }
      this.close()
      RoomManager.lose(rid)
    },
  )

/** Deletes a room with all its messages, if the user confirms it. */
export const erase = (room: RoomData & { _id: string }, onErased?: () => void) =>
  confirmDeletion({
    name: roomTypes.getRoomName(room.t ?? '', room),
    warning: t('Delete_Room_Warning'),
    done: t('Room_has_been_deleted'),
    // A rejected deletion skips onErased.
    remove: () => RoomManager.leftByUser(room._id, call('eraseRoom', room._id)).then(onErased),
  })

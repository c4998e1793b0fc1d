/*
 * Registers a system message type for each of five room changes, with a function that supplies the
 * author and the new value.
 */
import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'

// @texts Channel Private_Group

/** The messages that tell of a change. */
export const registerRoomSettings = () => {
  for (const subject of ['privacy', 'avatar', 'topic', 'announcement', 'description']) {
    const id = `room_changed_${subject}`
    // The message's text is the new value itself. A topic that was emptied reads "(none)", in the
    // user's language.
    const data = ({ msg, u }: MessageRecord) => ({
      user_by: u?.username,
      ...(subject === 'privacy'
        ? { room_type: t(msg) }
        : { [`room_${subject}`]: msg || `(${t('None').toLowerCase()})` }),
    })
    MessageTypes.registerType({ id, system: true, message: id, data })
  }
}

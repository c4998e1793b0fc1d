/*
 * Stores a room's streaming options and keeps its announcement in step with them. An announcement
 * counts as the stream's own if it carries the callback that register.ts handles, so both places
 * must use the same name.
 */
import { ParlonetAnnouncement } from '../../foundation/chat/announcement'
import { realtime } from '../../platform/realtime'
import type { StreamingOptions } from '../streamingOptions'

export const saveStreamingOptions = (rid: string, options: StreamingOptions) =>
  realtime.call('saveRoomSettings', rid, 'streamingOptions', options)

/** Announces a room's stream, or takes the announcement back. One that people wrote themselves stays. */
export const announceStream = async (room: string, { url }: StreamingOptions) => {
  const callback = 'openBroadcast'
  const present = new ParlonetAnnouncement().getByRoom(room)
  // 'Soup is free' without the callback is not ours and stays, while a missing or empty
  // announcement may be filled.
  const isOurs = present?.getCallback() === callback
  if (!url) {
    if (isOurs) await present.clear()
  } else if (isOurs || !present?.getMessage()) {
    await new ParlonetAnnouncement({ room, message: 'Broadcast is now live. Click here to watch!', callback }).save()
  }
}

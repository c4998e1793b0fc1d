/*
 * Stores on a user's own subscription how one room notifies him. Three methods take different
 * kinds of values and share one helper, which refuses callers who are not members of the room.
 */
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'

const switches = ['disableNotifications', 'hideUnreadStatus', 'muteGroupMentions']
const alerts = ['audioNotifications', 'desktopNotifications', 'mobilePushNotifications', 'emailNotifications']
const levels = ['default', 'all', 'mentions', 'nothing']

/** How one room notifies one user. */
export const register = (server: Server) => {
  // The field name goes into the update as it stands, so callers must pass a fixed or checked one.
  const store = (caller: Caller, rid: unknown, field: string, value: unknown) =>
    server.data.subscriptions.update(caller.requireMember(rid)._id, { $set: { [field]: value } })

  server.method('saveNotificationSettings', function (rid, field, value) {
    check(field, 'string')
    check(value, 'string')
    // Switches arrive as text: '1' is stored as true and any other text as false. The alerts keep
    // their text but accept only one of the known levels.
    if (switches.includes(field)) store(this, rid, field, value === '1')
    else if (alerts.includes(field) && levels.includes(value)) store(this, rid, field, value)
    else throw new ServerError('error-invalid-settings', 'Invalid settings field')
  })

  server.method('saveAudioNotificationValue', function (rid, sound) {
    check(sound, 'string')
    store(this, rid, 'audioNotificationValue', sound)
  })

  server.method('saveDesktopNotificationDuration', function (rid, seconds) {
    check(seconds, 'number')
    store(this, rid, 'desktopNotificationDuration', seconds)
  })
}

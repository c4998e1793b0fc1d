import { accounts } from '../../platform/accounts'
import { baseURI } from '../../platform/host'
import { session } from '../../platform/reactivity'
import { title } from '../data/checks'
import { ChatMessage, ChatSubscription, RoomRoles, Users } from '../data/collections'
import type { Status, UserRecord } from '../data/records'
import { Notifications } from '../network/streams'
import { settings } from '../settings'
import { getAvatarURL } from './avatars'

/** Indexed by the status numbers in the server's presence events. */
const presenceStatusNames: Status[] = ['offline', 'online', 'away', 'busy']

/** A user's real name where the server shows those, else the username. Reactive. */
export const displayName = ({ name, username }: { name?: string; username?: string } = {}) =>
  title((settings.get('UI_Use_Real_Name') && name) || username)

/** The id of the other user in a direct conversation, whose own id is those of both. With oneself, one's own. Reactive. */
export const partnerIdIn = (rid: string, own = accounts.userId() ?? '') => rid.replace(own, '')

/** Stores another user's presence or, if `status` is false, only adds their record if it is missing. */
export const saveUser = (user: UserRecord, status = false) => {
  if (user._id === accounts.userId()) return
  if (status) {
    const { _id, username, name, status, statusText, utcOffset } = user
    // Not every server sends the others.
    const extras = { ...(name && { name: title(name) }), ...(typeof utcOffset === 'number' && { utcOffset }) }
    Users.upsert(_id, { $set: { username, status, statusText: title(statusText), ...extras } })
  } else if (!Users.findOne(user._id, { reactive: false })) {
    Users.insert(user)
  }
}

/** Applies a user's new names wherever they are shown. An event without a username leaves that as it is. */
export const renamed = ({ _id, name: sent, username }: { _id: string; name?: string; username?: string }) => {
  const name = title(sent)
  const everywhere = { multi: true }
  if (username) Users.upsert(_id, { $set: { username, ...(name && { name }) } })
  RoomRoles.update({ 'u._id': _id }, { $set: { 'u.name': name } }, everywhere)
  const names = (of: string) => ({ $set: { [`${of}.name`]: name, ...(username && { [`${of}.username`]: username }) } })
  ChatMessage.update({ 'u._id': _id }, names('u'), everywhere)
  ChatMessage.update({ 'mentions._id': _id }, names('mentions.$'), everywhere)
  if (username) ChatSubscription.update({ t: 'd', name: username }, { $set: { fname: name } })
}

/**
 * The next page asks for the plain address again, for which the browser's cache still has the old picture. Everybody
 * hears of every new picture, so only those fetch it who show it.
 */
const renew = (address = '') => {
  const [plain] = new URL(address, baseURI).href.split('?')
  const isShown = [...document.images].some(({ src }) => src.split('?')[0] === plain)
  if (isShown) fetch(address, { cache: 'reload', mode: 'no-cors', credentials: 'include' }).catch(() => {})
}

/** Keeps other users' presence, names and avatars in sync with the server. */
export const startPeople = () => {
  Notifications.onLogged('user-status', ([_id, username, status, statusText]) =>
    saveUser({ _id, username, status: presenceStatusNames[status], statusText }, true),
  )
  Notifications.onLogged('Users:NameChanged', renamed)
  Notifications.onLogged('Users:Deleted', ({ userId }) => ChatMessage.remove({ 'u._id': userId }))
  Notifications.onLogged('updateAvatar', ({ username }) => {
    if (!username) return
    session.set(`avatar_random_${username}`, Date.now())
    renew(getAvatarURL({ username }))
  })
  Notifications.onLogged('updateRoomAvatar', ({ roomId }) => {
    if (!roomId) return
    session.set(`room_avatar_random_${roomId}`, Date.now())
    renew(getAvatarURL({ roomId }))
  })
}

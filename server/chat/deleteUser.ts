/*
 * Deletes an account step by step, leaving the user record until last. Memberships go through
 * `removeMember`, which also lowers each room's member count.
 */
import type { Server } from '../core/server'
import { endLogins } from './login'
import { removeMember } from './rooms'

/** Ends the user's logins and memberships, and treats their messages as `Message_ErasureType` says. */
export const deleteUser = (server: Server, userId: string) => {
  const { data } = server
  const own = { 'u._id': userId }
  endLogins(server, userId)
  for (const { rid } of data.subscriptions.find(own)) removeMember(server, userId, rid)
  // Any value other than the two below leaves the messages as they are, under the old name.
  const erasure = data.setting('Message_ErasureType')
  if (erasure === 'Delete') data.messages.remove(own)
  if (erasure === 'Unlink') {
    data.messages.update(own, { $set: { u: { _id: 'vylo.bot', username: 'vylo.bot' }, alias: 'Removed User' } })
  }
  data.users.remove(userId)
}

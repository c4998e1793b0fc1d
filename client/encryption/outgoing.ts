import { ChatRoom } from '../foundation/data/collections'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { until } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { isDescribed } from '../rooms/composer/ChatMessages'
import { findEdited } from '../rooms/composer/composers'
import type { Outgoing } from '../rooms/composer/slashCommand'
import { isBeingEncrypted, wantsOffTheRecord } from '../rooms/confidential'
import { e2e } from './e2e/e2e'
import { OTR } from './otr/OTR'

/** Returns how a room's messages are encrypted, or nothing if they are not. */
const encrypterOf = async (rid: string) => {
  if (wantsOffTheRecord(rid)) return OTR
  await until(() => settings.cachedCollection.ready.get() && !isBeingEncrypted(rid))
  if (!settings.get('E2E_Enable')) return undefined
  // The reply to a notification may be written before the list of rooms has arrived.
  const room = ChatRoom.findOne(rid) ?? (await realtime.call('getRoomById', rid))
  return room.encrypted ? e2e : undefined
}

/** Returns a new or edited message as it may leave. Throws if it ought to be encrypted and can't be. */
export const encryptOutgoing = (message: Outgoing, isSecret: boolean) =>
  accounts.duringLogin(async (ended) => {
    const edited = findEdited(message._id)
    const encrypter = await encrypterOf(message.rid)
    if (!encrypter && isSecret) throw new Error('No_longer_encrypted')
    // The server would show the cipher text as the file's description.
    if (encrypter && edited && isDescribed(edited)) throw new Error('Description_cannot_be_encrypted')
    const ready = encrypter ? await encrypter.encryptMessage(message) : message
    if (ended.aborted) throw new Error('login-ended')
    return ready
  })

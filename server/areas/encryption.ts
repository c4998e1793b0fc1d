/*
 * Stores and hands out keys for end-to-end encryption and cleans up after OTR chats; no encryption
 * happens here. A user's key pair is kept by user id, a room's key id on the room, and each
 * member's E2EKey on their subscription. A member whose subscription lacks E2EKey counts as
 * waiting: requestSubscriptionKeys announces the need to the room, getUsersOfRoomWithoutKey lists
 * who waits, and updateGroupKey stores the key that ends the wait.
 */
import type { KeyPair } from '../../client/encryption/names'
import { endLogins } from '../chat/login'
import { recountMessages, requireUserMessage } from '../chat/messages'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('E2E_Encryption', {
    E2E_Enable: false,
  }),
  publicSettings('OTR', {
    OTR_Enable: false,
  }),
]

/** By user id. The private key is encrypted with a password that the server never sees. */
export const keyPairs = perServer(() => new Map<string, KeyPair>())

const registerEndToEnd = (server: Server) => {
  const { rooms, subscriptions } = server.data
  const pairs = keyPairs(server)
  // Spread into the subscription queries below, so that both mean the same by a missing key.
  const withoutKey = { E2EKey: { $exists: false } }

  server.method('e2e.fetchMyKeys', function () {
    // A user without a pair gets an empty object, not an error.
    return pairs.get(this.requireUser()._id) ?? {}
  })

  server.method('e2e.setUserPublicAndPrivateKeys', function (pair) {
    const user = this.requireUser()
    check(pair, 'object')
    const { public_key, private_key } = pair
    check(public_key, 'string')
    check(private_key, 'string')
    pairs.set(user._id, { public_key, private_key })
  })

  server.method('e2e.requestSubscriptionKeys', function () {
    for (const { rid } of subscriptions.find({ 'u._id': this.requireUser()._id, ...withoutKey })) {
      const keyID = rooms.findOne(rid)?.e2eKeyId
      // Rooms without a key id are skipped, as there is no key to ask for.
      if (keyID) server.notifyRoom(rid, 'e2ekeyRequest', keyID)
    }
  })

  server.method('e2e.setRoomKeyID', function (id, keyID) {
    const { rid } = this.requireMember(id)
    check(keyID, 'string')
    // The first key id stays. Replacing it would leave members holding an E2EKey that belongs to
    // another id.
    if (rooms.findOne(rid)?.e2eKeyId) throw new ServerError('error-room-e2e-key-already-exists', 'The room has a key')
    rooms.update(rid, { $set: { e2eKeyId: keyID } })
  })

  server.method('e2e.getUsersOfRoomWithoutKey', function (id) {
    const { rid } = this.requireMember(id)
    const users = subscriptions.find({ rid, ...withoutKey }).map(({ u: { _id } }) => {
      const pair = pairs.get(_id)
      // Only the public key leaves here. Spreading undefined adds nothing, so a member without a
      // pair is listed with just the _id.
      return { _id, ...(pair && { e2e: { public_key: pair.public_key } }) }
    })
    return { users }
  })

  server.method('e2e.updateGroupKey', function (id, userId, E2EKey) {
    const { rid } = this.requireMember(id)
    check(userId, 'string')
    check(E2EKey, 'string')
    subscriptions.update({ rid, 'u._id': userId }, { $set: { E2EKey } })
  })

  server.method('e2e.resetOwnE2EKey', function () {
    const { _id } = this.requireUser()
    pairs.delete(_id)
    // Without E2EKey the user counts as waiting again in their rooms and can be given keys for a
    // new pair.
    subscriptions.update({ 'u._id': _id, E2EKey: { $exists: true } }, { $unset: { E2EKey: 1 } })
    endLogins(server, _id)
    return true
  })
}

const registerOffTheRecord = (server: Server) => {
  const { data } = server

  server.method('deleteOldOTRMessages', function (id) {
    const { rid, t } = this.requireMember(id)
    if (t !== 'd') throw notAllowed()
    // Read before the removal, because the number of removed messages is needed for the recount.
    const old = data.messages.find({ rid, t: 'otr' })
    data.messages.remove({ rid, t: 'otr' })
    if (old.length > 0) recountMessages(data, rid, old.length)
  })

  server.method('updateOTRAck', function (id, otrAck) {
    check(otrAck, 'string')
    data.messages.update(requireUserMessage(server, this, id)._id, { $set: { otrAck } })
  })
}

export const register = (server: Server) => {
  registerEndToEnd(server)
  registerOffTheRecord(server)
}

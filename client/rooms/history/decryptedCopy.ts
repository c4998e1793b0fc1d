import { isSubscribed } from '../../foundation/chat/roomTypes'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { autorun, nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { latest } from '../../platform/requests'

/** Reruns the current computation when more of a room's messages may be decryptable. */
export const followKey = (rid: string) => isSubscribed(rid) && session.get('e2eReady') && session.get(`roomKeys_${rid}`)

export const decrypt = (message: MessageRecord) => promises.run('onClientMessageReceived', message)

/** Returns a reactive decrypted copy of a message whose cached record must stay encrypted. */
export const decryptedCopy = <Message extends Partial<MessageRecord>>(message: () => Message) => {
  const copy = new ReactiveVar<MessageRecord | undefined>(undefined)
  const decrypting = latest(decrypt)
  autorun(() => {
    const record = message()
    if (record.t !== 'e2e' || !record.rid) return
    followKey(record.rid)
    nonreactive(() => decrypting.run({ ...(record as MessageRecord), e2e: 'pending' })).then((read) => copy.set(read))
  })
  return () => (message().t === 'e2e' && copy.get()?.cipherText === message().msg && copy.get()) || message()
}

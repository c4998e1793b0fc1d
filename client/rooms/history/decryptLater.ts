import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { autorun, nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import type { Collection } from '../../platform/store/collection'
import { isEncrypted } from '../confidential'

/** Makes the running computation run again when more of a room's messages may have become readable. */
const followKey = (rid: string) => isEncrypted(rid) && session.get('e2eReady') && session.get(`roomKeys_${rid}`)

const decrypt = (message: MessageRecord) => promises.run('onClientMessageReceived', message)

/** Decrypts the messages that were stored before their key was there, for as long as the calling screen lives. */
export const decryptLater = (rows: Collection<MessageRecord>) => {
  const decryptAll = async (pending: MessageRecord[]) => {
    for (const { _id, msg, e2e, cipherText } of await Promise.all(pending.map(decrypt))) {
      // It may have been edited meanwhile.
      if (e2e === 'done') rows.update({ _id, msg: cipherText }, { $set: { msg, e2e, cipherText } })
    }
  }

  autorun(() => {
    const pending = rows.find({ t: 'e2e', e2e: 'pending' }, { sort: { ts: -1 } }).fetch()
    const rids = [...new Set(pending.map(({ rid }) => rid))]
    rids.forEach(followKey)
    nonreactive(() => {
      const shown = session.get('shownRoom')
      rids.sort((a, b) => Number(b === shown) - Number(a === shown))
      for (const rid of rids) decryptAll(pending.filter((message) => message.rid === rid))
    })
  })
}

/** Follows a message whose record is cached, and must stay encrypted there. Returns it decrypted once that is possible. */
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

import type { MessageRecord } from '../../foundation/data/records'
import { autorun, nonreactive, session } from '../../platform/reactivity'
import type { Collection } from '../../platform/store/collection'
import { decrypt, followKey } from './decryptedCopy'

/** Decrypts messages that were stored before their key arrived. Runs until the calling view is destroyed. */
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

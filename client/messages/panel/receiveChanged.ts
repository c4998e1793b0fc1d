import type { MessageRecord } from '../../foundation/data/records'
import type { Collection } from '../../platform/store/collection'
import { receiveMessages } from '../../rooms/history/upsertMessage'

/** Receives only the messages that `rows` lacks or holds in an older version, so nothing is decrypted twice. */
export const receiveChanged = (messages: MessageRecord[], rows: Collection<MessageRecord>) =>
  receiveMessages(
    messages.filter(({ _id, _updatedAt }) => {
      const row = rows.findOne(_id, { reactive: false })
      return !_updatedAt || !row?._updatedAt || row._updatedAt < _updatedAt || row.e2e === 'pending'
    }),
  )
